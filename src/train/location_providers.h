// Chooses the chunks between two locations from the tables.
#pragma once

#include "engine/interface.h"
#include "train/chunk_loader.h"
#include "train/tunnel_tables.h"

struct ILocationProviderFactory : Interface {
    virtual std::unique_ptr<ILocationProvider> Create(ELocationType from, ELocationType to) = 0;
};

/// Returns plain chunks until the old location is unloaded. Then come an entry chunk, all groups of the tunnel, and
/// entry chunks until the train arrives.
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
    /// Returns how many chunks a group fills. Each loop places all chunks of the group once, and one more chunk is
    /// between two loops.
    int LengthOf(const TransitionGroupsVo& group) const;
    /// Returns the number of chunks in all groups, with the chunk that follows each group.
    int ChunksOfGroups() const;

    const TransitionTunnelVo& tunnel_;
    IChunkGroupsDatabase& groups_;
    ITransitionChunksDatabase& chunks_;
    bool isWaiting_ = true; // for the old location to be unloaded
    int lastBefore_ = 0;    // the highest x that was requested while waiting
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
