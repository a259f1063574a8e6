#include "engine/display/painter/points.h"

#include "engine/display/painter/lanes.h"

#ifndef POINTS
#define POINTS PlainPoints
#endif

namespace {

/// Calls `at` with each eight points of the tile that the face may cover: with the first one's number, with which of them it
/// covers, and how near it is there.
template <class F>
void ForPoints(const Face& face, int left, int bottom, F&& at) {
    int first = std::max(face.left - left, 0) & -Lanes, last = std::min(face.right - left, Tile::Width - 1);
    int low = std::max(face.bottom - bottom, 0), high = std::min(face.top - bottom, Tile::Height - 1);
    for (int y = low; y <= high; y++) {
        float atY = static_cast<float>(bottom + y) + 0.5f;
        auto row = [&](const Plane& plane) { return plane.b * atY + plane.c; };
        float row0 = row(face.edges[0]), row1 = row(face.edges[1]), row2 = row(face.edges[2]),
              rowNear = row(face.nearness);
        for (int x = first; x <= last; x += Lanes) {
            Floats atX = Count + (static_cast<float>(left + x) + 0.5f);
            Floats least = Min(Min(atX * face.edges[0].a + row0, atX * face.edges[1].a + row1),
                               atX * face.edges[2].a + row2);
            at(y * Tile::Width + x, least >= 0.f, atX * face.nearness.a + rowNear);
        }
    }
}

template <class F>
void ForFaces(const FaceList* lists, size_t count, F&& draw) {
    for (const FaceList* list = lists; list < lists + count; list++)
        for (size_t i = 0; i < list->count; i++) draw(list->faces[list->numbers[i]]);
}

void DrawFaces(Tile& tile, int left, int bottom, float farthest, const FaceList* lists, size_t count) {
    for (float& one : tile.nearness) one = farthest;
    ForFaces(lists, count, [&](const Face& face) {
        ForPoints(face, left, bottom, [&](int point, const Ints& inside, const Floats& nearness) {
            Floats before = Load<Floats>(&tile.nearness[point]);
            Ints seen = inside & (nearness >= before);
            if (!Any(seen)) return;
            Store(&tile.nearness[point], seen ? nearness : before);
            Store(&tile.own[point], seen ? All(static_cast<int>(face.own)) : Load<Ints>(&tile.own[point]));
            Store(&tile.facing[point], seen ? All(static_cast<int>(face.facing)) : Load<Ints>(&tile.facing[point]));
        });
    });
}

void DrawShadows(const ShadowMap& map, int left, int bottom, const FaceList* lists, size_t count) {
    alignas(64) float nearness[Tile::Points];
    for (float& one : nearness) one = 0;
    ForFaces(lists, count, [&](const Face& face) {
        ForPoints(face, left, bottom, [&](int point, const Ints& inside, const Floats& near) {
            Floats before = Load<Floats>(&nearness[point]);
            Store(&nearness[point], inside ? Max(near, before) : before);
        });
    });
    for (int y = 0; y < Tile::Height; y++)
        for (int x = 0; x < Tile::Width; x++)
            map.nearness[(bottom + y) * map.side + left + x] =
                static_cast<uint16_t>(std::min(nearness[y * Tile::Width + x], 65535.f));
}

// --- light; each rule has the name that it has in `shaders.h` ---

struct Fog {
    Vectors color;
    Floats thick;
};
Fog FogBefore(const WorldLight& l, const Vectors& way, const Floats& distance) {
    Floats below = l.fogTop - l.eye.y - way.y * l.far;
    Floats near = l.fogStrength * distance, thick = near * near * near;
    return {Mix(All(l.fogColor), All(l.fogDeep), Clamp(below * l.fogDepth, 0, 1)),
            thick / (1.f + thick) * Clamp(below * l.fogEdge, 0, 1)};
}

/// How much of the sun's light gets to one place, from four points of the shadows.
Floats Shadow(const ShadowMap& map, const Floats& x, const Floats& y, const Floats& nearness) {
    float last = static_cast<float>(map.side) - 1.01f;
    Floats column = Clamp(x, 0, last), row = Clamp(y, 0, last);
    Ints left = Whole(column), bottom = Whole(row), at = bottom * map.side + left;
    Floats right = column - Real(left), top = row - Real(bottom);
    Ints here = Whole(nearness);
    auto pair = [&](const uint16_t* from) {
        Ints both = Take(from, at);
        Ints second = reinterpret_cast<const Ints&>(static_cast<const UInts&>(reinterpret_cast<UInts&>(both) >> 16));
        return Pick(here >= (both & 0xffff), 1.f - right, Floats{}) + Pick(here >= second, right, Floats{});
    };
    return Mix(pair(map.nearness), pair(map.nearness + map.side), top);
}

Floats Sunshine(const ShadowMap& map, const Vectors& ray, const Vectors& at) {
    constexpr float Near = 16; // metres
    float side = static_cast<float>(map.side);
    Floats x = at.x * side - 0.5f, y = at.y * side - 0.5f, nearness = Clamp((1.f - at.z) * 65535.f, 0, 65535);
    float across = 0.45f, along = 1.05f;
    auto both = [&] {
        return Shadow(map, x + across, y + along, nearness) + Shadow(map, x - across, y - along, nearness);
    };
    Floats sum = both();
    Ints isEdge = (sum > 0.f) & (sum < 2.f) & (ray.Dot(ray) <= Near * Near);
    if (!Any(isEdge)) return sum * 0.5f;
    Floats more = sum;
    for (int i = 0; i < 4; i++) {
        std::tie(across, along) = std::pair(1.15f * along, -1.15f * across);
        more += both();
    }
    return isEdge ? more * 0.1f : sum * 0.5f;
}

Floats Byte(const Ints& bytes, int number) { return Real(bytes >> (8 * number) & 255) * (1 / 255.f); }

Vectors Through(const float* m, const Vectors& way) { // a matrix, column by column
    auto part = [&](int row) { return way.x * m[row] + way.y * m[4 + row] + way.z * m[8 + row]; };
    return {part(0), part(1), part(2)};
}

void LightTile(const Scene& scene, int column, int row) {
    const WorldLight& l = scene.light;
    const Screen& screen = scene.screen;
    const Tile& tile = screen.tiles[row * screen.across + column];
    const Matrix44& view = scene.shadows.view;
    float grain = 2 * ShadowReach / static_cast<float>(scene.shadows.side);
    auto along = [&](int i) { return Vector3{view[4 * i], view[4 * i + 1], view[4 * i + 2]}; };
    Vector3 start = along(0) * l.eye.x + along(1) * l.eye.y + along(2) * l.eye.z + along(3);
    const Nooks& nooks = scene.nooks;
    for (int y = 0; y < Tile::Height && row * Tile::Height + y < screen.height; y++) {
        int atY = row * Tile::Height + y;
        float middleY = 2 * (static_cast<float>(atY) + 0.5f) / static_cast<float>(screen.height) - 1;
        Vectors rowRay = All(scene.rays.forward + scene.rays.top * middleY);
        // nooks
        float nookY = std::clamp((static_cast<float>(atY) + 0.5f) / screen.height * nooks.height - 0.5f, 0.f, nooks.height - 1.f);
        int nookRow = std::min(static_cast<int>(nookY), nooks.height - 2);
        const float* low = nooks.smooth + nookRow * nooks.stride + Nooks::Margin;
        float upper = nookY - nookRow;
        for (int x = 0; x < Tile::Width; x += Lanes) {
            int point = y * Tile::Width + x;
            uint32_t* result = screen.colors + atY * screen.Stride() + column * Tile::Width + x;
            Floats nearness = Load<Floats>(&tile.nearness[point]);
            Floats atX = Count + (static_cast<float>(column * Tile::Width + x) + 0.5f);
            Floats middleX = atX * (2 / static_cast<float>(screen.width)) - 1.f;
            Vectors ray = rowRay + All(scene.rays.side) * middleX;
            Vectors seen{};
            Ints isThere = nearness > 1 / l.far;
            if (Any(isThere)) {
                Ints isAtHand = nearness > scene.nearest;
                Floats away = 1.f / nearness;
                away = isAtHand ? away * AtHand : away;
                Vectors rayTo = ray * away;
                Vectors shadowPlace = (Through(view.data(), rayTo) + All(start)) * All(0.5f) + All(Vector3{0.5f, 0.5f, 0.5f});
                Floats nearer = isAtHand ? All(0.1f) : All(1.f);
                rayTo = rayTo * nearer;

                Ints first = Load<Ints>(&tile.own[point]), second = Load<Ints>(&tile.facing[point]);
                Vectors own{Byte(first, 0), Byte(first, 1), Byte(first, 2)};
                Floats glow = Byte(first, 3), blink = Byte(second, 3);
                Vectors facing{Byte(second, 0) * 2.008f - 1.008f, Byte(second, 1) * 2.008f - 1.008f,
                               Byte(second, 2) * 2.008f - 1.008f};
                own = own * own;
                // InShadow
                Vectors around = Mix(All(l.equatorLight), Pick(facing.y > 0.f, All(l.skyLight), All(l.groundLight)), Abs(facing.y));
                seen = own * Mix(around, All(Vector3::One()), glow) + (own * All(0.26f) + All(Vector3{0.016f, 0.013f, 0.008f})) * blink;
                // BySun
                Floats toSun = facing.Dot(l.toLight);
                Floats bySun = Max(toSun - 0.06f, 0) * 1.06f * (1.f - glow);
                Floats edge = Max(Abs(shadowPlace.x * 2.f - 1.f), Abs(shadowPlace.y * 2.f - 1.f));
                Floats inside = Clamp((1.f - edge) * 8.f, 0, 1);
                Ints isShown = isThere & (inside > 0.f) & (bySun > 0.f);
                Floats sunshine = All(1.f);
                if (scene.hasShadows && Any(isShown)) {
                    Floats toSide = Sqrt(Max(1.f - toSun * toSun, 0));
                    Vectors at = shadowPlace + Through(view.data(), facing) * (toSide * grain);
                    sunshine = Sunshine(scene.shadows, rayTo, Pick(isShown, at, Vectors{}));
                    sunshine = 1.f - l.shadowStrength * inside * (1.f - sunshine);
                }
                seen = seen + own * All(l.sun) * (bySun * sunshine);
                Floats near = 1.f / Sqrt(rayTo.Dot(rayTo));
                Fog fog = FogBefore(l, rayTo * near, 1.f / near);
                seen = Sqrt(Mix(seen, fog.color, fog.thick));

                Floats nookX = Clamp(atX * (nooks.width / static_cast<float>(screen.width)) - 0.5f, 0, nooks.width - 1.01f);
                Ints left = Whole(nookX);
                Floats right = nookX - Real(left);
                Floats dark = Mix(Mix(TakeFloats(low, left), TakeFloats(low + 1, left), right),
                    Mix(TakeFloats(low + nooks.stride, left), TakeFloats(low + nooks.stride + 1, left), right), All(upper));
                seen = seen * dark;
            }
            if (Any(~isThere)) {
                Vectors way = ray * (1.f / Sqrt(ray.Dot(ray)));
                Vectors sky = Pick(way.y > 0.f, Mix(All(l.horizon), All(l.zenith), Sqrt(Max(way.y, 0))),
                                   Mix(All(l.horizon), All(l.below), Min(way.y * -6.f, 1)));
                Floats near = Max(way.Dot(l.toSun), 0), near2 = near * near, near4 = near2 * near2, near8 = near4 * near4,
                       near32 = near8 * near8 * near8 * near8;
                sky = sky + All(l.sunColor) * ((0.12f * near4 + 0.3f * near32 * near8) * std::min(l.sunSize, 1.f));
                Fog fog = FogBefore(l, way, All(l.far));
                seen = Pick(isThere, seen, Sqrt(Mix(sky, fog.color, fog.thick)));
            }
            auto byte = [](const Floats& part) { return Whole(Clamp(part, 0, 1) * 255.f + 0.5f); };
            Store(result, byte(seen.x) | byte(seen.y) << 8 | byte(seen.z) << 16 | static_cast<int>(0xff000000));
        }
    }
}

// --- corners ---

/// The point on the screen for which one of the few stands.
Floats Middle(const Floats& one, float stride) { return Real(Whole((one + 0.5f) * stride)); }

Floats Away(const Screen& screen, const Floats& x, const Floats& y) {
    Ints atX = Whole(x), atY = Whole(y);
    Ints tile = (atY / Tile::Height) * screen.across + atX / Tile::Width;
    Ints at = tile * static_cast<int>(sizeof(Tile) / 4) + (atY % Tile::Height) * Tile::Width + atX % Tile::Width;
    return 1.f / TakeFloats(screen.tiles->nearness.data(), at);
}

void FindNooks(const Scene& scene, int row) {
    constexpr float Far = 24, Radius = 1; // metres
    constexpr int Steps = 7;
    const Nooks& nooks = scene.nooks;
    const Screen& screen = scene.screen;
    Vector2 size{static_cast<float>(screen.width), static_cast<float>(screen.height)};
    Vector2 few{static_cast<float>(nooks.width), static_cast<float>(nooks.height)};
    Vector2 stride{size.x / few.x, size.y / few.y};
    auto point = [&](const Floats& x, const Floats& y, const Floats& away) {
        return Vectors{((x + 0.5f) * (2 / size.x) - 1.f) * scene.reach.x * away,
                       ((y + 0.5f) * (2 / size.y) - 1.f) * scene.reach.y * away, away};
    };
    auto seen = [&](const Floats& x, const Floats& y) { return point(x, y, Away(screen, x, y)); };
    auto nearer = [](const Vectors& a, const Vectors& b) { return Pick(Abs(a.z) < Abs(b.z), a, b); };
    for (int column = 0; column < nooks.width; column += Lanes) {
        Floats hereX = Count + static_cast<float>(column), hereY = All(static_cast<float>(row));
        Floats x = Clamp(Middle(hereX, stride.x), 1, size.x - 2), y = Clamp(Middle(hereY, stride.y), 1, size.y - 2);
        Vectors here = seen(x, y);
        Floats light = All(1.f);
        if (Any(here.z < Far)) {
            Vectors along = nearer(seen(x + 1.f, y) - here, here - seen(x - 1.f, y));
            Vectors up = nearer(seen(x, y + 1.f) - here, here - seen(x, y - 1.f));
            Vectors normal{up.y * along.z - up.z * along.y, up.z * along.x - up.x * along.z, up.x * along.y - up.y * along.x};
            normal = normal * (1.f / Sqrt(normal.Dot(normal)));
            Floats sideX, sideY, hidden{};
            for (int i = 0; i < Lanes; i++) {
                int one = (column + i) & 3, other = row & 3;
                float turn = static_cast<float>(one * 4 + (other ^ one)) * 0.3927f;
                sideX[i] = std::cos(turn), sideY[i] = std::sin(turn);
            }
            Floats wideX = few.x * Radius / (2.f * scene.reach.x * here.z * Steps);
            Floats wideY = few.y * Radius / (2.f * scene.reach.y * here.z * Steps);
            for (int i = 0; i < Steps; i++) {
                Floats turned = -0.737f * sideX - 0.676f * sideY;
                sideY = 0.676f * sideX - 0.737f * sideY;
                sideX = turned;
                float step = static_cast<float>(i) + 0.5f;
                Ints thereX = Whole(Clamp(hereX + 0.5f + sideX * wideX * step, 0, few.x - 1));
                Ints thereY = Whole(Clamp(hereY + 0.5f + sideY * wideY * step, 0, few.y - 1));
                Floats away = TakeFloats(nooks.away + Nooks::Margin, thereY * nooks.stride + thereX);
                Vectors way = point(Middle(Real(thereX), stride.x), Middle(Real(thereY), stride.y), away) - here;
                Floats length2 = way.Dot(way), near = Max(1.f - length2 * (1 / (Radius * Radius)), 0);
                hidden += near * Max(way.Dot(normal) / Sqrt(length2 + 0.0001f) - 0.12f, 0);
            }
            light = Mix(1.f / (1.f + 3.2f / Steps * hidden), All(1.f), Smoothstep(Far * 0.6f, Far, here.z));
        }
        Store(nooks.light + row * nooks.stride + Nooks::Margin + column, light);
    }
}

void FindDistances(const Scene& scene, int row) {
    const Nooks& nooks = scene.nooks;
    const Screen& screen = scene.screen;
    for (int column = 0; column < nooks.width; column += Lanes) {
        Floats x = Middle(Count + static_cast<float>(column), screen.width / static_cast<float>(nooks.width));
        Floats y = Middle(All(static_cast<float>(row)), screen.height / static_cast<float>(nooks.height));
        Store(nooks.away + row * nooks.stride + Nooks::Margin + column, Away(screen, Min(x, screen.width - 1), y));
    }
}

void SmoothNooks(const Scene& scene, int row) {
    const Nooks& nooks = scene.nooks;
    for (int column = 0; column < nooks.width; column += Lanes) {
        float* light = nooks.light + Nooks::Margin + column;
        float* away = nooks.away + Nooks::Margin + column;
        Floats here = Load<Floats>(away + row * nooks.stride), sum{}, all{};
        for (int y = -2; y <= 2; y++)
            for (int x = -2; x <= 2; x++) {
                int at = std::clamp(row + y, 0, nooks.height - 1) * nooks.stride + x;
                Floats same = Max(1.f - Abs(Load<Floats>(away + at) - here) * (40 / 24.f), 0.001f);
                sum += same * Load<Floats>(light + at);
                all += same;
            }
        Store(nooks.smooth + row * nooks.stride + Nooks::Margin + column, sum / all);
    }
}

} // namespace

const Points POINTS = {DrawFaces, DrawShadows, FindDistances, FindNooks, SmoothNooks, LightTile};
