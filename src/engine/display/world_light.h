// All that lights the world and hides it, with the names that the shaders have for it. Worked out once for a picture.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/picture.h"

using Matrix44 = std::array<float, 16>; // column by column

constexpr float ShadowReach = 22; // metres to each side

struct WorldLight {
    // --- the air ---
    Vector3 eye;
    float far;
    Vector3 fogColor, fogDeep;
    float fogTop, fogEdge, fogDepth, fogStrength; // 1 / metres but for the first; the last: how it thickens
    Vector3 waterColor;
    float murk;             // how much a metre of water hides; 0: there is none
    float surface, seconds; // of the water
    float west, south, east, north;

    // --- the sky ---
    Vector3 zenith, horizon, below, sunColor, toSun;
    float sunSize;

    // --- what comes to a face ---
    Vector3 toLight, sun, skyLight, equatorLight, groundLight;
    float shadowStrength;
    Vector3 lampLight, lampPlace, roomAcross, roomAlong; // place as seen from the eye; 1 from the lamp to a wall
    float roomFloor;
    struct Lantern {
        Vector3 place; // as seen from the eye
        float strength;
    };
    std::array<Lantern, 4> lanterns; // those without strength last
    Vector3 torchPlace, torchWay;
    float torchStrength;

    WorldLight(const Picture& picture, const Water& water);
};
