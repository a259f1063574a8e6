// A mesh in the form that a graphics card needs.
#pragma once

#include "engine/display/drawing.h"
#include "engine/display/mesh.h"

/// A face takes its normal and colour only from its last corner, so faces can share the other corners.
struct CardMesh {
    struct Corner {
        Vector3 place;
        std::array<int8_t, 4> normal;
        std::array<uint8_t, 4> color;
        std::array<uint16_t, 2> image;
        bool operator==(const Corner&) const = default;
    };
    std::shared_ptr<const Mesh> mesh; // kept alive, so that no new mesh gets the same address
    Buffers buffers;
    GLsizei count = 0;

    explicit CardMesh(std::shared_ptr<const Mesh> source);
};
