// The land between two locations, 7000 m above them. It consists of chunks, which are squares of equal size.
#pragma once

#include "engine/container/service.h"
#include "engine/data/shared_assets.h"
#include "engine/streams/stream.h"
#include "train/async_prefab.h"

class Engine;

/// The place of a chunk in the grid; y runs along z of the world.
struct ChunkPosition {
    int x = 0, y = 0;
    bool operator==(const ChunkPosition&) const = default;
};

/// Chooses the chunk for each position. Chunks follow each other along x.
struct ILocationProvider : Interface {
    /// Metres along one side of a chunk.
    virtual int ChunkSize() const = 0;
    /// The x of the first chunk that is loaded after the old location has been unloaded.
    virtual int InTransitionChunkPosition() const = 0;
    /// The length of the trip in metres.
    virtual int TransitionLength() const = 0;
    virtual int GetTransitionTimeS(float speed) const = 0;
    virtual void UnloadLocationCompleted() = 0;
    /// Returns null if there is no land at that position.
    virtual const Template* GetChunk(ChunkPosition position) = 0;
    virtual ChunkPosition GetLastChunkPosition() const = 0;
};

struct IChunkLoader : Interface {
    /// Reports the chunk that has become the centre.
    virtual const Stream<Ref<AsyncPrefabBehaviour>>& UpdateCenterChunk() const = 0;
    virtual bool HasLocationProvider() const = 0;
    virtual void SetLocationProvider(std::unique_ptr<ILocationProvider> provider) = 0;
    /// Where the ride begins.
    virtual Vector3 StartTransition() const = 0;

    // The functions below need a provider.
    virtual int TransitionLength() const = 0;
    virtual int GetTransitionTimeS(float speed) const = 0;
    virtual void UnloadLocationCompleted() = 0;

    /// Loads the chunk at that position, without its neighbours. `PreloadAtPosition` does so in the background.
    virtual void LoadAtPosition(const Vector3& position) = 0;
    virtual void PreloadAtPosition(const Vector3& position) = 0;
    /// Call this in every frame. Keeps the chunk at that position and its neighbours loaded, and unloads all others.
    virtual void UpdatePosition(const Vector3& position) = 0;
    /// The metres travelled since the old location was unloaded.
    virtual float GetElapsedPath(const Vector3& position) const = 0;
    virtual bool IsTransitionCompleted(const Vector3& position) const = 0;
    virtual ChunkPosition GetChunkPosition(const Vector3& position) const = 0;
    /// Null if no chunk is loaded there.
    virtual AsyncPrefabBehaviour* GetChunkInstanceAtPosition(const Vector3& position) const = 0;

    /// Raises or lowers walls where the land ends, so that the player cannot walk off it.
    virtual void SetBlockChunks(bool isBlocked) = 0;
    /// Drops all chunks and the provider.
    virtual void Clear() = 0;
};

/// A chunk, from the first request for it until the train has left it behind.
class ChunkView {
public:
    ChunkView(ResourcesManager& resources, Container& container, std::string chunk, const Vector3& corner)
        : resources_(resources), container_(container), chunk_(std::move(chunk)), corner_(corner) {}
    ~ChunkView();

    RootAsyncPrefabBehaviour* Instance() const { return instance_.Get(); }
    void LoadImmediate();
    void LoadAsync();

private:
    AssetHandle<Json>& Asset();
    void Make();

    ResourcesManager& resources_;
    Container& container_;
    std::string chunk_;
    Vector3 corner_;
    std::optional<AssetHandle<Json>> asset_;
    bool isWaiting_ = false;
    Ref<RootAsyncPrefabBehaviour> instance_;
    Subscription loading_;
};

class ChunkLoader final : public Implements<IChunkLoader> {
public:
    struct MapView {
        static constexpr int Row = 3, Count = 9, CenterIndex = 4;
        ChunkPosition center;
        std::array<std::unique_ptr<ChunkView>, Count> cells{};

        ChunkPosition PositionOf(int index) const { return {center.x - 1 + index % Row, center.y - 1 + index / Row}; }
        /// Returns none if the position is outside the nine chunks.
        std::optional<int> IndexOf(ChunkPosition position) const;
    };

    ChunkLoader(Engine& engine, Container& container);

    const Stream<Ref<AsyncPrefabBehaviour>>& UpdateCenterChunk() const override { return centerChanged_; }
    bool HasLocationProvider() const override { return provider_ != nullptr; }
    void SetLocationProvider(std::unique_ptr<ILocationProvider> provider) override { provider_ = std::move(provider); }
    Vector3 StartTransition() const override { return {0, 7000, 0}; }
    int TransitionLength() const override { return provider_->TransitionLength(); }
    int GetTransitionTimeS(float speed) const override { return provider_->GetTransitionTimeS(speed); }
    void UnloadLocationCompleted() override { provider_->UnloadLocationCompleted(); }
    void LoadAtPosition(const Vector3& position) override;
    void PreloadAtPosition(const Vector3& position) override;
    void UpdatePosition(const Vector3& position) override;
    float GetElapsedPath(const Vector3& position) const override;
    bool IsTransitionCompleted(const Vector3& position) const override;
    ChunkPosition GetChunkPosition(const Vector3& position) const override;
    AsyncPrefabBehaviour* GetChunkInstanceAtPosition(const Vector3& position) const override;
    void SetBlockChunks(bool isBlocked) override;
    void Clear() override;

private:
    /// Moves the view to that position, and returns whether the centre has changed.
    bool Look(const Vector3& position);
    ChunkView* Center() const { return view_->cells[MapView::CenterIndex].get(); }
    AsyncPrefabBehaviour* InstanceAt(int index) const {
        return view_->cells[index] ? view_->cells[index]->Instance() : nullptr;
    }
    void TellCenter();

    Container& container_;
    ResourcesManager resources_;
    std::unique_ptr<ILocationProvider> provider_;
    std::optional<MapView> view_; // none until the first position is known
    Subject<Ref<AsyncPrefabBehaviour>> centerChanged_;
};
