// A mesh whose faces share their corners, so that each corner is placed on the screen only once.
#pragma once

#include "engine/display/mesh.h"

struct Shape {
    struct Face {
        std::array<uint32_t, 3> corners;
        Vector3 normal;
        Color color; // a: glow
        const std::array<Vector2, 3>* image;
    };
    std::shared_ptr<const Mesh> mesh; // kept alive, so that no new mesh gets the same address
    std::vector<Vector3> corners;
    std::vector<Face> faces;

    explicit Shape(std::shared_ptr<const Mesh> source);
};
