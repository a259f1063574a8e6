// Components of a chunk: the walls at its edges, its piece of the track, and its fog.
#pragma once

#include "engine/container/service.h"
#include "environment/fog.h"
#include "world/dolly_path.h"

class AsyncPrefabBehaviour;
class GameContext;
struct IChunkLoader;
class Timers;
class Tweens;

FLAGS(ESideFlag, Up = 1, Right = 2, Down = 4, Left = 8)

/// Walls at the sides of a chunk. Each is optional, and switched off until `SetBlocked` is called.
class BlockLocationView final : public Component {
public:
    void SetBlocked(bool isBlocked, ESideFlag sides);
    DERIVED_FIELDS(BlockLocationView, Component, upBlock_, downBlock_, leftBlock_, rightBlock_)

protected:
    void OnCreated() override { SetBlocked(false, {}); }

private:
    Ref<SceneObject> upBlock_, downBlock_, leftBlock_, rightBlock_;
};

/// Joins the paths of all chunks into one, on which the train runs.
struct ITransitionLocomotivePathService : Interface {
    virtual Ref<::DollyPath> DollyPath() const = 0;
    /// Throws if the path is not at either end of the joined path. The same holds for `RemovePath`.
    virtual void AddPath(const ::DollyPath& path) = 0;
    virtual void RemovePath(const ::DollyPath& path) = 0;
    virtual void Clear() = 0;
};

class TransitionLocomotivePathService final : public Implements<ITransitionLocomotivePathService, IDisposable> {
public:
    TransitionLocomotivePathService(Scenes& scenes, GameContext& game, IChunkLoader& chunks);
    /// Removes the chunks first, as they call this service when they are destroyed.
    ~TransitionLocomotivePathService() override;

    Ref<::DollyPath> DollyPath() const override { return joined_; }
    void AddPath(const ::DollyPath& path) override;
    void RemovePath(const ::DollyPath& path) override;
    void Clear() override;
    void Dispose() override;

private:
    int ChunkOf(const ::DollyPath& path) const;
    void Join();
    /// Keeps the train in its place when the path behind it grows or shrinks.
    void MoveTrainAlong(float metres);

    GameContext& game_;
    IChunkLoader& chunks_;
    Ref<::DollyPath> joined_;
    std::deque<std::pair<int, const ::DollyPath*>> paths_; // by the x of their chunks, from the tail to the head
};

/// Adds the chunk's track to the joined path for as long as the chunk is there.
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

class FogSettingView final : public Component {
public:
    ::FogSettings fogSettings;
    DERIVED_FIELDS(FogSettingView, Component, fogSettings)
};

/// Blends the mist of one chunk into that of the next.
class ChunkFogManager final : public Implements<IInitializable, IDisposable> {
public:
    void Initialize() override;
    void Dispose() override;

private:
    /// Returns false as long as no camera shows fog.
    bool TryUpdate(const AsyncPrefabBehaviour* chunk);

    IChunkLoader& chunks_ = Need();
    Scenes& scenes_ = Need();
    Timers& timers_ = Need();
    Tweens& tweens_ = Need();
    Subscription center_, retry_;
};
