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

class SceneLoadingManager final : public Implements<ISceneLoadingManager> {
public:
    void LoadMenuFromSplash() override;
    void LoadGameFromMenu() override;
    void LoadMenuFromGame() override;

private:
    /// The match that was loaded must have come up.
    Container& Match() const;
    void ExpectMatch() const;
    /// Back to the menu, and to the save before.
    void LeaveBrokenMatch();
    /// In the menu.
    void Run(std::string_view road, const std::function<void(LoadingChain&)>& write,
             std::function<void()> failed = nullptr);
    void End();

    Engine& engine_ = Need();
    SignalBus& bus_ = Need();
    IPurchase& purchase_ = Need();
    ILocationSceneNameProvider& locationSceneNameProvider_ = Need();
    ILoadingProgressHolder& progress_ = Need();
    StateStore& saves_ = Need();

    std::shared_ptr<LoadingProcessor> processor_; // none while nothing is loaded
    std::string message_;                         // for the menu
    Subscription shown_, waiting_, ended_;
};
