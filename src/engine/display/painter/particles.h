// Particles: images that always face the eye.
#pragma once

#include "engine/display/painter/colors.h"
#include "engine/display/painter/light.h"
#include "engine/display/painter/surfaces.h"

namespace {

// Calculates light, fog and water only at the lower and upper end of each particle, and
// `DrawQuads` blends between them. The colours are replaced in place, so a second call would tint
// them twice.
void TintQuads(const Painting& painting, Quad* quads, size_t count) {
    const WorldLight& l = painting.light;
    SunView sunView(painting.shadows, l.eye);
    Needs needs(l);
    // Each particle takes two lanes. With 8 lanes, 5 particles are done as 4 and then 1, which
    // fills only 2 lanes.
    for (size_t first = 0; first < count; first += Lanes / 2) {
        size_t ends = 2 * std::min<size_t>(count - first, Lanes / 2);
        // Unused lanes keep this direction, so that their distance is 1 and not 0, by which the
        // code below divides.
        Vectors ray = All(Vector3{0, 0, 1});
        Floats lit = All(0.f);
        UInts bytes{};
        for (size_t i = 0; i < ends; i++) {
            const Quad& quad = quads[first + i / 2];
            const Vector3& end = quad.ends[i % 2];
            ray.x[i] = end.x;
            ray.y[i] = end.y;
            ray.z[i] = end.z;
            bytes[i] = quad.colors[i % 2];
            lit[i] = quad.lit;
        }
        auto part = [&](int number) { return Surface::Byte(bytes, number); };
        Vectors color{part(0), part(1), part(2)};
        Floats alpha = part(3), distance = Sqrt(ray.Dot(ray));
        // Colours are stored as square roots, so the light is multiplied as a root too.
        if (Ints asGround = lit > 0.f; Any(asGround))
            color = Pick(asGround, color * Sqrt(LightOnGround(painting, sunView, needs, ray)), color);
        Vectors way = ray * (1.f / distance);
        Mist fog = Fog(l, way, distance);
        // Colours are already multiplied by their alpha, so the fog must be as well. Otherwise
        // clear parts of an image would glow.
        color = Mix(color, Sqrt(Glowing(l, fog.color, way)) * alpha, fog.thick);
        if (l.murk > 0) {
            Floats before = WaterBefore(l, way, distance), left = Power(-l.murk * before);
            // From under water, nothing beyond the surface is seen.
            if (l.eye.y < l.waterLevel) left = Pick(before < distance, All(0.f), left);
            color = color * left;
            alpha *= left;
        }
        bytes = Bytes(color, alpha);
        for (size_t i = 0; i < ends; i++) quads[first + i / 2].colors[i % 2] = bytes[i];
    }
}

/// `hide` is set for plants: their leaves hide what is drawn behind them later.
void DrawQuads(const Painting& painting, int number, const Some<Quad>& some, bool hide) {
    Tile& tile = painting.tiles[number];
    int left = painting.Left(number), bottom = painting.Bottom(number);
    for (size_t i = 0; i < some.count; i++) {
        const Quad& quad = some.all[some.numbers[i]];
        Colors below(All(quad.colors[0])), above(All(quad.colors[1]));
        ForRows(quad.cover, left, bottom, [&](int y, int first, int last) {
            float row = static_cast<float>(bottom + y) + 0.5f;
            float rowAcross = InRow(quad.across, row), rowUp = InRow(quad.up, row), rowNear = InRow(quad.nearness, row);
            for (int x = first; x <= last; x += Lanes) {
                int point = y * Tile::Width + x;
                Floats column = Count + (static_cast<float>(left + x) + 0.5f);
                Floats across = column * quad.across.a + rowAcross, up = column * quad.up.a + rowUp,
                       nearness = column * quad.nearness.a + rowNear, before = Load<Floats>(&tile.nearness[point]);
                // The planes are multiplied by the nearness, so comparing them with it finds the
                // edges without dividing. The division follows only if a point is seen.
                Ints seen = (Max(Abs(across), Abs(up)) <= nearness) & (nearness >= before);
                if (!Any(seen)) continue;
                Floats away = 1.f / nearness;
                across *= away;
                up *= away;
                // Turns the height into a weight: -1 gives 0, the middle 128 and 1 gives 256.
                Colors color =
                    Mix(below, above, Twice(Unsigned(ToInts(Clamp(up, -1, 1) * 128.f + 128.f)))) *
                    ImageAt(painting, quad.image.x + across * quad.image.width, quad.image.y + up * quad.image.height);
                Blend(painting.colors + (bottom + y) * painting.Stride() + left + x, seen, color);
                if (!hide) continue;
                // Empty points of the image must not hide anything, or leaves would look like
                // rectangles.
                seen &= color.Bytes() != 0u;
                Store(&tile.nearness[point], Pick(seen, nearness, before));
            }
        });
    }
}

} // namespace
