// What a square of the tunnel brings along, apart from its looks.
#pragma once

#include "engine/container/service.h"
#include "environment/fog.h"
#include "train/dolly_path.h"

class AsyncPrefabBehaviour;
class GameContext;
class IChunkLoader;
class Timers;
class Tweens;

FLAGS(ESideFlag, Up = 1, Right = 2, Down = 4, Left = 8)

/// Walls at its sides, each of which may be missing. They are down until somebody wants them.
class BlockLocationView final : public Component {
public:
    void SetBlocked(bool isBlocked, ESideFlag sides);
    DERIVED_FIELDS(BlockLocationView, Component, upBlock_, downBlock_, leftBlock_, rightBlock_)

protected:
    void OnCreated() override { SetBlocked(false, {}); }

private:
    Ref<SceneObject> upBlock_, downBlock_, leftBlock_, rightBlock_;
};

/// The paths of all squares, joined to one on which the train runs.
class ITransitionLocomotivePathService {
public:
    virtual ~ITransitionLocomotivePathService() = default;
    virtual Ref<::DollyPath> DollyPath() const = 0;
    /// At either end. Anything else is an error.
    virtual void AddPath(const ::DollyPath& path) = 0;
    virtual void RemovePath(const ::DollyPath& path) = 0;
    virtual void Clear() = 0;
};

class TransitionLocomotivePathService final : public Implements<ITransitionLocomotivePathService, IDisposable> {
public:
    TransitionLocomotivePathService(Scenes& scenes, GameContext& game, IChunkLoader& chunks);
    /// The squares speak to it as they go.
    ~TransitionLocomotivePathService() override;

    Ref<::DollyPath> DollyPath() const override { return joined_; }
    void AddPath(const ::DollyPath& path) override;
    void RemovePath(const ::DollyPath& path) override;
    void Clear() override;
    void Dispose() override;

private:
    int ChunkOf(const ::DollyPath& path) const;
    void Join();
    /// The train stays where it is while the path becomes longer or shorter behind it.
    void MoveTrainAlong(float metres);

    GameContext& game_;
    IChunkLoader& chunks_;
    Ref<::DollyPath> joined_;
    std::deque<std::pair<int, const ::DollyPath*>> paths_; // by the x of their squares, from the tail to the head
};

/// Its track is part of the whole as long as the square is there.
class ChunkLocomotivePathView final : public Component {
public:
    DERIVED_FIELDS(ChunkLocomotivePathView, Component, (dollyPath_, Near()))

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<DollyPath> dollyPath_;
    Needed<ITransitionLocomotivePathService> paths_{this};
};

/// The mist of a square.
class FogSettingView final : public Component {
public:
    ::FogSettings fogSettings;
    DERIVED_FIELDS(FogSettingView, Component, fogSettings)
};

/// Blends from the mist of one square to that of the next.
class ChunkFogManager final : public Implements<IInitializable, IDisposable> {
public:
    void Initialize() override;
    void Dispose() override;

private:
    /// False as long as no camera shows mist.
    bool TryUpdate(const AsyncPrefabBehaviour* chunk);

    IChunkLoader& chunks_ = Need();
    Scenes& scenes_ = Need();
    Timers& timers_ = Need();
    Tweens& tweens_ = Need();
    Subscription center_, retry_;
};
