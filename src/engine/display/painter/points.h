// What is done for each point of a picture, and the plain records that it works on. All of it is compiled once for each
// kind of processor, see `Points`.
#pragma once

#include "engine/display/world_light.h"

/// a * x + b * y + c, at a point of the screen.
struct Plane {
    float a, b, c;
};

/// The points of the screen that something may cover, the last ones too.
struct Cover {
    int16_t left, right, bottom, top;
};

/// A face as it lies on the screen. Its own colour and glow take a byte each, so do where it looks and how it blinks.
struct Face {
    Plane edges[3]; // positive inside
    Plane nearness; // 1 / metres ahead of the eye; for shadows, steps towards the sun
    uint32_t own, facing;
    Cover cover;
};

/// A face that bears an image, or that is seen through.
struct SheerFace {
    Face face;
    bool hasImage;
    Plane imageX, imageY; // in the atlas, times its nearness
    float alpha, solid;   // what of it fades is less solid
};

/// A particle: a rectangle in the world. Across and up from its middle to its edges the planes go from 0 to the
/// nearness.
struct Quad {
    Plane across, up, nearness;
    Rect image; // in the atlas, from its middle to its edges
    /// Below and above: places as seen from the eye, and colours.
    std::array<Vector3, 2> ends;
    std::array<uint32_t, 2> colors;
    float lit; // 1: as the ground is
    Cover cover;
};

/// Those of a list that lie in one tile.
template <class T>
struct Some {
    const T* all;
    const uint32_t* numbers;
    size_t count;
};

/// A part of the screen that one core works on at a time: it fits into its cache.
struct Tile {
    static constexpr int Width = 64, Height = 32;
    static constexpr int Points = Width * Height;

    alignas(64) float nearness[Points];
    uint32_t own[Points], facing[Points];
};

/// How near to the sun the first thing stands, in steps; 0: there is none.
struct ShadowMap {
    static constexpr int Side = 1536, Across = Side / Tile::Width, Along = Side / Tile::Height;
    static constexpr float Steps = 65535;
    uint16_t* nearness;
    Matrix44 view;
};

/// The light that is left near corners, for few points of the screen.
struct Nooks {
    static constexpr int Margin = 8; // beside each row, so that nobody looks beyond
    int width, height, stride;
    float *away, *rough, *light; // metres ahead; what each point found, and what it and its neighbours did

    int At(int row) const { return row * stride + Margin; }
};

/// All that the loops know of a picture.
struct Scene {
    WorldLight light;
    Vector3 forward, side, top; // to the middle of the screen, 1 m ahead, and from there to its edges
    float wide, high;           // the lengths of the latter
    float nearest;              // metres
    bool hasSky, hasNooks;

    int width, height, across, along; // points; tiles
    Tile* tiles;
    uint32_t* colors; // rows of `Stride` from the bottom up
    const uint32_t* images;
    int imagesSide;
    ShadowMap shadows;
    Nooks nooks;

    int Stride() const { return across * Tile::Width; }
    int Left(int tile) const { return tile % across * Tile::Width; }
    int Bottom(int tile) const { return tile / across * Tile::Height; }
};

/// What stands at hand is before all else: so many times nearer than it is.
constexpr float AtHand = 128;

/// Which parts of a thing are drawn: what is more solid than the first and no more than the second.
struct Solidity {
    float from, to;
};
constexpr Solidity Fading{Clearing::Gone, Clearing::Whole}, Solid{Clearing::Whole, 2}, Glass{Clearing::Gone, 2};

/// The loops, for one kind of processor. Each works on one tile, or on one row of few points. In the order in which
/// they are called:
struct Points {
    void (*drawShadows)(const ShadowMap&, int tile, const Some<Face>&);
    void (*clearTile)(const Scene&, int tile);
    void (*drawFaces)(const Scene&, int tile, const Some<Face>&);
    void (*drawSolidSheers)(const Scene&, int tile, const Some<SheerFace>&);
    void (*findNooks)(const Scene&, int row);
    void (*smoothNooks)(const Scene&, int row);
    void (*lightTile)(const Scene&, int tile);
    void (*drawQuads)(const Scene&, int tile, const Some<Quad>&, bool hide);
    void (*hideBehind)(const Scene&, int tile, const Some<SheerFace>&, Solidity);
    void (*drawSheers)(const Scene&, int tile, const Some<SheerFace>&, Solidity);
    /// Gives particles the light of the ground, and the colour of what lies between them and the eye.
    void (*tintQuads)(const WorldLight&, Quad* quads, size_t count);
};
extern const Points PlainPoints, WidePoints;
