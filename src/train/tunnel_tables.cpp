/*
 * Looks up tunnels, chunk groups and chunk templates in three tables filled from data. A lookup
 * returns a reference into the table's own rows, so it holds as long as these are not changed. A
 * missing row throws an error that names the table and the key.
 */
#include "train/tunnel_tables.h"
#include "model/tables/tables.h"

namespace {

struct TransitionTunnelsDatabase final : ITransitionTunnelsDatabase {
    std::vector<TransitionTunnelVo> tunnels;

    const TransitionTunnelVo& Get(ELocationType from, ELocationType to) const override {
        // Direction counts: a row from one location to another does not serve the way back, which
        // needs its own row. Among duplicates the first wins.
        auto found =
            std::ranges::find_if(tunnels, [&](auto& tunnel) { return tunnel.from == from && tunnel.to == to; });
        // OrThrow takes a pointer, so the end iterator has to become null first.
        return OrThrow(found != tunnels.end() ? &*found : nullptr, "[{0}] No tunnel for transition from '{1}' to '{2}'",
                       "TransitionTunnelsDatabase", from, to);
    }

    FIELDS(TransitionTunnelsDatabase, tunnels)
};

struct ChunkGroupsDatabase final : IChunkGroupsDatabase {
    std::vector<ChunkGroupVo> groups;

    const ChunkGroupVo& Get(EChunkGroupType type) const override {
        return OrThrow(FindRow(groups, &ChunkGroupVo::type, type), "[{0}] No group for type: {1}",
                       "ChunkGroupsDatabase", type);
    }

    FIELDS(ChunkGroupsDatabase, groups)
};

struct TransitionChunkVo {
    ETransitionChunkType type{};
    Template resourcePath;
    FIELDS(TransitionChunkVo, (type, Key()), resourcePath)
};

struct TransitionChunksDatabase final : ITransitionChunksDatabase {
    std::vector<TransitionChunkVo> transitionChunks;

    // Hands out the template alone; the row type stays private to this file.
    const Template& Get(ETransitionChunkType type) const override {
        return OrThrow(FindRow(transitionChunks, &TransitionChunkVo::type, type),
                       "[{0}] No transition chunk for type: {1}", "TransitionChunksDatabase", type)
            .resourcePath;
    }

    FIELDS(TransitionChunksDatabase, transitionChunks)
};

REGISTER_TABLE(ITransitionTunnelsDatabase, TransitionTunnelsDatabase, BoundBy::Installer)
REGISTER_TABLE(IChunkGroupsDatabase, ChunkGroupsDatabase, BoundBy::Installer)
REGISTER_TABLE(ITransitionChunksDatabase, TransitionChunksDatabase, BoundBy::Installer)

} // namespace
