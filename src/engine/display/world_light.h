// Everything that lights or hides the world, worked out once for a picture. The shaders use the same names.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/picture.h"

using Matrix44 = std::array<float, 16>; // column by column

constexpr float ShadowReach = 22; // metres to each side

/// Colours are squared, so that light adds up.
struct WorldLight {
    /// A flame, as seen from the eye. If `strength` is 0, there is none.
    struct Lantern {
        Vector3 place;
        float strength = 0;
    };

    // The air.
    Vector3 eye;
    float far = 1;
    Vector3 fogColor, fogDeep;
    float fogTop = 0, fogEdge = 1, fogDepth = 1; // height in the world; 1 / metres; 1 / metres
    float fogStrength = 0;                       // how it thickens with each metre
    Vector3 waterColor;
    float murk = 0;                         // how much one metre of water hides; 0: there is no water
    float waterLevel = 0, waterSeconds = 0; // `waterSeconds` moves the ripples
    Vector2 shoreLeast, shoreMost;

    // The sky.
    Vector3 zenith, horizon, below, sunColor, toSun;
    float sunGlow = 0; // glow in the sky around the sun

    // The light that reaches a face.
    Vector3 toLight, sun, skyLight, equatorLight, groundLight;
    float shadowStrength = 0;
    Vector3 lampLight, lampPlace, roomAcross, roomAlong; // seen from the eye; 1 is the distance from the lamp to a wall
    float roomFloor = 0;
    std::array<Lantern, 4> lanterns; // those without strength come last
    Lantern torch;
    Vector3 torchWay;

    WorldLight() = default;
    WorldLight(const Picture& picture, const Water& water);

    bool HasShadows() const { return shadowStrength > 0 && sun != Vector3{}; }
};
