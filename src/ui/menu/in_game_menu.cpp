#include "ui/menu/in_game_menu.h"

#include "engine/container/named_services.h"
#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "engine/device/device_kind.h"
#include "engine/time/timers.h"
#include "model/game.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"
#include "saves/cloud_persistence_service.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/menu/support_mail.h"
#include "ui/popups/popups.h"
#include "world/in_game_settings.h"
#include "world/tutorial_service.h"

REGISTER_COMPONENT(InGameMenuView)
REGISTER_COMPONENT(InGameSettingsView)
REGISTER_SERVICE(InGameMenuViewController)
REGISTER_SERVICE(InGameSettingsViewController)
REGISTER_SERVICE(InGameMenuWindow)
REGISTER_SERVICE(InGameSettingsWindow)

// --- the menu ---

void InGameMenuViewController::Initialize() {
    InGameMenuView& view = View();
    for (auto& button : {view.CloseArea, view.ButtonContinue})
        subscriptions_ += button->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
    subscriptions_ +=
        view.ButtonInGameSettings->onClick.Add([this] { OpenWindow<InGameSettingsWindow>(bus_, EWindowLayer::Local); });
    view.ButtonSaveInCloud->Interactable(cloud_);
    view.ButtonSaveInCloud->GetObject().SetActive(matchMode_.CurrentMode() ==
                                                  EMatchMode::Regular); // waves keep nothing
    subscriptions_ += view.ButtonSaveInCloud->onClick.Add([this] { SaveInCloud(); });
    subscriptions_ += view.ButtonToMenu->onClick.Add(
        [this] { leaving_ = timers_.EndOfNextFrame([this] { sceneLoadingManager_.LoadMenuFromGame(); }); });
    subscriptions_ += view.ButtonSupport->onClick.Add([this] {
        SupportMailUtil::Write(SupportMailUtil::GenerateMail(resources_, device_, dateTime_.UtcNow()), mailService_,
                               bus_);
    });
    subscriptions_ += view.ButtonExitGame->onClick.Add([this] { device_.Quit(); });
}

void InGameMenuViewController::OnShow() { bus_.FireIfDeclared(SignalPause{true}); }
void InGameMenuViewController::OnHide() { bus_.FireIfDeclared(SignalPause{false}); }

void InGameMenuViewController::SaveInCloud() {
    if (!tutorialService_.IsTutorialCompleted()) {
        bus_.Fire(SignalAlert{"You cannot save a copy of the game during the tutorial."});
        OpenWindow<AlertWindow>(bus_, EWindowLayer::Project);
    } else if (cloud_->Authenticated()) {
        cloud_->SaveGame();
    } else {
        cloud_->Authenticate([this] { cloud_->SaveGame(); });
    }
}

// --- the options ---

void InGameSettingsViewController::InitializeUi() {
    InGameSettingsView& view = View();
    const InGameSettingsVo& settings = settingsService_.Settings();
    view.Music().IsOn(settings.MusicEnabled);
    view.SoundFxToggle->IsOn(settings.SoundFxEnabled);
    common_.Show(view, [this] { CloseWindow(bus_, EWindowLayer::Local); });
    game_.ReplaceSoundFx(settings.SoundFxVolume);
    game_.isSoundFxEnabled(settings.SoundFxEnabled);

    subscriptions_.Clear();
    subscriptions_ += view.SoundFxToggle->onChange.Add([this](bool on) { game_.isSoundFxEnabled(on); });
    subscriptions_ += view.SliderSoundVolume->onChange.Add([this](float value) { game_.ReplaceSoundFx(value); });
}

void InGameSettingsViewController::OnShow() { bus_.FireIfDeclared(SignalPause{true}); }
void InGameSettingsViewController::OnHide() {
    common_.Save();
    bus_.FireIfDeclared(SignalPause{false});
}
