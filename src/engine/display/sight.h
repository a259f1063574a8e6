// What one camera sees of a world, sorted and placed for `CardWorld` or `Painter`.
#pragma once

#include "engine/display/world_batch.h"

struct Sight {
    explicit Sight(const Meshes& meshes) : batch(meshes) {}
    /// `shadowPoints`: the width and height of the map of the sun's shadows.
    void Take(const Picture& picture, const Clearing& clearing, float aspect, int shadowPoints, Atlas& atlas);

    /// Four corners make a particle: lower left, upper left, upper right, lower right.
    struct ParticleCorner {
        Vector3 place;
        Vector2 image; // in the atlas
        std::array<uint8_t, 4> color;
        float lit;      // 1: like the ground
        Vector3 middle; // of the particle's lower or upper edge; the corner gets the light of this point
    };

    Picture::View view;
    WorldLight light;
    Matrix44 camera{}, lightView{};
    Vector3 forward, side, top; // from the eye to the middle of the screen, 1 m ahead, and from there to its edges
    float wide = 1, high = 1;   // the lengths of `side` and `top`
    WorldBatch batch;
    std::vector<ParticleCorner> particles; // far ones first
    size_t plants = 0;                     // number of these corners that belong to plants; they come first

private:
    void TakeParticles(const Picture& picture, Atlas& atlas);
};
