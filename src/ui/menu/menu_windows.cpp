/*
 * Runs the main menu and its submenu. When the scene starts, a manager opens the menu window,
 * whose controller either starts a match in the chosen mode or opens the submenu. The submenu
 * leads to the settings, the restoring of a saved game, support mail and quitting. Windows are
 * opened and closed through the signal bus, so the controllers do not hold each other, and each
 * one subscribes to its buttons in Initialize.
 */
#include "ui/menu/menu_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/resources.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/time/date_time.h"
#include "engine/windows/window.h"
#include "model/systems/match_mode_service.h"
#include "saves/cloud_persistence_service.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/menu/support_mail.h"

// Declared outside the unnamed namespace on purpose: inside it, the name would mean a different
// type, local to this source.
struct SettingsWindow;

REGISTER_COMPONENT(MainMenuView)
REGISTER_COMPONENT(MainSubmenuView)

namespace {

// The controller is given as a string, which has to be changed along with the class name.
struct MenuWindow final : WindowBase {
    MenuWindow() : WindowBase("Menu", {"MainMenuViewController"}) {}
};
REGISTER_SERVICE(MenuWindow)

struct SubmenuWindow final : WindowBase {
    SubmenuWindow() : WindowBase("Submenu", {"MainSubmenuViewController"}) {}
};
REGISTER_SERVICE(SubmenuWindow)

/// Opens the menu when its scene starts.
struct MenuWindowManager final : Implements<IInitializable> {
    void Initialize() override { OpenWindow<MenuWindow>(bus_, EWindowLayer::Local); }

    SignalBus& bus_ = Need();
};
REGISTER_SERVICE(MenuWindowManager)

class MainMenuViewController final : public Extends<UiController<MainMenuView>, IInitializable> {
public:
    void Initialize() override {
        // Builds a click handler for a mode. The inner lambda copies the mode, because it runs
        // long after this call has returned. The mode is set before loading starts, so that it is
        // already in place for the match.
        auto play = [this](EMatchMode mode) {
            return [this, mode] {
                matchMode_.SetMode(mode);
                sceneLoadingManager_.LoadGameFromMenu();
            };
        };
        // This button has two handlers: one writes to the log, the other starts the match.
        subscriptions_ +=
            View().buttonRegularPlay->onClick.Add([] { Log::Info("[MainMenuViewController] OnRegularPlay"); });
        subscriptions_ += View().buttonRegularPlay->onClick.Add(play(EMatchMode::Regular));
        subscriptions_ += View().buttonWaveMode->onClick.Add(play(EMatchMode::Waves));
        subscriptions_ +=
            View().buttonSubmenu->onClick.Add([this] { OpenWindow<SubmenuWindow>(bus_, EWindowLayer::Local); });
    }

private:
    ISceneLoadingManager& sceneLoadingManager_ = Need();
    IMatchModeService& matchMode_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_SERVICE(MainMenuViewController)

class MainSubmenuViewController final : public Extends<UiController<MainSubmenuView>, IInitializable> {
public:
    void Initialize() override {
        subscriptions_ +=
            View().buttonSettings->onClick.Add([this] { OpenWindow<SettingsWindow>(bus_, EWindowLayer::Local); });
        // Without the cloud service the button cannot be used, which is why the handler below does
        // not check for null.
        View().buttonRestoreSavingsFromFile->Interactable(cloud_);
        subscriptions_ += View().buttonRestoreSavingsFromFile->onClick.Add([this] {
            // Saved games are checked first, and restoring runs from the callback of that check. A
            // player who is not signed in goes through Authenticate, which gets the same steps as
            // its callback. The lambda captures only the controller, so it can be kept after the
            // click handler ends.
            auto check = [this] { cloud_->CheckSavedGames([this] { cloud_->RestoreSavingsFromFile(); }); };
            cloud_->Authenticated() ? check() : cloud_->Authenticate(check);
        });
        subscriptions_ += View().buttonSupport->onClick.Add([this] {
            SupportMailUtil::Write(SupportMailUtil::GenerateMail(resources_, device_, dateTime_.UtcNow()), mailService_,
                                   bus_);
        });
        subscriptions_ += View().buttonQuit->onClick.Add([this] { device_.Quit(); });
        // Closes through the same layer in which the submenu was opened.
        subscriptions_ += View().buttonBack->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
    }

private:
    IMailService& mailService_ = Need();
    IDateTimeService& dateTime_ = Need();
    ICloudPersistenceService* cloud_ = Need(); // null if copies of the game are not available
    IDevice& device_ = Need();
    Resources& resources_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_SERVICE(MainSubmenuViewController)

} // namespace
