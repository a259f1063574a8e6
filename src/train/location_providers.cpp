/*
 * Maps an x in the grid to a chunk template by walking through the groups of the tunnel. While the
 * old location is still there, requests only push the start of the groups further ahead.
 */
#include "train/location_providers.h"

TransitionLocationProvider::TransitionLocationProvider(ELocationType from, ELocationType to,
                                                       ITransitionTunnelsDatabase& tunnels,
                                                       IChunkGroupsDatabase& groups, ITransitionChunksDatabase& chunks)
    : tunnel_(tunnels.Get(from, to)), groups_(groups), chunks_(chunks) {}

int TransitionLocationProvider::LengthOf(const TransitionGroupsVo& group) const {
    // With 3 loops of 2 chunks this is 2 + 6 = 8. A group with no loops has length 0.
    return std::max(group.loopCount - 1, 0) +
           group.loopCount * static_cast<int>(groups_.Get(group.groupType).resourcePath.size());
}

int TransitionLocationProvider::ChunksOfGroups() const {
    int count = 0;
    for (auto& group : tunnel_.transitionGroups) count += LengthOf(group) + 1;
    return count;
}

const Template* TransitionLocationProvider::GetChunk(ChunkPosition position) {
    if (position.y != 0) return nullptr;
    if (position.x <= lastBefore_ || isWaiting_) {
        // Positions already handed out as plain chunks stay plain after the unloading, as the
        // entry chunk comes behind the highest of them.
        lastBefore_ = std::max(lastBefore_, position.x);
        return &chunks_.Get(tunnel_.transitionChunkType);
    }
    int chunk = position.x - InTransitionChunkPosition(); // 0 is the entry chunk, and groups begin at 1
    if (chunk == 0) return &chunks_.Get(tunnel_.inTransitionChunkType);
    for (auto& row : tunnel_.transitionGroups) {
        const ChunkGroupVo& group = groups_.Get(row.groupType);
        int length = LengthOf(row);
        if (chunk <= length) {
            // With 2 chunks in the group, 1 and 2 give its chunks, 3 the one between loops, and 4
            // the first chunk again.
            int place = chunk % (static_cast<int>(group.resourcePath.size()) + 1);
            return place > 0 ? &group.resourcePath[static_cast<size_t>(place - 1)]
                             : &chunks_.Get(group.transitionChunkType);
        }
        if (chunk == length + 1) return &chunks_.Get(group.outTransitionChunkType);
        chunk -= length + 1;
    }
    return &chunks_.Get(tunnel_.inTransitionChunkType);
}
