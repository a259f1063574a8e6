#include "ui/waves/wave_hud.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "model/components/wave.h"
#include "model/input.h"
#include "model/records/wave.h"
#include "model/wave.h"
#include "model/wave_action.h"

REGISTER_COMPONENT(WavesInteractView)
REGISTER_COMPONENT(WaveInfoView)
REGISTER_COMPONENT(WaveStatusView)
REGISTER_COMPONENT(WavesVitalParametersView)
REGISTER_SERVICE(WavesInteractViewController)
REGISTER_SERVICE(WaveInfoViewController)
REGISTER_SERVICE(WaveStatusViewController)
REGISTER_SERVICE(WavesVitalParametersViewController)

class InGameMenuWindow;

namespace {

/// The entities that a match begins with.
template <class TEntity>
TEntity& Present(TEntity* entity, std::string_view what) {
    if (!entity) throw std::logic_error(Format("A match against waves has started without {0}", what));
    return *entity;
}

} // namespace

// --- the buttons ---

void WavesInteractViewController::Initialize() {
    WavesInteractView& view = View();
    view.ConnectAttack(input_, touchpadViewController_, subscriptions_);
    subscriptions_ += PointerEvents::Of(*view.ButtonJump).down.Add([this](PointerEvent&) { input_.isJump(true); });
    subscriptions_ += view.ButtonTogglePerson->button->onClick.Add([this] { input_.isTogglePerson(true); });
    subscriptions_ +=
        view.ButtonInGameMenu->onClick.Add([this] { OpenWindow<InGameMenuWindow>(signalBus_, EWindowLayer::Local); });
}

void WavesInteractViewController::InitializeUi() {
    WavesInteractView& view = View();
    view.attackLinkableButton->Link(Present(game_.weaponInteractInfoEntity(), "the weapon's state"));
    view.InteractCrosshair->Link(Present(game_.interactInfoEntity(), "what is in focus"));
    view.ButtonTogglePerson->Link(Present(game_.playerEntity(), "a player"));
    weaponCrosshairHandler_.Initialize(*view.InteractCrosshair);
}

// --- the train and the time ---

void WaveInfoView::ShowHealth(float health, float maximum) {
    TextHealth->Value(Format("{0}/{1}", health, maximum));
    ImageHealthFill->Amount(health / maximum);
}

void WaveInfoView::ShowTimer(const std::string& status, float seconds, const Color& color) {
    TextStatus->Value(status);
    TextTimer->Value(TimeUtils::SecondsToString(static_cast<int64_t>(seconds)));
    for (auto& target : ColorTargets) target->Color(color);
}

void WaveInfoViewController::InitializeUi() {
    GameEntity& train = Present(game_.locomotiveEntity(), "a train");
    listening_ += train.Listen(*this);
    if (train.hasHealth() && train.hasPermanentMaxHealth()) OnHealth(train, train.health());
    listening_ += wave_.CreateEntity().Listen(*this);
}

void WaveInfoViewController::OnHealth(GameEntity& train, float health) {
    if (!train.hasPermanentMaxHealth()) return Log::Error("[WaveInfoViewController] Train has no permanentMaxHealth");
    View().ShowHealth(health, train.permanentMaxHealth());
}

void WaveInfoViewController::OnPreparationTimer(WaveEntity&, float secondsLeft) {
    View().ShowTimer("START:", secondsLeft, View().ColorPreparation);
}

void WaveInfoViewController::OnWaveTimer(WaveEntity&, float secondsLeft) {
    if (!wave_.hasCurrentWave()) return Log::Error("[WaveInfoViewController] WaveContext has no currentWave");
    View().ShowTimer(Format("WAVE {0}:", wave_.currentWave().waveIndex), secondsLeft, View().ColorWave);
}

// --- what happens ---

void WaveStatusView::OnLinked() { TextTempStatus->Color(Color{}.WithAlpha(0)); }

void WaveStatusView::Show(const std::string& status, Color color) {
    fading_.Kill();
    TextTempStatus->Value(status);
    TextTempStatus->Color(color);
    fading_ = FadeTo(*TextTempStatus, 0, FadeTime).Delay(TimeBeforeFade);
}

void WaveStatusViewController::Initialize() {
    listening_ += wave_.CreateEntity().Listen(*this);
    listening_ += waveActions_.CreateEntity().Listen(*this);
}

// --- the player's health ---

void WavesVitalParametersViewController::InitializeUi() {
    AttributeEntity& player = Present(attribute_.playerEntity(), "a player");
    View().Link(player);
    View().health->Link(player);
}
