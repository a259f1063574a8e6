/*
 * Connects the display of a match against waves to the game's state. Controllers register as
 * listeners, and events about health, timers, waves and rewards then update the views. The train's
 * health and the timer are shown constantly, while WaveStatusViewController turns selected events
 * into messages that fade. It remembers which wave was fought and which weapon was won, so that
 * the messages fit and do not repeat or cover each other. Entities that a match needs are fetched
 * through Present, which stops the setup if one is missing.
 */
#include "ui/waves/wave_hud.h"

#include "enemies/enemy_settings.h"
#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "items/object_localizer.h"
#include "model/components/marker_info.h"
#include "model/components/wave.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/object_type.h"
#include "model/records/wave.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "waves/waves_settings.h"

REGISTER_COMPONENT(WavesInteractView)
REGISTER_COMPONENT(WaveInfoView)
REGISTER_COMPONENT(WaveStatusView)
REGISTER_COMPONENT(WavesVitalParametersView)
REGISTER_SERVICE(WaveInfoViewController)
REGISTER_SERVICE(WaveStatusViewController)

struct InGameMenuWindow;

namespace {

/// Returns the entity, or throws if it is null. Use this for entities that exist from the start of a match.
template <class TEntity>
TEntity& Present(TEntity* entity, std::string_view what) {
    if (!entity) throw std::logic_error(Format("A match against waves has started without {0}", what));
    return *entity;
}

// --- the buttons ---

class WavesInteractViewController final
    : public Extends<UiController<WavesInteractView>, IInitializable, IUiInitializable> {
public:
    // Connects what needs just the input and the signal bus. Links to entities of the match wait
    // until InitializeUi, where Present demands that they exist.
    void Initialize() override {
        WavesInteractView& view = View();
        view.ConnectAttack(input_, touchpadViewController_, subscriptions_);
        // Reacts when the finger goes down, not on the click that follows on release, so the jump
        // is not delayed.
        subscriptions_ += PointerEvents::Of(*view.ButtonJump).down.Add([this](PointerEvent&) { input_.isJump(true); });
        subscriptions_ += view.ButtonTogglePerson->button->onClick.Add([this] { input_.isTogglePerson(true); });
        subscriptions_ +=
            view.ButtonInGameMenu->onClick.Add([this] { OpenWindow<InGameMenuWindow>(bus_, EWindowLayer::Local); });
    }
    void InitializeUi() override {
        WavesInteractView& view = View();
        view.attackLinkableButton->Link(Present(game_.weaponInteractInfoEntity(), "the weapon's state"));
        view.InteractCrosshair->Link(Present(game_.interactInfoEntity(), "what is in focus"));
        view.ButtonTogglePerson->Link(Present(game_.playerEntity(), "a player"));
        weaponCrosshairHandler_.Initialize(*view.InteractCrosshair);
    }

private:
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    SignalBus& bus_ = Need();
    IWeaponCrosshairHandler& weaponCrosshairHandler_ = Need();
    TouchpadViewController& touchpadViewController_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_SERVICE(WavesInteractViewController)

} // namespace

// --- the train and the time ---

/// A restored train can have less health than before, because upgrades from earlier waves are lost. That is no hit.
bool TrainHealth::IsHit(const GameEntity& train) {
    // Stores the new values and compares with those of the previous call. It must therefore run
    // once for each change: a second call for the same change would find no difference.
    TrainHealth before =
        std::exchange(*this, {train.health(), train.hasPermanentMaxHealth() ? train.permanentMaxHealth() : 0});
    // From 80 of 100 to 60 of 100 is a hit. From 150 of 150 to 100 of 100 is not, because the
    // maximum has changed too.
    return health < before.health && maximum == before.maximum;
}

void WaveInfoView::ShowHealth(float health, float maximum) {
    TextHealth->Value(Format("{0}/{1}", health, maximum));
    // The share of the bar that is filled: 60 of 80 gives 0.75. The maximum must not be zero.
    ImageHealthFill->Amount(health / maximum);
}

void WaveInfoView::ShowHit() {
    // A hit can come while the bar still fades from the last one. Both tweens would then set the
    // same colour.
    hit_.Kill();
    ImageHealthFill->Color(ColorHit);
    // Fades to the stored colour. The current one could be halfway between the two after quick
    // hits.
    hit_ = ColorTo(*ImageHealthFill, usual_, 0.8f);
}

void WaveInfoView::ShowTimer(const std::string& status, float seconds, const Color& color) {
    TextStatus->Value(status);
    // The cast drops fractions, so 59.9 seconds are shown as 59.
    TextTimer->Value(TimeUtils::SecondsToString(static_cast<int64_t>(seconds)));
    for (auto& target : ColorTargets) target->Color(color);
}

void WaveInfoViewController::InitializeUi() {
    GameEntity& train = Present(game_.locomotiveEntity(), "a train");
    listening_ += train.Listen(*this);
    // Shows the health that the train already has. The maximum is checked here because OnHealth
    // would log an error without it.
    if (train.hasHealth() && train.hasPermanentMaxHealth()) OnHealth(train, train.health());
    listening_ += wave_.CreateEntity().Listen(*this);
}

void WaveInfoViewController::OnHealth(GameEntity& train, float health) {
    if (!train.hasPermanentMaxHealth()) return Log::Error("[WaveInfoViewController] Train has no permanentMaxHealth");
    // Asked on each change that gets this far, so that the next comparison starts from the current
    // health.
    if (shown_.IsHit(train)) View().ShowHit();
    View().ShowHealth(health, train.permanentMaxHealth());
}

void WaveInfoViewController::OnPreparationTimer(WaveEntity&, float secondsLeft) {
    View().ShowTimer("START:", secondsLeft, View().ColorPreparation);
}

void WaveInfoViewController::OnWaveTimer(WaveEntity&, float secondsLeft) {
    // The timer is labelled with the number of the wave, so without a wave the display stays as it
    // was.
    if (!wave_.hasCurrentWave()) return Log::Error("[WaveInfoViewController] WaveContext has no currentWave");
    View().ShowTimer(Format("WAVE {0}:", wave_.currentWave().waveIndex), secondsLeft, View().ColorWave);
}

// --- short messages about the match ---

void WaveStatusView::OnLinked() {
    // Nothing is to be seen before the first message. The colours are kept apart from their
    // opacity, and Show relies on that for TextMeaning.
    for (auto& text : {TextTempStatus, TextMeaning}) text->Color(text->Color().WithAlpha(0));
}

void WaveStatusView::Show(const std::string& status, const std::string& meaning, Color color) {
    // A fade left from the previous message would make the new one disappear too early.
    fading_.Kill();
    meaningFading_.Kill();
    TextTempStatus->Value(status);
    TextTempStatus->Color(color);
    TextMeaning->Value(meaning);
    TextMeaning->Color(TextMeaning->Color().WithAlpha(1));
    // The message stays for TimeBeforeFade and is gone FadeTime later. Announce adds the same two
    // values.
    fading_ = FadeTo(*TextTempStatus, 0, FadeTime).Delay(TimeBeforeFade);
    meaningFading_ = FadeTo(*TextMeaning, 0, FadeTime).Delay(TimeBeforeFade);
}

// The train is not needed yet at this point; listening to it starts in InitializeUi.
void WaveStatusViewController::Initialize() {
    listening_ += wave_.CreateEntity().Listen(*this);
    listening_ += waveAction_.CreateEntity().Listen(*this);
}

void WaveStatusViewController::InitializeUi() {
    listening_ += Present(game_.locomotiveEntity(), "a train").Listen(*this);
}

void WaveStatusViewController::OnPlaying(WaveEntity&) {
    // Clears what the last match has left. With wasFought_ false, the first preparation passes
    // without a message, and with no weapon remembered, the first weapon counts as new again.
    wasFought_ = false;
    weapon_ = EObjectType::None;
    quietUntil_ = 0;
    // The marker's timer from the last match is ended and its sign taken at once, so the new match
    // starts unmarked.
    unmarking_.Kill();
    TakeSignOfTrain();
    View().Show("PROTECT THE TRAIN", "Shoot the dead before they tear your locomotive apart", View().ColorDefault);
}

void WaveStatusViewController::OnWaveActive(WaveEntity&) {
    wasFought_ = true;
    // Kept until the next wave starts. During the preparation currentWave can already be another
    // wave, and Next compares the two.
    number_ = wave_.hasCurrentWave() ? wave_.currentWave().waveIndex : 0;
    audio_.PlayFx("WaveHorn");
    std::string meaning = "The skulls show where the dead come from";
    if (std::string weapon = Weapon(); !weapon.empty())
        meaning = "Clear the wave in time to get a new weapon: " + weapon;
    Announce("NEW WAVE BEGIN", meaning, View().ColorDefault);
}

/// Called when the next wave is being prepared. Players who have beaten the last wave see their reward instead.
void WaveStatusViewController::OnPreparationTimer(WaveEntity&, float) {
    // The timer reports many times during one preparation. The exchange lets the first report
    // after a fight through and stops the rest.
    if (!std::exchange(wasFought_, false)) return;
    Announce("TIME IS UP", "Catch your breath, but the dead that are left fight on\n" + Next(), View().ColorDefault);
}

void WaveStatusViewController::OnSpawnReward(WaveActionEntity&) {
    // Keeps the preparation that follows from replacing this message with the one that the time is
    // up.
    wasFought_ = false;
    // Must be read before weapon_ is updated below; afterwards the weapon would no longer count as
    // new.
    std::string weapon = Weapon();
    std::string reward = weapon.empty() ? "Your reward: full health, and repairs to the train"
                                        : Format("In your hand: {0}. Full health and train repairs", weapon);
    weapon_ = BestWeapon(waves_, number_);
    Announce("REWARD SPAWNED", reward + "\n" + Next(), View().ColorImportant);
}

void WaveStatusViewController::Announce(const std::string& status, const std::string& meaning, Color color) {
    // Keeps warnings about the train from covering this message. At 100 seconds, with 3 to stay
    // and 1 to fade, that lasts until 104; a longer pause, say until 120, is not shortened.
    quietUntil_ = std::max(quietUntil_, clock_.Time() + View().TimeBeforeFade + View().FadeTime);
    View().Show(status, meaning, color);
}

void WaveStatusViewController::OnHealth(GameEntity& train, float) {
    constexpr float Quiet = 30;
    // IsHit comes first because it also stores the health. In the other order, changes outside a
    // match would be missed and could count as a hit later.
    if (!train_.IsHit(train) || !wave_.isPlaying()) return;
    audio_.PlayFx("TrainHit");
    // A train that is already marked keeps its marker, and just the time until its removal starts
    // again.
    if (!train.hasMarked()) {
        MarkerInfo mark(EMarkerType::Circle);
        mark.Sprite = View().SignOfTrain;
        mark.Offset = Vector3{0, 3, 0};
        train.AddMarked(mark);
    }
    // Each hit restarts the 5 seconds, so the marker disappears 5 seconds after the last one.
    unmarking_.Kill();
    unmarking_ = SequenceOf(View()).Wait(5).OnComplete([this] { TakeSignOfTrain(); });
    // Sound and marker accompany each hit, but the text has to wait. After a warning at 100
    // seconds, the next can come at 130.
    if (clock_.Time() < quietUntil_) return;
    quietUntil_ = clock_.Time() + Quiet;
    View().Show("TRAIN UNDER ATTACK", "Follow the train's marker", View().ColorDanger);
}

void WaveStatusViewController::TakeSignOfTrain() {
    // Called from a timer too, when the train or its marker may already be gone.
    if (GameEntity* train = game_.locomotiveEntity(); train && train->hasMarked()) train->RemoveMarked();
}

std::string WaveStatusViewController::Weapon() const {
    EObjectType best = BestWeapon(waves_, number_);
    // Empty if the best weapon up to this wave is the one already won, which includes the case
    // that there is none yet.
    return best != weapon_ ? texts_.GetLocalization(best).title : "";
}

std::string WaveStatusViewController::Next() const {
    if (!wave_.hasCurrentWave()) return "";
    const Wave& next = wave_.currentWave();
    // The coming wave has the number of the one just fought, so there is no later one.
    if (next.waveIndex == number_) return "That was every wave. The last one comes again";
    std::vector<std::string> names;
    for (const EnemySpawnPattern& group : next.enemySpawnPatterns)
        for (EEnemyType type : group.enemyTypes)
            if (const std::string& name = enemies_.Get(type).enemyName; !std::ranges::count(names, name))
                names.push_back(name);
    std::string all;
    for (const std::string& name : names) all += (all.empty() ? "" : ", ") + name;
    return Format("Wave {0}: {1}", next.waveIndex, all);
}

// --- the player's health ---

namespace {

class WavesVitalParametersViewController final
    : public Extends<UiController<WavesVitalParametersView>, IUiInitializable> {
public:
    void InitializeUi() override {
        // Taken from the attribute context, not from GameContext as in the other controllers. Both
        // the view and its health part are linked to this entity.
        AttributeEntity& player = Present(attribute_.playerEntity(), "a player");
        View().Link(player);
        View().health->Link(player);
    }

private:
    AttributeContext& attribute_ = Need();
};
REGISTER_SERVICE(WavesVitalParametersViewController)

} // namespace
