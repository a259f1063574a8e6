#include "ui/menu/menu_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/resources.h"
#include "engine/log/log.h"
#include "engine/time/date_time.h"
#include "model/systems/match_mode_service.h"
#include "saves/cloud_persistence_service.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/menu/support_mail.h"

REGISTER_COMPONENT(MainMenuView)
REGISTER_COMPONENT(MainSubmenuView)
REGISTER_SERVICE(MainMenuViewController)
REGISTER_SERVICE(MainSubmenuViewController)
REGISTER_SERVICE(MenuWindow)
REGISTER_SERVICE(SubmenuWindow)
REGISTER_SERVICE(MenuWindowManager)

void MainMenuViewController::Initialize() {
    auto play = [this](EMatchMode mode) {
        return [this, mode] {
            matchMode_.SetMode(mode);
            sceneLoadingManager_.LoadGameFromMenu();
        };
    };
    subscriptions_ +=
        View().buttonRegularPlay->onClick.Add([] { Log::Info("[MainMenuViewController] OnRegularPlay"); });
    subscriptions_ += View().buttonRegularPlay->onClick.Add(play(EMatchMode::Regular));
    subscriptions_ += View().buttonWaveMode->onClick.Add(play(EMatchMode::Waves));
    subscriptions_ +=
        View().buttonSubmenu->onClick.Add([this] { OpenWindow<SubmenuWindow>(bus_, EWindowLayer::Local); });
}

void MainSubmenuViewController::Initialize() {
    subscriptions_ += View().buttonSettings->onClick.Add([this] { OpenWindow(bus_, "Settings", EWindowLayer::Local); });
    View().buttonRestoreSavingsFromFile->Interactable(cloud_);
    subscriptions_ += View().buttonRestoreSavingsFromFile->onClick.Add([this] {
        auto check = [this] { cloud_->CheckSavedGames([this] { cloud_->RestoreSavingsFromFile(); }); };
        cloud_->Authenticated() ? check() : cloud_->Authenticate(check);
    });
    subscriptions_ += View().buttonSupport->onClick.Add([this] {
        SupportMailUtil::Write(SupportMailUtil::GenerateMail(resources_, device_, dateTime_.UtcNow()), mailService_,
                               bus_);
    });
    subscriptions_ += View().buttonQuit->onClick.Add([this] { device_.Quit(); });
    subscriptions_ += View().buttonBack->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
}
