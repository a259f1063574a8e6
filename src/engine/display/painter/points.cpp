/*
 * Gathers the drawing functions of the headers in one table, and adds the lighting of finished
 * tiles. Everything but the table is in unnamed namespaces, so the same code can be compiled again
 * with another name for `POINTS`. `LightTile` reads the nearness and surfaces that the faces left
 * in a tile, and writes the first colours of the picture.
 */
#include "engine/display/painter/points.h"

#include "engine/display/painter/nooks.h"
#include "engine/display/painter/particles.h"
#include "engine/display/painter/sheers.h"

#ifndef POINTS // see wide_points.cpp
#define POINTS PlainPoints
#endif

namespace {

/// Returns the lights and the water that can reach the sphere around everything visible in a tile.
Needs NeedsOf(const Painting& painting, int number) {
    const Tile& tile = painting.tiles[number];
    Floats nearest = All(0.f), farthest = All(AtHand / painting.nearest);
    for (int i = 0; i < Tile::Points; i += Lanes) {
        Floats one = Load<Floats>(&tile.nearness[i]);
        nearest = Max(nearest, one);
        // Leaves out the sky, which would make the sphere far too large.
        farthest = Min(farthest, Pick(one > 1 / painting.light.far, one, farthest));
    }
    float from = 1e9f, to = 0;
    for (int i = 0; i < Lanes; i++) {
        from = std::min(from, 1 / nearest[i]);
        to = std::max(to, 1 / farthest[i]);
    }
    float left = static_cast<float>(painting.Left(number)), bottom = static_cast<float>(painting.Bottom(number));
    auto ray = [&](float x, float y) {
        Vectors all = WayTo(painting, All(left + x * Tile::Width), bottom + y * Tile::Height);
        return Vector3{all.x[0], all.y[0], all.z[0]};
    };
    // If things are 2 to 10 metres ahead, the middle is 6 metres ahead. The radius then reaches
    // the farthest of the eight corners of this space.
    Vector3 middle = ray(0.5f, 0.5f) * ((from + to) / 2);
    float radius = 0;
    for (float x : {0.f, 1.f})
        for (float y : {0.f, 1.f})
            for (float away : {from, to}) radius = std::max(radius, Distance(middle, ray(x, y) * away));
    return {painting.light, middle, radius};
}

void LightTile(const Painting& painting, int number) {
    const Tile& tile = painting.tiles[number];
    SunView sunView(painting.shadows, painting.light.eye);
    Needs needs = NeedsOf(painting, number);
    int left = painting.Left(number), bottom = painting.Bottom(number);
    NookLight nooks(painting, left);
    for (int y = 0; y < Tile::Height; y++) {
        // Must come before `At`, which reads the rows prepared here.
        if (painting.hasNooks) nooks.GoTo(bottom + y);
        for (int x = 0; x < Tile::Width; x += Lanes) {
            int point = y * Tile::Width + x;
            Floats nearness = Load<Floats>(&tile.nearness[point]),
                   column = Count + (static_cast<float>(left + x) + 0.5f);
            Vectors way = WayTo(painting, column, static_cast<float>(bottom + y) + 0.5f), seen = All(Vector3{});
            Ints isSky = nearness <= 1 / painting.light.far;
            if (Any(~isSky)) {
                // Calculated for all lanes if one needs it; those of the sky are replaced below.
                seen = Lit(painting, sunView, needs, way, nearness,
                           {Load<UInts>(&tile.own[point]), Load<UInts>(&tile.facing[point])});
                if (painting.hasNooks) seen = seen * nooks.At(x);
            }
            Floats alpha = All(1.f);
            if (Any(isSky)) {
                if (painting.hasSky) seen = Pick(isSky, Sqrt(Sky(painting.light, way)), seen);
                else alpha = Pick(isSky, All(0.f), alpha);
            }
            // Without a sky, alpha 0 also clears the colour.
            Store(painting.colors + (bottom + y) * painting.Stride() + left + x, Bytes(seen * alpha, alpha));
        }
    }
}

} // namespace

// The order must match the fields of `Points`. Several have the same type, so the compiler
// wouldn't notice if they were swapped.
const Points POINTS = {DrawShadows, ClearTile, DrawFaces,  DrawSolidSheers, FindNooks, SmoothNooks,
                       LightTile,   DrawQuads, HideBehind, DrawSheers,      TintQuads};
