// Switches between the splash screen, the menu and a match.
#pragma once

#include "engine/engine.h"
#include "engine/interface.h"
#include "engine/loading/loading_chain.h"
#include "engine/loading/loading_progress.h"
#include "places/location_service.h"
#include "saves/state_store.h"
#include "services/purchases/purchases.h"

namespace SceneNames {
constexpr const char *SPLASH = "Splash", *MENU = "Menu", *GAME = "Game";
}
/// The scene objects that hold the containers of these scenes.
namespace SceneContexts {
constexpr const char *MENU_CONTEXT = "MenuContext", *GAME_CONTEXT = "GameContext";
}

/// Returns the message for the player. Shipped data may be incomplete after an interrupted update, so the message names
/// the first fault in the tables, if there is one.
std::string DoesNotStart(std::string fault, Resources& resources);

/// Each switch takes many frames. While one is running, further calls are logged and do nothing.
struct ISceneLoadingManager : Interface {
    virtual void LoadMenuFromSplash() = 0;
    virtual void LoadGameFromMenu() = 0;
    virtual void LoadMenuFromGame() = 0;
};

class SceneLoadingManager final : public Implements<ISceneLoadingManager, IWayToMenu> {
public:
    void LoadMenuFromSplash() override;
    void LoadGameFromMenu() override;
    void LoadMenuFromGame() override;
    void LeaveForMenu(std::string reason) override;

private:
    Container& Match() const;
    /// Returns the message after a match failed to load. If the player was on a trip, sends them back to its start.
    std::string Explained(const std::string& fault, std::string reason);
    /// Starts the match without a save, as a test, and then with the save. The save is only to blame if just the second
    /// start fails. `reason` is the message for any other cause.
    void FindFault(const std::string& fault, std::string reason);

    // --- parts of a switch ---

    /// Loads the saved match from the menu. At the end, the player is in it.
    void EnterMatch(LoadingChain& chain);
    /// Throws if the systems do not start.
    void AwaitMatch(LoadingChain& chain);
    void LeaveMatch(LoadingChain& chain);
    /// Call it before the match's scenes are unloaded: the last save needs them.
    void EndMatch();
    void ShowMenu(LoadingChain& chain);

    /// `failed` gets the first error, and the message for the player. Without `failed`, logs the error as an exception.
    void Run(std::string_view road, const std::function<void(LoadingChain&)>& write,
             std::function<void(const std::string& fault, std::string reason)> failed = nullptr);
    void End();

    Engine& engine_ = Need();
    SignalBus& bus_ = Need();
    IPurchase& purchase_ = Need();
    ILocationSceneNameProvider& locationSceneNameProvider_ = Need();
    ILoadingProgressHolder& progress_ = Need();
    StateStore& saves_ = Need();
    IGeneralStateHolder& savedState_ = Need();

    std::shared_ptr<LoadingProcessor> processor_; // null while nothing is loading
    std::string location_, message_;              // the last match's location; a message for the menu
    Subscription shown_, waiting_, ended_;
};
