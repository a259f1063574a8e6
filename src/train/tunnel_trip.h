// A trip without a loading screen: the train runs through a tunnel while one location is unloaded and the next one
// loaded. A container with the `TunnelInstaller` can use these classes instead of the game's own.
#pragma once

#include "places/location_service.h"
#include "train/locomotive_systems.h"

class DollyPath;
struct IChunkLoader;
struct ILocationProviderFactory;
struct ITimeProvider;
class ITrainViewHolder;
struct ITransitionLocomotivePathService;
class Transform;

class LocationServiceWithTunnel final : public ALocationService {
public:
    void PreloadTransitionTunnel() override;

protected:
    void WriteLeave(LoadingChain& chain, const std::string& scene) override;
    void WriteLoad(LoadingChain& chain, const std::string& scene) override;
    /// Moves the train out of the tunnel.
    void MoveTrain() override;

private:
    /// Puts the whole train at the beginning of the path. The mist keeps its height relative to the train.
    void PutTrainOn(const Ref<DollyPath>& path);

    IChunkLoader& chunks_ = Need();
    ITransitionLocomotivePathService& paths_ = Need();
};

/// Moves the train, and loads the land around it.
class TunnelTransitionLocomotiveSystem final : public ALocomotiveSystem {
public:
    TunnelTransitionLocomotiveSystem(GameContext& game, EnvironmentContext& environment, ILocomotiveService& locomotive,
                                     ILocationService& location, ITrainViewHolder& trainView, ITimeProvider& time,
                                     IChunkLoader& chunks, ITransitionLocomotivePathService& paths,
                                     ILocationProviderFactory& providers)
        : ALocomotiveSystem(game, locomotive), environment_(environment), location_(location), trainView_(trainView),
          time_(time), chunks_(chunks), paths_(paths), providers_(providers) {}

protected:
    void Update(GameEntity& locomotive, GameEntity& throttle) override;

private:
    void RunInLocation(const Transform& train);
    void RunInTunnel(GameEntity& locomotive);
    void Prepare();

    EnvironmentContext& environment_;
    ILocationService& location_;
    ITrainViewHolder& trainView_;
    ITimeProvider& time_;
    IChunkLoader& chunks_;
    ITransitionLocomotivePathService& paths_;
    ILocationProviderFactory& providers_;
};

/// Between two locations, walls at the edge of the land stop the player. They are switched off while the train runs,
/// because the player would see them.
class LocomotiveThrottleTunnelUsableHandler final : public Implements<ILocomotiveThrottleUsableHandler> {
public:
    LocomotiveThrottleTunnelUsableHandler(ILocationService& location, IChunkLoader& chunks)
        : location_(location), chunks_(chunks) {}
    bool CanBeUsed(GameEntity&, GameEntity*) override { return true; }
    void PreHandleUseBegin(GameEntity&, GameEntity*) override { Block(false); }
    void HandleUseBegin(GameEntity&, GameEntity*) override {}
    void HandleUseExecute(GameEntity&, GameEntity*) override {}
    void HandleUseComplete(GameEntity&, GameEntity*) override { Block(true); }
    void Reset(GameEntity&) override {}

private:
    void Block(bool on);

    ILocationService& location_;
    IChunkLoader& chunks_;
};

/// Continues a game that was saved in the tunnel.
class TransitionLoadSystem final : public Implements<IInitializeSystem> {
public:
    void Initialize() override;

private:
    EnvironmentContext& environment_ = Need();
    ILocomotiveService& locomotive_ = Need();
    IChunkLoader& chunks_ = Need();
    ITransitionLocomotivePathService& paths_ = Need();
    ILocationProviderFactory& providers_ = Need();
};
