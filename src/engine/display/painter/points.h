// Plain records for the functions that run for each point of a picture. These functions are compiled once for each kind
// of processor, see `Points`.
#pragma once

#include "engine/display/world_light.h"

#include <cstdint>

/// a * x + b * y + c, at a point of the screen.
struct Plane {
    float a, b, c;
};

/// The points of the screen that something may cover, including the last ones.
struct Cover {
    int16_t left, right, bottom, top;
};

/// A face as it appears on the screen. Its colour, glow, direction and blinking are stored in bytes.
struct Face {
    Plane edges[3]; // positive inside
    Plane nearness; // 1 / metres ahead of the eye; for shadows, steps towards the sun
    uint32_t own, facing;
    Cover cover;
};

/// A face that carries an image or is see-through.
struct SheerFace {
    Face face;
    bool hasImage;
    Plane imageX, imageY; // in the atlas, multiplied by the nearness
    float alpha, solid;   // `solid` is lower while the thing fades
};

/// A particle: a rectangle in the world. The planes `across` and `up` are 0 at its middle, and as large as `nearness`
/// at its edges.
struct Quad {
    Plane across, up, nearness;
    Rect image; // in the atlas: the middle, and half the size
    /// Below and above: places as seen from the eye, and colours.
    std::array<Vector3, 2> ends;
    std::array<uint32_t, 2> colors;
    float lit; // 1: like the ground
    Cover cover;
};

/// The entries of a list that are in one tile.
template <class T>
struct Some {
    const T* all;
    const uint32_t* numbers;
    size_t count;
};

/// A part of the screen that one core works on at a time. It fits into the core's cache.
struct Tile {
    static constexpr int Width = 64, Height = 32;
    static constexpr int Points = Width * Height;

    alignas(64) float nearness[Points];
    uint32_t own[Points], facing[Points];
};

/// The map of the sun's shadows: how near to the sun the first thing is, in steps; 0: there is none.
struct ShadowMap {
    static constexpr int Side = 1536, Across = Side / Tile::Width, Along = Side / Tile::Height;
    static constexpr float Steps = 65535;
    uint16_t* nearness;
    Matrix44 view;
};

/// The light that is left near corners, for a few points of the screen.
struct Nooks {
    static constexpr int Margin = 8; // beside each row, so that nothing reads beyond it
    int width, height, stride;
    float *away, *rough, *light; // metres ahead; the light found; its average

    int At(int row) const { return row * stride + Margin; }
};

/// The data of one picture, for the drawing functions in `Points`.
struct Painting {
    WorldLight light;
    Vector3 forward, side, top; // from the eye to the middle of the screen, 1 m ahead, and from there to its edges
    float wide, high;           // the lengths of `side` and `top`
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

/// Objects in the player's hands are in front of everything else: they are drawn as if they were this many times
/// nearer.
constexpr float AtHand = 128;

/// Which parts of a thing are drawn: those more solid than the first value, up to the second.
struct Solidity {
    float from, to;
};
constexpr Solidity Fading{Clearing::Gone, Clearing::Whole}, Solid{Clearing::Whole, 2}, Glass{Clearing::Gone, 2};

/// The drawing functions, compiled for one type of processor. Each works on one tile, on one row of the few points in
/// `Nooks`, or on a list of particles.
struct Points {
    void (*drawShadows)(const ShadowMap&, int tile, const Some<Face>&);
    void (*clearTile)(const Painting&, int tile);
    void (*drawFaces)(const Painting&, int tile, const Some<Face>&);
    void (*drawSolidSheers)(const Painting&, int tile, const Some<SheerFace>&);
    void (*findNooks)(const Painting&, int row);
    void (*smoothNooks)(const Painting&, int row);
    void (*lightTile)(const Painting&, int tile);
    void (*drawQuads)(const Painting&, int tile, const Some<Quad>&, bool hide);
    void (*hideBehind)(const Painting&, int tile, const Some<SheerFace>&, Solidity);
    void (*drawSheers)(const Painting&, int tile, const Some<SheerFace>&, Solidity);
    /// Gives particles the light of the ground, and the colour of the air and water between them and the eye. Needs the
    /// finished shadows.
    void (*tintQuads)(const Painting&, Quad* quads, size_t count);
};
extern const Points PlainPoints, WidePoints;
