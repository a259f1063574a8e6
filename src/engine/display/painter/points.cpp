#include "engine/display/painter/points.h"

#include "engine/display/painter/nooks.h"
#include "engine/display/painter/particles.h"
#include "engine/display/painter/sheers.h"

#ifndef POINTS // see wide_points.cpp
#define POINTS PlainPoints
#endif

namespace {

/// Returns the lights and the water that can reach the sphere around everything visible in a tile.
Needs NeedsOf(const Scene& scene, int number) {
    const Tile& tile = scene.tiles[number];
    Floats nearest = All(0.f), farthest = All(AtHand / scene.nearest);
    for (int i = 0; i < Tile::Points; i += Lanes) {
        Floats one = Load<Floats>(&tile.nearness[i]);
        nearest = Max(nearest, one);
        farthest = Min(farthest, Pick(one > 1 / scene.light.far, one, farthest));
    }
    float from = 1e9f, to = 0;
    for (int i = 0; i < Lanes; i++) from = std::min(from, 1 / nearest[i]), to = std::max(to, 1 / farthest[i]);
    float left = static_cast<float>(scene.Left(number)), bottom = static_cast<float>(scene.Bottom(number));
    auto ray = [&](float x, float y) {
        Vectors all = WayTo(scene, All(left + x * Tile::Width), bottom + y * Tile::Height);
        return Vector3{all.x[0], all.y[0], all.z[0]};
    };
    Vector3 middle = ray(0.5f, 0.5f) * ((from + to) / 2);
    float radius = 0;
    for (float x : {0.f, 1.f})
        for (float y : {0.f, 1.f})
            for (float away : {from, to}) radius = std::max(radius, Distance(middle, ray(x, y) * away));
    return {scene.light, middle, radius};
}

void LightTile(const Scene& scene, int number) {
    const Tile& tile = scene.tiles[number];
    SunView sunView(scene.shadows, scene.light.eye);
    Needs needs = NeedsOf(scene, number);
    int left = scene.Left(number), bottom = scene.Bottom(number);
    NookLight nooks(scene, left);
    for (int y = 0; y < Tile::Height; y++) {
        if (scene.hasNooks) nooks.GoTo(bottom + y);
        for (int x = 0; x < Tile::Width; x += Lanes) {
            int point = y * Tile::Width + x;
            Floats nearness = Load<Floats>(&tile.nearness[point]),
                   column = Count + (static_cast<float>(left + x) + 0.5f);
            Vectors way = WayTo(scene, column, static_cast<float>(bottom + y) + 0.5f), seen = All(Vector3{});
            Ints isSky = nearness <= 1 / scene.light.far;
            if (Any(~isSky)) {
                seen = Lit(scene, sunView, needs, way, nearness,
                           {Load<UInts>(&tile.own[point]), Load<UInts>(&tile.facing[point])});
                if (scene.hasNooks) seen = seen * nooks.At(x);
            }
            Floats alpha = All(1.f);
            if (Any(isSky)) {
                if (scene.hasSky) seen = Pick(isSky, Sqrt(Sky(scene.light, way)), seen);
                else alpha = Pick(isSky, All(0.f), alpha);
            }
            Store(scene.colors + (bottom + y) * scene.Stride() + left + x, Bytes(seen * alpha, alpha));
        }
    }
}

} // namespace

const Points POINTS = {DrawShadows, ClearTile, DrawFaces,  DrawSolidSheers, FindNooks, SmoothNooks,
                       LightTile,   DrawQuads, HideBehind, DrawSheers,      TintQuads};
