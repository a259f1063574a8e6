// What is done for each point of the screen, and the plain records that it works on.
#pragma once

#include "engine/display/world_light.h"

/// a * x + b * y + c, at a point of the screen.
struct Plane {
    float a, b, c;
};

/// A face as it lies on the screen. Its own colour and glow, and where it looks and how it blinks, take a byte each.
struct Face {
    Plane edges[3]; // positive inside
    Plane nearness;
    uint32_t own, facing;
    int16_t left, right, bottom, top; // the points that it may cover
};

/// A part of the screen that one core works on at a time: it fits into its cache.
struct Tile {
    static constexpr int Width = 64, Height = 32;
    static constexpr size_t Points = Width * Height;

    alignas(64) std::array<float, Points> nearness; // 1 / metres ahead of the eye
    std::array<uint32_t, Points> own, facing;
};

/// Some of a list of faces.
struct FaceList {
    const Face* faces;
    const uint32_t* numbers;
    size_t count;
};

/// How near to the sun something stands there, in steps, above 0.
struct ShadowMap {
    int side; // points
    uint16_t* nearness;
    Matrix44 view;
};

/// Light that is left near corners, for few points of the screen.
struct Nooks {
    static constexpr int Margin = 8; // beside each row, so that nobody looks beyond
    int width, height, stride;
    float *away, *light, *smooth; // metres ahead; before neighbours have been asked and after
};

struct Screen {
    int width, height, across; // tiles in a row
    Tile* tiles;
    uint32_t* colors; // as wide as its tiles
    int Stride() const { return across * Tile::Width; }
};

/// From the eye to the middle of the screen, and from there to its edges.
struct Rays {
    Vector3 forward, side, top;
};

struct Scene {
    const WorldLight& light;
    Rays rays;
    Vector2 reach; // half the picture's width and height, 1 m away
    float nearest;
    Screen screen;
    ShadowMap shadows;
    Nooks nooks;
    bool hasShadows;
};

/// The same for each kind of processor.
struct Points {
    void (*drawFaces)(Tile& tile, int left, int bottom, float farthest, const FaceList* lists, size_t count);
    void (*drawShadows)(const ShadowMap& map, int left, int bottom, const FaceList* lists, size_t count);
    void (*findDistances)(const Scene& scene, int row);
    void (*findNooks)(const Scene& scene, int row);
    void (*smoothNooks)(const Scene& scene, int row);
    void (*light)(const Scene& scene, int column, int row);
};
extern const Points PlainPoints, WidePoints;

/// What stands at hand is before all else: so much nearer than it is.
constexpr float AtHand = 128;
