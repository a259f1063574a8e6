/*
 * Turns calls from the game and changes of entities into warnings on the HUD. Controllers find the
 * services, convert the values and call their views, while the views own the tweens and
 * subscriptions. A running tween also serves as state: it marks a hit marker as in use, or the
 * removal of an enemy panel as pending. Views of entities draw the present values when they are
 * linked and follow changes until they are unlinked.
 */
#include "ui/hud/danger_panels.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/log/log.h"
#include "engine/scene/camera.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/ui_initializable.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/screen/hud_panels.h"
#include "model/screen/player_controls.h"
#include "player/player_services.h"
#include "player/player_settings.h"

REGISTER_COMPONENT(DamageDirectionView)
REGISTER_COMPONENT(DamageDirectionCollection)
REGISTER_COMPONENT(DamageView)
REGISTER_COMPONENT(KnockedView)
REGISTER_COMPONENT(EnemyParametersView)
REGISTER_COMPONENT(InspectionView)
REGISTER_COMPONENT(NoiseIndicatorView)
REGISTER_UI(NoiseIndicatorViewController)

// --- hits ---

float DamageDirectionView::Look() const {
    const Camera* camera = camera_->GetCamera();
    return camera ? camera->GetTransform().EulerAngles().y : 0;
}
void DamageDirectionView::AfterFrame() {
    if (!IsVisible()) return;
    Vector3 angles = GetTransform().LocalEulerAngles();
    // Adds what the player has turned since the last frame, so the marker keeps pointing at the
    // same place in the world. DeltaAngle takes the short way round: from 350 to 10 degrees is 20,
    // not -340.
    angles.z += DeltaAngle(std::exchange(look_, Look()), Look());
    GetTransform().LocalEulerAngles(angles);
}
void DamageDirectionView::Invoke() {
    // Starts from the present direction. Otherwise the next frame would add all turns made since
    // this marker was last in use.
    look_ = Look();
    fading_.Kill();
    image->Color(image->Color().WithAlpha(1));
    fading_ = SequenceOf(*this).Wait(hideDelayTime).Append(FadeTo(*image, 0, hideTime));
}

void DamageView::SetHealth(float percent) {
    // The loop would otherwise go on writing its old alpha over the new one.
    pulse_.Kill();
    // Health that is not a number counts as 0. The curve may dip below zero, which is cut off to
    // mean no tint.
    float alpha = std::max(0.f, fullScreenAlpha.At(std::isnan(percent) ? 0 : percent));
    fullScreenDamage->Color(fullScreenDamage->Color().WithAlpha(alpha));
    if (alpha == 0) return;
    // With the default settings, an alpha of 0.3 swells to 0.45 in 0.4 s and falls back in 0.6 s.
    pulse_ = SequenceOf(*this)
                 .Append(FadeTo(*fullScreenDamage, alpha + fullScreenPulseAlpha, fullScreenPulseTime))
                 .Append(FadeTo(*fullScreenDamage, alpha, fullScreenRollbackTime))
                 .Loops(Tween::Forever);
}

void DamageView::AddTakeDamage(float angleZ) {
    DamageDirectionCollection& markers = *damageDirectionCollection;
    // Reuses a marker that has faded out and creates one when none is free, so there are no more
    // markers than were needed at one time.
    auto idle = std::ranges::find_if(markers, [](auto* marker) { return !marker->IsVisible(); });
    DamageDirectionView& marker = idle == markers.end() ? markers.Create() : **idle;
    Vector3 angles = marker.GetTransform().LocalEulerAngles();
    marker.GetTransform().LocalEulerAngles({angles.x, angles.y, angleZ});
    marker.Invoke();
}

namespace {

class DamageViewController final : public Extends<UiController<DamageView>, IDamageViewController> {
public:
    void SetHealth(float percent) override { View().SetHealth(percent); }
    void AddTakeDamage(const Vector3& look, const Vector3& damage) override {
        // The damage points away from the attacker, so it is negated. Height is dropped, because
        // the marker turns in the plane of the screen.
        Vector2 ahead{look.x, look.z}, attacker{-damage.x, -damage.z};
        float cross = ahead.x * attacker.y - ahead.y * attacker.x;
        // Example: looking along z, a hit with damage (-1, 0, 0) comes from the right. The
        // attacker is (1, 0), the cross product -1 and the dot product 0, which gives -90 degrees.
        // A hit from straight ahead gives 0.
        float dot = ahead.x * attacker.x + ahead.y * attacker.y;
        // Without a horizontal part, as with damage straight down, there is no direction, and the
        // marker points ahead.
        View().AddTakeDamage(cross == 0 && dot == 0 ? 0 : std::atan2(cross, dot) * Rad2Deg);
    }
};
REGISTER_UI(DamageViewController)

} // namespace

// --- knocked down ---

void KnockedView::SetDown(bool isDown) {
    canvas->Show(isDown);
    beat_.Kill();
    // The beat may have been stopped halfway, with the button still enlarged.
    beating->GetTransform().LocalScale(Vector3::One());
    if (isDown)
        beat_ = SequenceOf(*this)
                    .Append(ScaleTo(beating->GetTransform(), Vector3::One() * 1.15f, 0.1f))
                    .Append(ScaleTo(beating->GetTransform(), Vector3::One(), 0.25f))
                    .Loops(Tween::Forever);
}
void KnockedView::OnActiveMaxHealth(AttributeEntity& player, float value) {
    imageLife->Amount(value / player.permanentMaxHealth());
}

namespace {

class KnockedViewController final
    : public Extends<UiController<KnockedView>, IKnockedViewController, IInitializable, IUiInitializable> {
public:
    // The service keeps the count. The handler reads it and writes it back one higher, so a count
    // changed elsewhere is respected.
    void Initialize() override {
        pressed_ =
            View().secondBreathButton->onClick.Add([this] { ClicksOnButton(secondBreath_.ClicksOnButton() + 1); });
    }
    void InitializeUi() override { SetPanelActive(false); }
    void SetPanelActive(bool active) override {
        if (active) bus_.Fire(SignalOpenRootWindow(), EWindowLayer::Local); // closes windows that cover this panel
        else ClicksOnButton(0);
        View().SetDown(active);
        // Drops the earlier subscription first, so that a second activation does not listen twice
        // and a hidden panel does not listen at all.
        life_.End();
        AttributeEntity* player = active ? attribute_.playerEntity() : nullptr;
        if (!player) return;
        life_ = player->Listen(View());
        View().OnActiveMaxHealth(*player, player->activeMaxHealth());
    }

private:
    void ClicksOnButton(int clicks) {
        secondBreath_.ClicksOnButton(clicks);
        int needed = settings_.SecondBreathSettings().clicksNumberToActivate;
        // 3 clicks of 10 fill the bar to 0.3. A setting of 0 shows an empty bar instead of
        // dividing by zero.
        View().imageProgress->Amount(needed > 0 ? static_cast<float>(clicks) / needed : 0);
    }

    ISecondBreathSettingsBase& settings_ = Need();
    IPlayerSecondBreathService& secondBreath_ = Need();
    AttributeContext& attribute_ = Need();
    SignalBus& bus_ = Need();
    Subscription pressed_, life_;
};
REGISTER_UI(KnockedViewController)

} // namespace

// --- the enemy ---

void EnemyParametersView::Listen(GameEntity& player) {
    listening_ += player.Listen(*this);
    if (player.hasTarget()) OnTarget(player, player.target().Uid);
}
void EnemyParametersView::Unlisten(GameEntity&) {
    listening_.Clear();
    Remove();
}
void EnemyParametersView::LookAnew() {
    // Skips the usual second of delay, since the enemy was last seen before the view was covered.
    // A target that is still there stays on display.
    if (const GameEntity* player = LinkedEntity(); player && !player->hasTarget()) Remove();
}
void EnemyParametersView::OnTarget(GameEntity& entity, Uid uid) {
    if (&entity != LinkedEntity()) return;      // enemies have targets too
    if (uid == target_) return removal_.Kill(); // the player looks at the same enemy again
    GameEntity* game = game_->GetEntityWithUid(uid);
    AttributeEntity* attributes = attribute_->GetEntityWithUid(uid);
    // A target without health, such as the player's own train, must not be mistaken for the last enemy.
    if (!game || !attributes || !attributes->hasHealth() || !attributes->hasPermanentMaxHealth()) return RemoveLater();
    removal_.Kill();
    // Ends the subscriptions to the previous enemy, whose health would otherwise be drawn for the
    // new one.
    targetChanges_.Clear();
    // Must be set before Draw, which looks up the game entity by this value.
    target_ = uid;
    SetName(*game);
    Root->SetActive(true);
    Draw(*attributes);
    targetChanges_ += attributes->Listen(*this);
    // From here on the view also receives the enemy's own target events. That is why OnTarget and
    // OnTargetRemoved compare the sender with the linked player.
    targetChanges_ += game->Listen(*this);
}
void EnemyParametersView::OnTargetRemoved(GameEntity& entity) {
    if (&entity != LinkedEntity()) return;
    const GameEntity* seen = game_->GetEntityWithUid(target_);
    if (seen && !seen->isDestroyed()) RemoveLater();
    else Remove(); // the enemy was removed, for example when the player respawned
}
void EnemyParametersView::OnFakeDeadRemoved(GameEntity&) {
    if (AttributeEntity* attributes = attribute_->GetEntityWithUid(target_)) Draw(*attributes);
}
void EnemyParametersView::SetName(const GameEntity& target) {
    // The localized title comes first, then the entity's own name, and the enemy type last.
    if (target.hasObjectType()) TextEnemyName->Value(names_->GetLocalization(target.objectType()).title);
    else if (target.hasName()) TextEnemyName->Value(target.name());
    else if (target.hasEnemyType()) TextEnemyName->Value(NameOf(target.enemyType()));
}
void EnemyParametersView::Draw(const AttributeEntity& target) {
    const GameEntity* game = game_->GetEntityWithUid(target_);
    // An enemy that feigns death shows an empty bar, whatever health it has left.
    // OnFakeDeadRemoved draws the real value again.
    HealthIndicator->SetValue(game && game->isFakeDead() ? 0 : target.health(), target.permanentMaxHealth());
}
void EnemyParametersView::RemoveLater() {
    // Starting anew each time would put off the end of the wait, and the panel would stay.
    if (removal_.IsRunning()) return; // called in each frame while the player looks at something else
    removal_ = SequenceOf(*this).Wait(1).OnComplete([this] { Remove(); });
}
void EnemyParametersView::Remove() {
    removal_.Kill();
    targetChanges_.Clear();
    // Without this, looking at the same enemy again would count as no change in OnTarget, and the
    // panel would stay hidden.
    target_ = {};
    Root->SetActive(false);
}

namespace {

class EnemyParametersViewController final
    : public Extends<UiController<EnemyParametersView>, IUiInitializable, ITutorialRelatedObject> {
public:
    void InitializeUi() override {
        // Also runs when the tutorial is completed, so any earlier link is ended before the new
        // one is made.
        View().Unlink();
        View().Reset();
        View().Link(*game_.playerEntity());
    }
    void HandleStartTutorial() override {
        View().Reset();
        View().Unlink();
    }
    void HandleCompleteTutorial() override { InitializeUi(); }

protected:
    void OnShow() override { View().LookAnew(); }

private:
    GameContext& game_ = Need();
};
REGISTER_UI(EnemyParametersViewController)

} // namespace

// --- searching a container ---

void InspectionView::Listen(GameEntity& entity) {
    listening_ += entity.Listen(*this);
    // The inspection may have begun before the link, and the listeners report just what changes
    // afterwards.
    ViewRoot->SetActive(entity.isBeingInspected());
}
void InspectionView::OnCountdown(GameEntity& entity, float currentTimeS) {
    float whole = entity.hasInspectionTime() ? entity.inspectionTime().ConstTimeS : 0;
    // Without a total time there is no share to show, and the division below would fail.
    if (whole == 0) return;
    // The bar fills as time runs out: with 4 of 10 seconds left it stands at 0.6.
    ProgressBar->Amount(1 - currentTimeS / whole);
    // Cuts off the fraction, so the text reads 4 at 4.7 seconds and is empty during the last
    // second.
    auto seconds = static_cast<int64_t>(currentTimeS);
    TextTimer->Value(seconds > 0 ? TimeUtils::SecondsToString(seconds) : "");
}

namespace {

class InspectionViewController final
    : public Extends<UiController<InspectionView>, IInspectionController, IUiInitializable> {
public:
    void InitializeUi() override { View().Reset(); }
    void Show(Uid container) override {
        // A repeated call for the same container is logged and changes nothing. A different
        // container replaces the present one without Hide.
        if (container == target_)
            return Log::Error("[InspectionViewController] Second Show without Hide, this is an error");
        target_ = container;
        View().Unlink();
        // If there is no such entity, the view stays unlinked, but the container still counts as
        // shown until Hide.
        if (GameEntity* entity = game_.GetEntityWithUid(container)) View().Link(*entity);
    }
    void Hide() override {
        View().Unlink();
        // Allows the same container to be shown again.
        target_ = {};
    }

private:
    GameContext& game_ = Need();
    Uid target_;
};
REGISTER_UI(InspectionViewController)

} // namespace

// --- noise ---

void NoiseIndicatorView::SetNoiseLevel(float noise) {
    for (const NoiseElement& element : noiseElements) {
        // Thresholds must be in ascending order, because the first match wins. With values 0.5 and
        // 1, a noise of 0.7 takes the second colour.
        auto threshold = std::ranges::find_if(element.Thresholds, [&](auto& each) { return each.Value >= noise; });
        // Noise above the last threshold finds no match, and the image keeps the colour it had.
        if (threshold != element.Thresholds.end()) element.Image->Color(threshold->Color);
    }
}
