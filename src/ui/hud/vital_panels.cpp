/*
 * Shows the player's vitals, experience, coins and buffs on the HUD, and the attributes panel. The
 * controllers' InitializeUi methods link views to the player's entity; the Listen methods
 * subscribe a view and bring it up to date at once, and later changes reach it through its
 * handlers. Changes of hunger and thirst also renew the advice, whose text and button both rest on
 * LackOf. Level-ups arrive over the signal bus, and buffs through calls that rebuild the whole
 * row. The player's entity must exist before InitializeUi runs, except for the buffs.
 */
#include "ui/hud/vital_panels.h"

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "model/attribute_point.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/records/purchase_types.h"
#include "model/screen/hud_panels.h"
#include "model/screen/item_windows.h"
#include "model/screen/player_controls.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "player/progress/perk_service.h"
#include "player/progress/point_settings.h"
#include "vitals/buff_model.h"
#include "vitals/wounds.h"
#include "world/game_extensions.h"
#include "world/tutorial_info.h"
#include "world/tutorial_service.h"

REGISTER_COMPONENT(HudIndicatorViewWithInfo)
REGISTER_COMPONENT(HudIndicatorBlinkableView)
REGISTER_COMPONENT(HealthSliderView)
REGISTER_COMPONENT(HungerSliderView)
REGISTER_COMPONENT(StaminaSliderView)
REGISTER_COMPONENT(ThirstSliderView)
REGISTER_COMPONENT(EnergySliderView)
REGISTER_COMPONENT(HealthHudSliderView)
REGISTER_COMPONENT(AttributesPanelView)
REGISTER_COMPONENT(VitalParametersView)
REGISTER_COMPONENT(PlayerExperienceView)
REGISTER_COMPONENT(CoinsView)
REGISTER_COMPONENT(BuffElement)
REGISTER_COMPONENT(LinkableBuffsElements)
REGISTER_COMPONENT(BuffsView)

namespace {

/// Rounds a half to the nearest even number.
std::string Whole(float value) { return Format("{0}", static_cast<int>(std::nearbyint(value))); }
// Throws when there is no player, so callers can keep the reference without a null check.
AttributeEntity& Player(const AttributeContext& attribute) {
    if (AttributeEntity* player = attribute.playerEntity()) return *player;
    throw std::logic_error("A match has started without a player");
}
// A maximum of 0 gives an empty bar instead of a division by zero. Shares above 1 are not cut off:
// 120 of 100 gives 1.2.
float Share(float value, float maximum) { return maximum != 0 ? value / maximum : 0; }

} // namespace

// --- indicators ---

void HudIndicatorViewWithInfo::SetValue(float value, float maximum) {
    // Equal values also end a glide, because Frame has nothing to do then.
    shown_ = goal_ = value;
    maximum_ = maximum;
    TextValue->Value(Whole(value) + "/" + Whole(maximum));
    ImageProgress->Amount(Share(value, maximum));
}

void HudIndicatorViewWithInfo::GlideTo(float value, float maximum) {
    // A change of more than a quarter of the new maximum is shown at once. With a maximum of 100,
    // going from 80 to 50 jumps, while going from 80 to 60 glides.
    bool isFar = Instant || std::abs(value - shown_) > maximum / 4;
    // For a near value, a new maximum redraws the number shown now and lets the glide go on from
    // there. SetValue also overwrites goal_, so the goal has to be stored after it.
    if (isFar || maximum != maximum_) SetValue(isFar ? value : shown_, maximum);
    goal_ = value;
}

void HudIndicatorViewWithInfo::Frame() {
    if (shown_ == goal_) return;
    constexpr float Seconds = 0.8f; // in which the bar goes about two thirds of the way
    constexpr float Near = 0.3f;    // points; the rest of the way is done at once
    // `left` is the distance that remains after this frame. The exponential makes the speed
    // independent of the frame rate: 0.8 seconds after starting from 50 towards 100, about 37% of
    // the way is left and the bar shows about 82. The goal is copied because SetValue replaces
    // goal_ with the value in between.
    float goal = goal_, left = (goal - shown_) * std::exp(-GetEngine().clock.DeltaTime() / Seconds);
    SetValue(std::abs(left) < Near ? goal : goal - left, maximum_);
    // Without this the glide would end after one frame, with the bar partway.
    goal_ = goal;
}

void HudIndicatorBlinkableView::SetValue(float value, float maximum) {
    float progress = Share(value, maximum);
    // The old sequence must go first, or it would keep changing the alpha of a hidden indicator or
    // compete with the new one. A new value therefore restarts the blinking, with the time for
    // each fade read from BlinkCurve at the present share.
    sequence_.Kill();
    if (progress > BlinkThreshold) return CanvasGroup->Alpha(0);
    float half = BlinkCurve.At(progress);
    sequence_ = SequenceOf(*this)
                    .Append(FadeTo(*CanvasGroup, 1, half))
                    .Append(FadeTo(*CanvasGroup, 0, half))
                    .Loops(Tween::Forever);
}

// --- sliders ---

void AAttributeSliderView::Listen(AttributeEntity& entity) {
    listening_ += entity.Listen(*this);
    // Shows the present values without waiting for the first change.
    Draw(entity);
}
void AAttributeSliderView::SetValues(float value, float activeValue, float permanentValue) {
    textCurrentValue->Value(Whole(value));
    // Both bars are measured against the permanent maximum, so they can be compared. With 40, 70
    // and 100 they fill to 0.4 and 0.7.
    imageValue->Amount(Share(value, permanentValue));
    imageActiveValue->Amount(Share(activeValue, permanentValue));
}

void HealthHudSliderView::SetValues(float value, float activeValue, float permanentValue) {
    HealthSliderView::SetValues(value, activeValue, permanentValue);
    // Comes last, so that a text such as "75 / 100" is what remains after the base call.
    textCurrentValue->Value(Whole(value) + " / " + Whole(permanentValue));
}

void AttributesPanelView::OnLevel(AttributeEntity&, int value) { textLevel->Value(Format("{0}", value)); }

namespace {

class AttributesPanelViewController final : public Extends<UiController<AttributesPanelView>, IUiInitializable> {
public:
    void InitializeUi() override {
        AttributeEntity& player = Player(attribute_);
        level_ = player.Listen(View());
        View().health->Link(player);
        View().stamina->Link(player);
        View().energy->Link(player);
        View().hunger->Link(player);
        View().thirst->Link(player);
        // Subscribing reports later levels; this call shows the present one.
        View().OnLevel(player, player.level());
    }

private:
    AttributeContext& attribute_ = Need();
    Subscription level_;
};
REGISTER_UI(AttributesPanelViewController)

} // namespace

// --- on the HUD ---

void VitalParametersView::Reset() {
    HungerIndicator->GetObject().SetActive(false);
    ThirstIndicator->GetObject().SetActive(false);
}
void VitalParametersView::Advise() {
    // Without an Advice function the text is empty, and an empty text also hides the button. The
    // advice covers health, hunger and thirst together, so a change in one vital can bring up a
    // text about another.
    HealthReason->Value(Advice ? Advice() : "");
    ButtonReason->GetObject().SetActive(!HealthReason->Value().empty());
}
void VitalParametersView::OnHunger(AttributeEntity& entity, float value) {
    HungerIndicator->SetValue(value, entity.permanentMaxHunger());
    Advise();
}
void VitalParametersView::OnThirst(AttributeEntity& entity, float value) {
    ThirstIndicator->SetValue(value, entity.permanentMaxThirst());
    Advise();
}
void VitalParametersView::OnStamina(AttributeEntity& entity, float value) {
    StaminaIndicator->GlideTo(value, entity.permanentMaxStamina());
}
void VitalParametersView::OnActiveMaxStamina(AttributeEntity& entity, float value) {
    // Energy is drawn here from the active maximum of stamina, against the permanent one. An
    // active maximum of 60 with a permanent one of 100 reads as 60 of 100.
    EnergyIndicator->SetValue(value, entity.permanentMaxStamina());
}

namespace {

class VitalParametersViewController final
    : public Extends<UiController<VitalParametersView>, IUiInitializable, ITutorialRelatedObject> {
public:
    void InitializeUi() override {
        AttributeEntity& player = Player(attribute_);
        // Has to be set before the calls to OnHunger and OnThirst below, which ask for the advice.
        // Otherwise the first text would be empty until a vital changes.
        View().Advice = [this, &player] { return LackOf(player).text; };
        View().Link(player);
        View().health->Link(player);
        // Shows the real values from the first frame.
        View().StaminaIndicator->SetValue(player.stamina(), player.permanentMaxStamina());
        View().OnActiveMaxStamina(player, player.activeMaxStamina());
        View().OnHunger(player, player.hunger());
        View().OnThirst(player, player.thirst());
        // Looks for the lack again when pressed, so the selected item fits the need of that moment
        // even if the text is older.
        pressed_ += View().ButtonReason->onClick.Add([this, &player] { Help(LackOf(player).vital); });
        pressed_ += View().ButtonHunger->onClick.Add([this] { Help(&ConsumableObjectVo::hunger); });
        pressed_ += View().ButtonThirst->onClick.Add([this] { Help(&ConsumableObjectVo::thirst); });
    }
    void HandleStartTutorial() override { ShowVitals(false); }
    void HandleCompleteTutorial() override { ShowVitals(true); }

private:
    // The stamina and energy indicators are not in this list, so the tutorial leaves them as they
    // are.
    void ShowVitals(bool shown) {
        for (SceneObject* vital : {&View().health->GetObject(), &View().HealthReason->GetObject(),
                                   &View().HungerIndicator->GetObject(), &View().ThirstIndicator->GetObject()})
            vital->SetActive(shown);
    }
    // An empty `text` means that nothing is lacking. `vital` points to the matching member of
    // ConsumableObjectVo, and results that give a text alone keep health.
    struct Lack {
        std::string text;
        float ConsumableObjectVo::*vital = &ConsumableObjectVo::health;
    };
    /// The most urgent need, early enough to find a remedy or use a carried one.
    Lack LackOf(const AttributeEntity& player) const {
        // The first check that holds wins, so their order is the order of urgency. With maxima of
        // 100, thirst 15, hunger 50 and health 30, the wound comes first, as 30 is below 33.3, but
        // only if a remedy is carried. Without one, the code goes on and thirst, at no more than
        // 20, gives "Drink something".
        constexpr float Low = 0.2f, Wounded = 1.f / 3; // shares of the permanent maxima
        float thirst = player.thirst(), hunger = player.hunger(), health = player.health();
        if (thirst <= 0) return {"Drink or die", &ConsumableObjectVo::thirst};
        if (hunger <= 0) return {"Eat or die", &ConsumableObjectVo::hunger};
        if (health < player.permanentMaxHealth() * Wounded)
            if (const ContainerItemEntity* remedy = BestFor(&ConsumableObjectVo::health))
                return {remedy->objectType() == EObjectType::Bandages ? "Use bandages" : "Use medicine"};
        if (thirst <= player.permanentMaxThirst() * Low) return {"Drink something", &ConsumableObjectVo::thirst};
        if (hunger <= player.permanentMaxHunger() * Low) return {"Eat something", &ConsumableObjectVo::hunger};
        // With an active maximum of 60, health above 59.5 counts as at its end. This advice does
        // not check whether bandages are carried.
        bool isAtItsEnd = health > player.activeMaxHealth() - 0.5f && NeedsBandages(player);
        return {isAtItsEnd ? "Use bandages" : ""};
    }
    /// Returns the carried item that helps this vital most. For health, returns the weakest medicine, so that the
    /// player keeps the strong ones.
    const ContainerItemEntity* BestFor(float ConsumableObjectVo::*vital) const {
        const ContainerItemEntity* best = nullptr;
        float most = 0;
        for (const ContainerItemEntity* item : EcsEquipmentUtils::CarriedItems(container_, containerItem_)) {
            const ConsumableObjectVo* gives = consumables_->GetConsumableNullable(item->objectType());
            // An item counts only for the vital that it raises most, ties included. Food with
            // hunger 30 and health 5 is thus no remedy for wounds.
            if (!gives || gives->*vital < std::max({gives->health, gives->hunger, gives->thirst, gives->stamina}))
                continue;
            // The inverse makes the weakest medicine worth most: a gain of 20 gives 0.05 and beats
            // a gain of 50 with 0.02. For hunger and thirst, the gain itself is compared.
            float worth = vital == &ConsumableObjectVo::health ? 1 / gives->health : gives->*vital;
            // Among items of equal worth, the first one found stays.
            if (worth > most) {
                most = worth;
                best = item;
            }
        }
        return best;
    }
    /// Opens the inventory with a helpful item selected.
    void Help(float ConsumableObjectVo::*vital) {
        if (Lies(*game_.playerEntity())) return;
        const ContainerItemEntity* best = BestFor(vital);
        menu_->OpenInventory(false);
        // Without a helpful item the inventory still opens, but with no selection from here.
        if (best) ContainerActionExtensions::CreateSelectSlot(containerAction_, best->uid());
    }

    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    ContainerActionContext& containerAction_ = Need();
    Lazy<IConsumableObjectsBase> consumables_ = Need();
    Lazy<IFastMenuViewController> menu_ = Need();
    Subscriptions pressed_;
};
REGISTER_UI(VitalParametersViewController)

} // namespace

void PlayerExperienceView::Listen(AttributeEntity& entity) {
    listening_ += entity.Listen(*this);
    // An entity without experience leaves the view as it is until the first change arrives.
    if (entity.hasExperience()) SetExperience(entity.experience());
}
void PlayerExperienceView::SetExperience(int experience) {
    int level = levels_->GetLevelByExperience(experience);
    TextLevel->Value(Format("LVL. {0}", level));
    // The top level has no next threshold to measure against, so its bar is full.
    if (level >= levels_->MaxLevel()) return ImageProgress->Amount(1);
    // The bar covers the present level alone. If this level starts at 200 and the next at 300, an
    // experience of 250 fills half of it.
    float from = levels_->GetExperienceByLevel(level), to = levels_->GetExperienceByLevel(level + 1);
    ImageProgress->Amount(Share(experience - from, to - from));
}

namespace {

class PlayerExperienceViewController final : public Extends<UiController<PlayerExperienceView>, IUiInitializable> {
public:
    void InitializeUi() override {
        View().Link(Player(attribute_));
        levelUp_ = bus_.Subscribe<SignalPlayerLevelUp>([this](const SignalPlayerLevelUp& signal) {
            if (signal.Level > 1) Celebrate(signal.Level); // level 1 is only the start of the game
        });
    }

private:
    /// Mentions the points of the new level, which are easy to miss.
    void Celebrate(int level) {
        audio_.PlayUi("LevelUp", 1);
        int won = perkPoints_.GetPointsByLevel(level); // counted now, as the player gets these points later
        // One hint at most is given, and a perk goes before an attribute. With 1 perk point in
        // hand and 2 won, CanLearn is asked about 3.
        const char* news = perks_.CanLearn(Player(attribute_).perkPoints() + won)
                               ? "Level {0}! Learn a perk in your inventory"
                           : CanPayForAttribute() ? "Level {0}! Grow stronger in your inventory"
                                                  : "Level {0}!";
        bus_.Fire(SignalShowNotification{Format(news, level)});
    }
    bool CanPayForAttribute() const {
        const AttributePointEntity& points = *attributePoint_.playerEntity();
        int stars = Player(attribute_).survivalPoints();
        for (auto [attribute, spent] : {std::pair{EPlayerAttribute::Strength, points.strengthPoints()},
                                        {EPlayerAttribute::Stamina, points.staminaPoints()},
                                        {EPlayerAttribute::Vitality, points.vitalityPoints()},
                                        {EPlayerAttribute::Stealth, points.stealthPoints()}}) {
            // Asks for the step after those already taken: with 3 points spent, the fourth. Null
            // means that this attribute has no such step, and the search goes on with the next
            // one.
            const AttributeUpgrade* next = upgrades_.GetUpgradeNullable(attribute, spent + 1);
            // Prices are in coins and are converted before the comparison. A price of 10 at a rate
            // of 2 needs 20 survival points, and exactly 20 are enough.
            if (next && next->coinsPrice * prices_.SurvivalPointsPerCoins() <= stars) return true;
        }
        return false;
    }

    AttributeContext& attribute_ = Need();
    AttributePointContext& attributePoint_ = Need();
    IAttributePointSettingsBase& upgrades_ = Need();
    IPerkPointsByLevelBase& perkPoints_ = Need();
    IPerkService& perks_ = Need();
    ITransactionBase& prices_ = Need();
    SignalBus& bus_ = Need();
    IVzAudio& audio_ = Need();
    Subscription levelUp_;
};
REGISTER_UI(PlayerExperienceViewController)

} // namespace

void CoinsView::Listen(AttributeEntity& entity) {
    listening_ += entity.Listen(*this);
    SetCoins(entity.coins());
}
void CoinsView::SetCoins(int value) {
    // The running count is kept in counting_, so that the next change can stop it.
    if (Instant) TextCoins->Value(Format("{0}", value));
    else CountUp(counting_, *TextCoins, ImageCoins->GetTransform(), value);
}

// Counts up in at most ten steps while the icon pulses; an equal or lower value is written at
// once. The callbacks keep references to `text` and `icon`, so both must live as long as the count
// does.
void CountUp(Tween& counting, Text& text, Transform& icon, int value) {
    constexpr float step = 0.1f;
    constexpr int most = 10;
    counting.Kill();
    // A count stopped midway may have left the icon enlarged.
    icon.LocalScale(Vector3::One());
    // The plus sign of an intermediate text does no harm, as atoi reads "+57" as 57.
    int current = std::atoi(text.Value().c_str()); // the number that is shown, even while it is still counting
    std::string end = Format("{0}", value);
    if (value <= current) return text.Value(end);
    Sequence sequence = SequenceOf(text);
    // The difference is taken in 64 bits because that of two ints can overflow. Going from 5 to 8
    // takes three steps, going from 5 to 500 takes ten.
    int steps = static_cast<int>(std::min<int64_t>(most, int64_t{value} - current));
    for (int i = 0; i < steps; i++) {
        // The steps overlap. For the first one, the text changes from 0 to 0.1 seconds, the icon
        // grows from 0.1 to 0.2, and at 0.2 it snaps back, just as the growth of the second one
        // begins.
        sequence.Insert(i * step, TextTo(text, Format("+{0}", current + i), step));
        sequence.Insert((i + 1) * step, ScaleTo(icon, Vector3{1.2f, 1.2f, 1.2f}, step));
        sequence.Insert((i + 2) * step, [&icon] { icon.LocalScale(Vector3::One()); });
    }
    // Writes the exact final number without a plus, however many steps there were.
    sequence.Append([&text, end] { text.Value(end); });
    counting = sequence;
}

namespace {

class CoinsViewController final : public Extends<UiController<CoinsView>, IUiInitializable> {
public:
    void InitializeUi() override {
        View().Link(Player(attribute_));
        pressed_ = View().ButtonAddCoins->onClick.Add([this] {
            // The press itself buys nothing. It leaves a request for coins in the signal context,
            // with this button as its source.
            signal_.CreateEntity().AddSignalFrictionPurchase({.rewardType = ERewardType::Coins}, nullptr,
                                                             EIapSourceType::CoinsHudButton);
        });
    }

private:
    AttributeContext& attribute_ = Need();
    SignalContext& signal_ = Need();
    Subscription pressed_;
};
REGISTER_UI(CoinsViewController)

} // namespace

// --- buffs ---

void BuffElement::Listen(BuffEntity& entity) {
    listening_ += entity.Listen(*this);
    imageIcon->GetObject().SetActive(true);
}
void BuffElement::Reset() {
    imageIcon->GetObject().SetActive(false);
    StopBlinking();
}
void BuffElement::OnCountdown(BuffEntity& entity, float currentTimeS) {
    // Blinking starts in the last quarter: with a DurationS of 40, below 10. The check for a
    // running fade keeps later countdown calls from starting another on top.
    if (currentTimeS < 0.25f * entity.buffModel()->DurationS && !blink_.IsRunning())
        blink_ = FadeTo(*imageIcon, 0, 0.2f).Ease(Ease::Linear).BackAndForth(Tween::Forever);
}
void BuffElement::StopBlinking() {
    blink_.Kill();
    // The fade can stop at any alpha, so the icon is made opaque again for its next use.
    imageIcon->Color(imageIcon->Color().WithAlpha(1));
}

void BuffsView::Explain(const std::vector<std::string>& reasons) {
    constexpr float ReadS = 12; // after this time the icons are enough
    std::string text = ::Join(reasons, "\n");
    // An unchanged text leaves the panel and its timer alone. A rebuild with the same reasons
    // therefore does not reopen a panel that has already closed.
    if (text == Reasons->Value()) return;
    SceneObject& panel = *Reasons->GetObject().Parent();
    Reasons->Value(text);
    panel.SetActive(!reasons.empty());
    // The timer of the previous text would otherwise hide the new one too early.
    reading_.Kill();
    Sequence reading = SequenceOf(*Reasons);
    reading.Insert(ReadS, [&panel] { panel.SetActive(false); });
    reading_ = reading;
}

namespace {

class BuffsViewController final : public Extends<UiController<BuffsView>, IBuffsViewController, IUiInitializable> {
public:
    void InitializeUi() override { View().Buffs->Resize(10); }
    void AddBuff(BuffEntity& buff) override { Rebuild(buff); }
    void RemoveBuff(BuffEntity& buff) override { Rebuild(buff); }
    void ClearAllBuffs() override {
        View().Buffs->Clear();
        // This also empties the stored text, so the same reasons are shown again if they come back
        // later.
        View().Explain({});
    }

private:
    // Adding and removing both end here. The row is built anew from the owner's present buffs, and
    // `changed` serves only to find that owner.
    void Rebuild(const BuffEntity& changed) {
        LinkableBuffsElements& row = *View().Buffs;
        row.Clear();
        auto buffs = buff_.GetEntitiesWithOwner(changed.owner().Uid);
        row.Resize(buffs.Count());
        size_t next = 0;
        std::vector<std::string> reasons;
        for (BuffEntity* buff : buffs) {
            const BuffModel& model = *buff->buffModel();
            // Buffs without a Sprite get neither an icon nor a reason, and a destroyed one is left
            // out even if it is still listed. `next` moves on only for icons that are shown, so
            // there are no gaps: if the second of four buffs is skipped, the others take elements
            // 0, 1 and 2.
            if (!model.Sprite || buff->isDestroyed()) continue;
            row[next].Link(*buff);
            row[next++].SetIcon(model.Sprite);
            if (!model.Reason.empty()) reasons.push_back(model.Reason);
        }
        if (!tutorial_.IsTutorialCompleted()) reasons.clear(); // the tutorial shows its own texts in the same place
        View().Explain(reasons);
    }

    BuffContext& buff_ = Need();
    ITutorialService& tutorial_ = Need();
};
REGISTER_UI(BuffsViewController)

} // namespace
