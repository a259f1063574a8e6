// What a match begins with: the player, the train, the HUD. What came from a save is there already.
#include "engine/ecs/system.h"
#include "engine/time/timers.h"
#include "model/action.h"
#include "model/attribute_point.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/game_mode.h"
#include "model/signal.h"
#include "services/ads/ad_wrapper.h"
#include "train/dolly_entity_extensions.h"
#include "train/dolly_path.h"
#include "ui/hud/game_log.h"
#include "ui/hud/open_hud_service.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"

namespace {

class GameInitializeSystem final : public IInitializeSystem {
public:
    GameInitializeSystem(GameContext& game, Timers& timers, IRewardVideoWrapper& rewardVideo, IInterstitialWrapper& interstitial)
        : game_(game), timers_(timers), rewardVideo_(rewardVideo), interstitial_(interstitial) {}
    void Initialize() override {
        game_.ReplaceGameMode(GameMode::Game);
        // Ads can wait until the game runs smoothly.
        timer_ = timers_.After(1, [this] {
            rewardVideo_.Configure();
            interstitial_.Configure();
        });
    }

private:
    GameContext& game_;
    Timers& timers_;
    IRewardVideoWrapper& rewardVideo_;
    IInterstitialWrapper& interstitial_;
    Subscription timer_;
};

class WindowInitializeSystem final : public IInitializeSystem {
public:
    explicit WindowInitializeSystem(IOpenHudService& hud) : hud_(hud) {}
    void Initialize() override { hud_.OpenGameHud(); }

private:
    IOpenHudService& hud_;
};

/// The player has one identity in all contexts.
class CreatePlayerInitializeSystem final : public IInitializeSystem {
public:
    CreatePlayerInitializeSystem(GameContext& game, AttributePointContext& attributePoints, ActionContext& action, SignalContext& signal,
                                 IPlayerGameParameters& parameters)
        : game_(game), attributePoints_(attributePoints), action_(action), signal_(signal), parameters_(parameters) {}
    void Initialize() override {
        GameExtensions::CreatePlayer(game_, attributePoints_.playerEntity()->uid().Value, parameters_);
        GameExtensions::CreateCamera(game_);
        GameExtensions::CreateVirtualCamera(game_);
        GameExtensions::CreateCrosshair(game_);
        action_.CreateEntity().isResetCameraParameters(true);
        signal_.CreateEntity().AddSignalGameStart(true);
    }

private:
    GameContext& game_;
    AttributePointContext& attributePoints_;
    ActionContext& action_;
    SignalContext& signal_;
    IPlayerGameParameters& parameters_;
};

// --- the train, and what stands outside of the world ---

class LocomotiveInitializeSystem final : public IInitializeSystem {
public:
    LocomotiveInitializeSystem(GameContext& game, ITrainViewHolder& trainView) : game_(game), trainView_(trainView) {}
    void Initialize() override {
        GameEntity* locomotive = game_.locomotiveEntity();
        if (!locomotive) locomotive = &GameExtensions::CreateLocomotive(game_);
        if (auto train = trainView_.Value()) {
            DollyEntityExtensions::ReplaceDollyPathImmediate(*locomotive, train->LocomotivePath());
            auto point = train->LocomotivePoint();
            if (point) DollyEntityExtensions::ReplaceDollyPositionImmediate(*locomotive, point->Position(), point->PositionUnit());
        }
        GameExtensions::CreateCarriage(game_, locomotive->uid().Value);
    }

private:
    GameContext& game_;
    ITrainViewHolder& trainView_;
};

class WeaponsWorkbenchStageCreateSystem final : public IInitializeSystem {
public:
    explicit WeaponsWorkbenchStageCreateSystem(GameContext& game) : game_(game) {}
    void Initialize() override {
        GameEntity& stage = game_.CreateEntity();
        stage.AddPrefab("WeaponsWorkbenchStage");
        stage.isInstantiate(true);
    }

private:
    GameContext& game_;
};

/// What the start itself does is not worth a line on the screen.
class GameLogInitializeSystem final : public IInitializeSystem {
public:
    GameLogInitializeSystem(Timers& timers, IGameLog& log) : timers_(timers), log_(log) {}
    void Initialize() override {
        timer_ = timers_.After(30, [this] { log_.Configure(); }, TimeIn::Frames);
    }

private:
    Timers& timers_;
    IGameLog& log_;
    Subscription timer_;
};

} // namespace

REGISTER_GAME_SYSTEM(GameInitializeSystem)
REGISTER_GAME_SYSTEM(WindowInitializeSystem)
REGISTER_GAME_SYSTEM(CreatePlayerInitializeSystem)
REGISTER_GAME_SYSTEM(LocomotiveInitializeSystem)
REGISTER_GAME_SYSTEM(WeaponsWorkbenchStageCreateSystem)
REGISTER_GAME_SYSTEM(GameLogInitializeSystem)
