// The menu and the options during a match. They pause the game.
#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/container/named_services.h"
#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "engine/device/device_kind.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "model/game.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"
#include "player/player_settings.h"
#include "saves/cloud_persistence_service.h"
#include "ui/menu/common_settings.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/menu/support_mail.h"
#include "ui/popups/popups.h"
#include "world/in_game_settings.h"
#include "world/tutorial_service.h"

namespace {

// The buttons of the pause menu. The view holds no logic: the controller below subscribes to each
// button.
class InGameMenuView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Button> CloseArea, ButtonContinue, ButtonInGameSettings, ButtonSaveInCloud, ButtonToMenu, ButtonSupport,
        ButtonExitGame;
    // CloseArea is the only button here without a UiSound() mark.
    DERIVED_FIELDS(InGameMenuView, UiView, (CloseArea, Part()), (ButtonContinue, Part(), UiSound()),
                   (ButtonInGameSettings, Part(), UiSound()), (ButtonSaveInCloud, Part(), UiSound()),
                   (ButtonToMenu, Part(), UiSound()), (ButtonSupport, Part(), UiSound()),
                   (ButtonExitGame, Part(), UiSound()))
};
REGISTER_COMPONENT(InGameMenuView)

class InGameMenuViewController final : public Extends<UiController<InGameMenuView>, IInitializable> {
public:
    void Initialize() override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void SaveInCloud();

    ISceneLoadingManager& sceneLoadingManager_ = Need();
    IMailService& mailService_ = Need();
    // A pointer, unlike the other services, because it can be null. Initialize then makes the
    // cloud button unusable, and SaveInCloud relies on that instead of checking again.
    ICloudPersistenceService* cloud_ = Need();
    IDateTimeService& dateTime_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMatchModeService& matchMode_ = Need();
    IDevice& device_ = Need();
    Resources& resources_ = Need();
    Timers& timers_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    // Holds the delayed call that leaves the match, from the click until the end of the next
    // frame.
    Subscription leaving_;
};
REGISTER_UI(InGameMenuViewController)

class InGameSettingsView final : public ASettingsView {
public:
    // CommonSettings reaches these two controls through Done and Music, so the fields can keep the
    // names that this window's layout uses.
    Button& Done() const override { return *ButtonSave; }
    Toggle& Music() const override { return *ToggleMusic; }
    DERIVED_FIELDS(InGameSettingsView, ASettingsView, (ButtonSave, Part(), UiSound()), (ToggleMusic, Part(), UiSound()))

private:
    Ref<Button> ButtonSave;
    Ref<Toggle> ToggleMusic;
};
REGISTER_COMPONENT(InGameSettingsView)

class InGameSettingsViewController final : public Extends<UiController<InGameSettingsView>, IUiInitializable> {
public:
    void InitializeUi() override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    SignalBus& bus_ = Need();
    GameContext& game_ = Need();
    IInGameSettingsService& settingsService_ = Need();
    // Show is called on this object in InitializeUi and Save in OnHide, so it has to live as long
    // as the controller.
    CommonSettings common_;
    Subscriptions subscriptions_;
};
REGISTER_UI(InGameSettingsViewController)

} // namespace

// The window names its controller by a string. The compiler does not compare it with the class
// name, so a rename has to change both.
struct InGameMenuWindow final : WindowBase {
    InGameMenuWindow() : WindowBase("InGameMenu", {"InGameMenuViewController"}) {}
};
REGISTER_SERVICE(InGameMenuWindow)

struct InGameSettingsWindow final : WindowBase {
    InGameSettingsWindow() : WindowBase("InGameSettings", {"InGameSettingsViewController"}) {}
};
REGISTER_SERVICE(InGameSettingsWindow)

// --- the menu ---

void InGameMenuViewController::Initialize() {
    InGameMenuView& view = View();
    // A click on the close area does the same as Continue.
    for (auto& button : {view.CloseArea, view.ButtonContinue})
        subscriptions_ += button->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
    subscriptions_ +=
        view.ButtonInGameSettings->onClick.Add([this] { OpenWindow<InGameSettingsWindow>(bus_, EWindowLayer::Local); });
    // The pointer turns into a bool here: no cloud service, no usable button.
    view.ButtonSaveInCloud->Interactable(cloud_);
    view.ButtonSaveInCloud->GetObject().SetActive(matchMode_.CurrentMode() ==
                                                  EMatchMode::Regular); // the wave mode does not save
    subscriptions_ += view.ButtonSaveInCloud->onClick.Add([this] { SaveInCloud(); });
    // The scene is not changed inside the click handler. The load waits for the end of the next
    // frame, so the click is fully handled before the menu's own scene goes away.
    subscriptions_ += view.ButtonToMenu->onClick.Add(
        [this] { leaving_ = timers_.EndOfNextFrame([this] { sceneLoadingManager_.LoadMenuFromGame(); }); });
    // The mail is built at the moment of the click, so it carries the current time in UTC.
    subscriptions_ += view.ButtonSupport->onClick.Add([this] {
        SupportMailUtil::Write(SupportMailUtil::GenerateMail(resources_, device_, dateTime_.UtcNow()), mailService_,
                               bus_);
    });
    subscriptions_ += view.ButtonExitGame->onClick.Add([this] { device_.Quit(); });
}

// Pausing follows the window itself and not the buttons, so each way of closing it sends the
// matching SignalPause{false}.
void InGameMenuViewController::OnShow() { bus_.FireIfDeclared(SignalPause{true}); }
void InGameMenuViewController::OnHide() { bus_.FireIfDeclared(SignalPause{false}); }

void InGameMenuViewController::SaveInCloud() {
    // The tutorial is checked first, so a player who is still in it gets the alert and is not
    // asked to sign in.
    if (!tutorialService_.IsTutorialCompleted()) {
        ShowAlert(bus_, "You cannot save game in cloud during tutorial.");
    } else if (cloud_->Authenticated()) {
        cloud_->SaveGame();
    } else {
        // The save runs from the callback, so the player does not have to press the button a
        // second time after signing in.
        cloud_->Authenticate([this] { cloud_->SaveGame(); });
    }
}

// --- the options ---

void InGameSettingsViewController::InitializeUi() {
    InGameSettingsView& view = View();
    const InGameSettingsVo& settings = settingsService_.Settings();
    // Music and sound effects are set before Show, which adds the handlers for these switches but
    // does not set them.
    view.Music().IsOn(settings.MusicEnabled);
    view.SoundFxToggle->IsOn(settings.SoundFxEnabled);
    common_.Show(view, [this] { CloseWindow(bus_, EWindowLayer::Local); });
    // The game context has its own volume and switch for sound effects. They get the stored values
    // here, and the two handlers below keep them in step with the controls.
    game_.ReplaceSoundFx(settings.SoundFxVolume);
    game_.isSoundFxEnabled(settings.SoundFxEnabled);

    // These handlers come on top of those that CommonSettings adds to the same controls. The old
    // ones are dropped first, so a second call does not double them.
    subscriptions_.Clear();
    subscriptions_ += view.SoundFxToggle->onChange.Add([this](bool on) { game_.isSoundFxEnabled(on); });
    subscriptions_ += view.SliderSoundVolume->onChange.Add([this](float value) { game_.ReplaceSoundFx(value); });
}

void InGameSettingsViewController::OnShow() { bus_.FireIfDeclared(SignalPause{true}); }
void InGameSettingsViewController::OnHide() {
    // The settings are saved once, on hiding, whichever button closed the window. Slider moves
    // before that change only the settings in memory.
    common_.Save();
    bus_.FireIfDeclared(SignalPause{false});
}
