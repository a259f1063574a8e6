// The roads between the splash screen, the menu and a match.
#pragma once

#include "engine/engine.h"
#include "engine/loading/loading_chain.h"
#include "engine/loading/loading_progress.h"
#include "places/location_service.h"
#include "saves/state_store.h"
#include "services/purchases/purchases.h"

namespace SceneNames {
constexpr const char *SPLASH = "Splash", *MENU = "Menu", *GAME = "Game";
}
/// The objects that hold the containers of these scenes.
namespace SceneContexts {
constexpr const char *MENU_CONTEXT = "MenuContext", *GAME_CONTEXT = "GameContext";
}

/// Each road takes many frames. As long as one is under way, another one is refused, which is logged.
class ISceneLoadingManager {
public:
    virtual ~ISceneLoadingManager() = default;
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
    /// What the player reads of a match that failed there. Who was on his way goes on where he set out.
    std::string Explained(const std::string& fault, std::string reason);
    /// Finds out whether a match comes up without any save, and then whether the saved one does now. Only if it fails
    /// again, the save is to blame. `reason` is for the player, if it is something else.
    void FindFault(const std::string& fault, std::string reason);

    // --- parts of these roads ---

    /// With what was saved, from the menu. The player is in it at the end.
    void EnterMatch(LoadingChain& chain);
    /// Fails if its systems do not come up.
    void AwaitMatch(LoadingChain& chain);
    void LeaveMatch(LoadingChain& chain);
    /// Before any of its scenes goes: its last save holds the place as it is.
    void EndMatch();
    void ShowMenu(LoadingChain& chain);

    /// `failed` hears the first fault, and what the player should know of it.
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

    std::shared_ptr<LoadingProcessor> processor_; // none while nothing is loaded
    std::string location_, message_;              // of the last match; for the menu
    Subscription shown_, waiting_, ended_;
};
