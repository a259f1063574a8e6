// Starts a match: creates the player and the camera, opens the HUD, and sends the signals of the start. Entities from a
// save exist already.
#include "engine/ecs/system.h"
#include "engine/time/timers.h"
#include "engine/windows/ui_initializable.h"
#include "model/action.h"
#include "model/attribute_point.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/game_mode.h"
#include "model/records/match_mode.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/systems/command_system.h"
#include "model/tutorial.h"
#include "player/player_entity.h"
#include "services/ads/ad_wrapper.h"
#include "ui/hud/game_log.h"
#include "ui/hud/open_hud_service.h"
#include "world/game_extensions.h"
#include "world/tutorial_service.h"

namespace {

using M = SignalMatcher;

struct GameInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        game_.ReplaceGameMode(GameMode::Game);
        // Prepares ads a second later, when the game runs smoothly.
        timer_ = timers_.After(1, [this] {
            rewardVideo_.Configure();
            interstitial_.Configure();
        });
    }

    GameContext& game_ = Need();
    Timers& timers_ = Need();
    IRewardVideoWrapper& rewardVideo_ = Need();
    IInterstitialWrapper& interstitial_ = Need();
    Subscription timer_;
};
REGISTER_GAME_SYSTEM(GameInitializeSystem)

struct WindowInitializeSystem final : IInitializeSystem {
    void Initialize() override { hud_.OpenGameHud(); }

    IOpenHudService& hud_ = Need();
};
REGISTER_GAME_SYSTEM(WindowInitializeSystem)

/// The player has the same `Uid` in all contexts.
struct CreatePlayerInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        GameExtensions::CreatePlayer(game_, attributePoint_.playerEntity()->uid(), parameters_);
        GameExtensions::CreateCamera(game_);
        GameExtensions::CreateVirtualCamera(game_);
        GameExtensions::CreateCrosshair(game_);
        action_.CreateEntity().isResetCameraParameters(true);
        signal_.CreateEntity().AddSignalGameStart(true);
    }

    GameContext& game_ = Need();
    AttributePointContext& attributePoint_ = Need();
    ActionContext& action_ = Need();
    SignalContext& signal_ = Need();
    IPlayerGameParameters& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(CreatePlayerInitializeSystem)

// --- the log on the screen, and the signals of the start ---

/// Starts the log on the screen 30 frames later, so that it leaves out events of the start, such as new items.
struct GameLogInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        timer_ = timers_.After(
            30, [this] { log_.Configure(); }, TimeIn::Frames);
    }

    Timers& timers_ = Need();
    IGameLog& log_ = Need();
    Subscription timer_;
};
REGISTER_GAME_SYSTEM(GameLogInitializeSystem)

class AGameStartSystem : public ACommandSystem<M::SignalGameStart> {
protected:
    void Begin(EMatchMode mode) {
        for (IUiInitializable* window : windows_) window->InitializeUi();
        signal_.CreateEntity().isSignalHandleDaily(true);
        bus_.Fire(SignalStart{mode});
    }

private:
    SignalContext& signal_ = Need();
    SignalBus& bus_ = Need();
    std::vector<IUiInitializable*> windows_ = Need();
};

struct SignalGameStartRegularModeSystem final : AGameStartSystem {
    void CarryOut(SignalEntity&) override {
        TutorialEntity& tutorial = tutorial_.CreateEntity();
        if (tutorialService_.IsTutorialCompleted()) tutorial.isCompleteTutorial(true);
        else tutorial.isInitTutorial(true);
        Begin(EMatchMode::Regular);
    }

    TutorialContext& tutorial_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(SignalGameStartRegularModeSystem)

struct SignalGameStartWaveModeSystem final : AGameStartSystem {
    void CarryOut(SignalEntity&) override { Begin(EMatchMode::Waves); }
};
REGISTER_GAME_SYSTEM(SignalGameStartWaveModeSystem)

struct SignalNewGameSystem final : ACommandSystem<M::SignalNewGame> {
    void CarryOut(SignalEntity&) override { bus_.Fire(SignalNew()); }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalNewGameSystem)

} // namespace
