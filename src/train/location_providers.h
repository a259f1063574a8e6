// What stands in the tunnel between two locations, as the tables have it.
#pragma once

#include "train/chunk_loader.h"
#include "train/tunnel_tables.h"

class ILocationProviderFactory {
public:
    virtual ~ILocationProviderFactory() = default;
    virtual std::unique_ptr<ILocationProvider> Create(ELocationType from, ELocationType to) = 0;
};

/// Plain squares for as long as the old location is there, then an entry, the groups one after another, and entries
/// again.
class TransitionLocationProvider final : public ILocationProvider {
public:
    TransitionLocationProvider(ELocationType from, ELocationType to, ITransitionTunnelsDatabase& tunnels,
                               IChunkGroupsDatabase& groups, ITransitionChunksDatabase& chunks);
    int ChunkSize() const override { return 200; }
    int InTransitionChunkPosition() const override { return lastBefore_ + 1; }
    int TransitionLength() const override { return ChunkSize() * (2 + ChunksOfGroups()); }
    int GetTransitionTimeS(float speed) const override {
        return static_cast<int>(static_cast<float>(TransitionLength()) / speed);
    }
    void UnloadLocationCompleted() override { isWaiting_ = false; }
    const Template* GetChunk(ChunkPosition position) override;
    ChunkPosition GetLastChunkPosition() const override { return {InTransitionChunkPosition() + ChunksOfGroups(), 0}; }

private:
    /// A group with all its loops, and the plain squares between them.
    int LengthOf(const TransitionGroupsVo& group) const;
    /// Each is followed by a square that leads out of it.
    int ChunksOfGroups() const;

    const TransitionTunnelVo& tunnel_;
    IChunkGroupsDatabase& groups_;
    ITransitionChunksDatabase& chunks_;
    bool isWaiting_ = true; // for the old location to go
    int lastBefore_ = 0;    // the farthest square that anybody asked for until then
};

class TransitionLocationProviderFactory final : public Implements<ILocationProviderFactory> {
public:
    std::unique_ptr<ILocationProvider> Create(ELocationType from, ELocationType to) override {
        return std::make_unique<TransitionLocationProvider>(from, to, tunnels_, groups_, chunks_);
    }

private:
    ITransitionTunnelsDatabase& tunnels_ = Need();
    IChunkGroupsDatabase& groups_ = Need();
    ITransitionChunksDatabase& chunks_ = Need();
};
