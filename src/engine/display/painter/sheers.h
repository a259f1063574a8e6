// Faces that carry an image or are see-through.
#pragma once

#include "engine/display/painter/colors.h"
#include "engine/display/painter/light.h"
#include "engine/display/painter/surfaces.h"

namespace {

/// Directions from the eye to points of the screen, 1 m ahead. `x` and `y` are the middles of the points.
inline Vectors WayTo(const Painting& painting, const Floats& x, float y) {
    Vector3 row = painting.forward + painting.top * (2 * y / static_cast<float>(painting.height) - 1);
    return All(row) + All(painting.side) * (x * (2 / static_cast<float>(painting.width)) - 1.f);
}

/// Calls `at` for each eight points where the face is not hidden. Passes their place in the tile, which of them count,
/// how near and how solid the face is there, and its own colour.
template <class At>
void ForSheer(const Painting& painting, int number, const SheerFace& sheer, const Solidity& drawn, At&& at) {
    if (sheer.solid <= drawn.from || sheer.solid > drawn.to) return;
    const Tile& tile = painting.tiles[number];
    int left = painting.Left(number), bottom = painting.Bottom(number);
    ForPoints(sheer.face, left, bottom, [&](int x, int y, const Ints& inside, const Floats& nearness) {
        int point = y * Tile::Width + x;
        Ints seen = inside & (nearness >= Load<Floats>(&tile.nearness[point]));
        if (!Any(seen)) return;
        Floats column = Count + (static_cast<float>(left + x) + 0.5f), away = 1.f / nearness;
        float row = static_cast<float>(bottom + y) + 0.5f;
        UInts own = All(sheer.face.own);
        if (sheer.hasImage) {
            auto on = [&](const Plane& plane) { return (column * plane.a + InRow(plane, row)) * away; };
            UInts image = ImageAt(painting, on(sheer.imageX), on(sheer.imageY)).Bytes();
            // Images are tinted with the colour of their face.
            Surface face(own, UInts{}), shown(image, UInts{});
            Vectors color = face.own * (shown.own + All(Vector3::One()) * (1.f - shown.glow));
            own = (Bytes(Sqrt(color), All(0.f)) & 0xffffffu) | (own & 0xff000000u);
        }
        at(point, seen, nearness, All(sheer.solid * sheer.alpha), own);
    });
}

/// Draws these faces like all others, so that they are lit together.
void DrawSolidSheers(const Painting& painting, int number, const Some<SheerFace>& some) {
    Tile& tile = painting.tiles[number];
    for (size_t i = 0; i < some.count; i++) {
        const SheerFace& sheer = some.all[some.numbers[i]];
        ForSheer(painting, number, sheer, Solid,
                 [&](int point, const Ints& seen, const Floats& nearness, const Floats&, const UInts& own) {
                     Store(&tile.nearness[point], Pick(seen, nearness, Load<Floats>(&tile.nearness[point])));
                     Store(&tile.own[point], Pick(seen, own, Load<UInts>(&tile.own[point])));
                     Store(&tile.facing[point], Pick(seen, All(sheer.face.facing), Load<UInts>(&tile.facing[point])));
                 });
    }
}

/// Draws only the depth of these faces, so that each thing shows its nearest face.
void HideBehind(const Painting& painting, int number, const Some<SheerFace>& some, Solidity drawn) {
    Tile& tile = painting.tiles[number];
    for (size_t i = 0; i < some.count; i++)
        ForSheer(painting, number, some.all[some.numbers[i]], drawn,
                 [&](int point, const Ints& seen, const Floats& nearness, const Floats&, const UInts&) {
                     Store(&tile.nearness[point], Pick(seen, nearness, Load<Floats>(&tile.nearness[point])));
                 });
}

/// Draws these faces over everything behind them.
void DrawSheers(const Painting& painting, int number, const Some<SheerFace>& some, Solidity drawn) {
    SunView sunView(painting.shadows, painting.light.eye);
    Needs needs(painting.light);
    for (size_t i = 0; i < some.count; i++) {
        const SheerFace& sheer = some.all[some.numbers[i]];
        ForSheer(painting, number, sheer, drawn,
                 [&](int point, const Ints& seen, const Floats& nearness, const Floats& alpha, const UInts& own) {
                     int x = painting.Left(number) + point % Tile::Width,
                         y = painting.Bottom(number) + point / Tile::Width;
                     Vectors way =
                         WayTo(painting, Count + (static_cast<float>(x) + 0.5f), static_cast<float>(y) + 0.5f);
                     Vectors color = Lit(painting, sunView, needs, way, nearness, {own, All(sheer.face.facing)});
                     Blend(painting.colors + y * painting.Stride() + x, seen, Colors(Bytes(color * alpha, alpha)));
                 });
    }
}

} // namespace
