// Which chunks the train passes between two locations.
#pragma once

#include "engine/interface.h"
#include "engine/scene/scene_object.h"
#include "model/tables/rows.h"

ENUM(EChunkGroupType, Group1)
ENUM(ETransitionChunkType, Default)

/// A group of chunks, repeated `loopCount` times.
struct TransitionGroupsVo {
    EChunkGroupType groupType{};
    int loopCount = 1;
    FIELDS(TransitionGroupsVo, groupType, loopCount)
};

struct TransitionTunnelVo {
    ELocationType from{}, to{};
    ETransitionChunkType transitionChunkType{}; // until the old location is unloaded
    ETransitionChunkType
        inTransitionChunkType{}; // one before the groups, and again after them until the new location is ready
    std::vector<TransitionGroupsVo> transitionGroups;
    FIELDS(TransitionTunnelVo, (from, Key()), (to, Key()), transitionChunkType, inTransitionChunkType, transitionGroups)
};

struct ChunkGroupVo {
    EChunkGroupType type{};
    std::vector<Template> resourcePath;
    ETransitionChunkType transitionChunkType{};    // between two loops
    ETransitionChunkType outTransitionChunkType{}; // after the last loop
    FIELDS(ChunkGroupVo, (type, Key()), resourcePath, transitionChunkType, outTransitionChunkType)
};

// All three functions throw if there is no such row.

struct ITransitionTunnelsDatabase : Interface {
    virtual const TransitionTunnelVo& Get(ELocationType from, ELocationType to) const = 0;
};

struct IChunkGroupsDatabase : Interface {
    virtual const ChunkGroupVo& Get(EChunkGroupType type) const = 0;
};

struct ITransitionChunksDatabase : Interface {
    virtual const Template& Get(ETransitionChunkType type) const = 0;
};
