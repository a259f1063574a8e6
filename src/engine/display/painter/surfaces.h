// The points that a face covers.
#pragma once

#include "engine/display/painter/lanes.h"
#include "engine/display/painter/points.h"

#include <algorithm>

namespace {

/// Calls `row` for each row of a tile that something may cover, with the first and the last of the points that it may
/// cover there. All are counted from the tile's lower left corner.
template <class Row>
void ForRows(const Cover& cover, int left, int bottom, Row&& row) {
    int first = std::max(cover.left - left, 0) & -Lanes, last = std::min(cover.right - left, Tile::Width - 1);
    int low = std::max(cover.bottom - bottom, 0), high = std::min(cover.top - bottom, Tile::Height - 1);
    for (int y = low; y <= high; y++) row(y, first, last);
}

/// The part of a plane that is the same for the whole row.
inline float InRow(const Plane& plane, float y) { return plane.b * y + plane.c; }

/// Calls `at` for each eight points of a tile that a face may cover. Passes their place in the tile, which of them are
/// covered, and how near the face is there.
template <class At>
void ForPoints(const Face& face, int left, int bottom, At&& at) {
    const Plane &a = face.edges[0], &b = face.edges[1], &c = face.edges[2], &near = face.nearness;
    ForRows(face.cover, left, bottom, [&](int y, int first, int last) {
        float middle = static_cast<float>(bottom + y) + 0.5f;
        float rowA = InRow(a, middle), rowB = InRow(b, middle), rowC = InRow(c, middle), rowNear = InRow(near, middle);
        for (int x = first; x <= last; x += Lanes) {
            Floats column = Count + (static_cast<float>(left + x) + 0.5f);
            Floats least = Min(Min(column * a.a + rowA, column * b.a + rowB), column * c.a + rowC);
            at(x, y, least >= 0.f, column * near.a + rowNear);
        }
    });
}

void ClearTile(const Painting& painting, int tile) {
    for (float& one : painting.tiles[tile].nearness) one = 1 / painting.light.far;
}

void DrawFaces(const Painting& painting, int number, const Some<Face>& some) {
    Tile& tile = painting.tiles[number];
    for (size_t i = 0; i < some.count; i++) {
        const Face& face = some.all[some.numbers[i]];
        ForPoints(face, painting.Left(number), painting.Bottom(number),
                  [&](int x, int y, const Ints& inside, const Floats& nearness) {
                      int point = y * Tile::Width + x;
                      Floats before = Load<Floats>(&tile.nearness[point]);
                      Ints seen = inside & (nearness >= before);
                      if (!Any(seen)) return;
                      Store(&tile.nearness[point], Pick(seen, nearness, before));
                      Store(&tile.own[point], Pick(seen, All(face.own), Load<UInts>(&tile.own[point])));
                      Store(&tile.facing[point], Pick(seen, All(face.facing), Load<UInts>(&tile.facing[point])));
                  });
    }
}

void DrawShadows(const ShadowMap& map, int tile, const Some<Face>& some) {
    using Steps = uint16_t __attribute__((vector_size(16)));
    int left = tile % ShadowMap::Across * Tile::Width, bottom = tile / ShadowMap::Across * Tile::Height;
    for (size_t i = 0; i < some.count; i++)
        ForPoints(some.all[some.numbers[i]], left, bottom,
                  [&](int x, int y, const Ints& inside, const Floats& nearness) {
                      uint16_t* point = map.nearness + (bottom + y) * ShadowMap::Side + left + x;
                      Floats steps = Clamp(nearness, 0, ShadowMap::Steps);
                      auto now = __builtin_convertvector(Pick(inside, ToInts(steps), All(0)), Steps),
                           before = Load<Steps>(point);
                      Store(point, now > before ? now : before);
                  });
}

} // namespace
