// Which chunks the train passes between two locations.
#pragma once

#include "engine/scene/scene_object.h"
#include "model/tables/rows.h"

ENUM(EChunkGroupType, Group1)
ENUM(ETransitionChunkType, Default)

/// Chunks that follow each other, as often as `loopCount` says.
struct TransitionGroupsVo {
    EChunkGroupType groupType{};
    int loopCount = 1;
    FIELDS(TransitionGroupsVo, groupType, loopCount)
};

struct TransitionTunnelVo {
    ELocationType from{}, to{};
    ETransitionChunkType transitionChunkType{}; // until the old location is gone
    ETransitionChunkType
        inTransitionChunkType{}; // then one of these, the groups, and these again until the new one is there
    std::vector<TransitionGroupsVo> transitionGroups;
    FIELDS(TransitionTunnelVo, (from, Key()), (to, Key()), transitionChunkType, inTransitionChunkType, transitionGroups)
};

struct ChunkGroupVo {
    EChunkGroupType type{};
    std::vector<Template> resourcePath;
    ETransitionChunkType transitionChunkType{};    // between two loops
    ETransitionChunkType outTransitionChunkType{}; // after the last
    FIELDS(ChunkGroupVo, (type, Key()), resourcePath, transitionChunkType, outTransitionChunkType)
};

// An error for what has no row, in all three.

class ITransitionTunnelsDatabase {
public:
    virtual ~ITransitionTunnelsDatabase() = default;
    virtual const TransitionTunnelVo& Get(ELocationType from, ELocationType to) const = 0;
};

class IChunkGroupsDatabase {
public:
    virtual ~IChunkGroupsDatabase() = default;
    virtual const ChunkGroupVo& Get(EChunkGroupType type) const = 0;
};

class ITransitionChunksDatabase {
public:
    virtual ~ITransitionChunksDatabase() = default;
    virtual const Template& Get(ETransitionChunkType type) const = 0;
};
