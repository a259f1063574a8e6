// How the world is lit, for eight points at once. `shaders.h` has the same rules, with the same names, for graphics
// cards. A test compares the pictures.
#pragma once

#include "engine/display/painter/lanes.h"
#include "engine/display/painter/points.h"

namespace {

// --- the air ---

/// Around the sun, the sky and the mist take on its colour.
inline Vectors Glowing(const WorldLight& l, const Vectors& seen, const Vectors& way) {
    Floats near = Max(way.Dot(l.toSun), 0), near2 = near * near, near4 = near2 * near2, near8 = near4 * near4,
           near16 = near8 * near8;
    return Mix(seen, All(l.sunColor), Min((0.12f * near4 + 0.3f * near16 * near16 * near8) * l.sunGlow, 1));
}

/// How thick the mist is between the eye and something in this direction and at this distance, and its colour.
struct Mist {
    Vectors color;
    Floats thick;
};
inline Mist Fog(const WorldLight& l, const Vectors& way, const Floats& distance) {
    Floats below = l.fogTop - l.eye.y - way.y * l.far;
    Floats near = l.fogStrength * distance, thick = near * near * near;
    return {Mix(All(l.fogColor), All(l.fogDeep), Clamp(below * l.fogDepth, 0, 1)),
            thick / (1.f + thick) * Clamp(below * l.fogEdge, 0, 1)};
}

/// Metres of water between the eye and something in this direction and at this distance.
inline Floats WaterBefore(const WorldLight& l, const Vectors& way, const Floats& distance) {
    float deep = l.waterLevel - l.eye.y;
    Floats end = deep - way.y * distance;
    if (deep > 0) return Pick(end > 0.f, distance, deep / way.y);
    return Pick(end > 0.f, distance * end / (end - deep), All(0.f));
}

inline Vectors ThroughWater(const WorldLight& l, Vectors seen, const Vectors& way, const Floats& distance) {
    Floats before = WaterBefore(l, way, distance);
    if (!Any(before > 0.f)) return seen;
    if (l.eye.y < l.waterLevel) {
        // Seen from below, the surface is a window when you look up steeply, and a mirror otherwise.
        Ints isAbove = before < distance;
        if (Any(isAbove)) {
            Floats x = l.eye.x + way.x * before, z = l.eye.z + way.z * before;
            Floats ripple = Sine(x * 2.1f + l.waterSeconds * 1.3f + 1.7f * Sine(z * 0.9f - l.waterSeconds * 0.7f)) *
                            Sine(z * 2.6f - l.waterSeconds);
            Floats window = Smoothstep(0.56f, 0.8f, way.y + 0.09f * ripple) * 0.75f;
            Vectors mirrored = All(l.waterColor) * (1.3f + 0.3f * ripple);
            seen = Pick(isAbove, Mix(mirrored, seen * All(0.8f) + All(l.waterColor * 0.5f), window), seen);
        }
    }
    Vectors hidden = All(l.waterColor) * (0.8f + 0.4f * way.y);
    if (l.eye.y > l.waterLevel) { // far away, the water mirrors the sky
        Floats grazing = (1.f + way.y) * (1.f + way.y);
        Vectors sky = Glowing(l, All(l.fogColor), {way.x, -way.y, way.z});
        hidden = Mix(hidden, sky, 0.8f * grazing * grazing);
    }
    return Pick(before > 0.f, Mix(hidden, seen, Power(-l.murk * before)), seen);
}

inline Vectors ThroughAir(const WorldLight& l, bool hasWater, Vectors seen, const Vectors& ray) {
    Floats distance = Sqrt(ray.Dot(ray));
    Vectors way = ray * (1.f / distance);
    Mist fog = Fog(l, way, distance);
    constexpr float Visible = 0.01f;
    if (Any(fog.thick > Visible)) seen = Mix(seen, Glowing(l, fog.color, way), fog.thick);
    if (!hasWater) return seen;
    Floats x = l.eye.x + ray.x, z = l.eye.z + ray.z;
    Ints isInPit = (x < l.shoreLeast.x) | (z < l.shoreLeast.y) | (x > l.shoreMost.x) | (z > l.shoreMost.y);
    Vectors wet = ThroughWater(l, seen, way, distance);
    return l.eye.y > l.waterLevel ? Pick(isInPit, seen, wet) : wet;
}

inline Vectors Sky(const WorldLight& l, const Vectors& ray) {
    Vectors way = ray * (1.f / Sqrt(ray.Dot(ray)));
    Vectors seen = Pick(way.y > 0.f, Mix(All(l.horizon), All(l.zenith), Sqrt(Max(way.y, 0))),
                        Mix(All(l.horizon), All(l.below), Min(way.y * -6.f, 1)));
    Mist fog = Fog(l, way, All(l.far));
    seen = Glowing(l, Mix(seen, fog.color, fog.thick), way);
    return l.murk > 0 ? ThroughWater(l, seen, way, All(l.far)) : seen;
}

// --- light on a face ---

/// A face at eight points: its own colour as light, its direction, its glow and how it blinks.
struct Surface {
    Vectors own, facing;
    Floats glow, blink;

    Surface(const UInts& color, const UInts& look)
        : own{Byte(color, 0), Byte(color, 1), Byte(color, 2)}, facing{Byte(look, 0) * 2.008f - 1.008f,
                                                                      Byte(look, 1) * 2.008f - 1.008f,
                                                                      Byte(look, 2) * 2.008f - 1.008f},
          glow(Byte(color, 3)), blink(Byte(look, 3)) {
        own = own * own;
    }
    static Floats Byte(const UInts& bytes, int number) {
        return ToFloats(Signed(bytes >> (8 * number) & 255u)) * (1 / 255.f);
    }
};

inline Vectors InShadow(const WorldLight& l, const Surface& s) {
    Vectors sky = Pick(s.facing.y > 0.f, All(l.skyLight), All(l.groundLight));
    Vectors around = Mix(All(l.equatorLight), sky, Abs(s.facing.y));
    around = around * (1.f + 0.2f * s.facing.x); // otherwise two shaded walls that meet would look like one
    return s.own * Mix(around, All(Vector3::One()), s.glow) +
           (s.own * All(0.26f) + All(Vector3{0.016f, 0.013f, 0.008f})) * s.blink;
}

/// A face that the sun only grazes gets no sunlight, because its shadows would flicker.
inline Floats BySun(const WorldLight& l, const Surface& s) {
    return Max(s.facing.Dot(l.toLight) - 0.06f, 0) * 1.06f * (1.f - s.glow);
}

inline Vectors LampLight(const WorldLight& l, const Vectors& ray, const Vectors& facing) {
    Vectors way = All(l.lampPlace) - ray, inFront = facing * All(0.4f) - way;
    Ints isInRoom = (Abs(inFront.Dot(l.roomAcross)) <= 1.f) & (Abs(inFront.Dot(l.roomAlong)) <= 1.f) &
                    (inFront.y <= 1.f) & (inFront.y >= l.roomFloor);
    Floats squared = way.Dot(way), thrownBack = 0.3f * Smoothstep(-0.4f, 0.6f, way.y);
    Floats light = (thrownBack + Max(facing.Dot(way) / Sqrt(squared), 0)) / (1.f + 0.08f * squared);
    return All(l.lampLight) * Pick(isInRoom, light, All(0.f));
}

constexpr float LanternReach = 9; // metres

inline Floats LanternLight(const WorldLight::Lantern& lantern, const Vectors& ray, const Vectors& facing) {
    Vectors way = All(lantern.place) - ray; // a face that is turned away from the lantern gets no light
    Floats squared = way.Dot(way), near = Max(1.f - squared * (1 / (LanternReach * LanternReach)), 0);
    return lantern.strength * near * near * Max(0.2f + facing.Dot(way) / Sqrt(squared), 0);
}

inline Vectors TorchLight(const WorldLight& l, const Vectors& ray, const Vectors& facing) {
    Vectors way = ray - All(l.torch.place);
    Floats squared = way.Dot(way), near = 1.f / Sqrt(squared);
    Floats beam = Smoothstep(0.78f, 0.96f, way.Dot(l.torchWay) * near) * Max(0.3f - facing.Dot(way) * near, 0);
    Floats dazzled = Min(0.35f + 0.08f * squared * near, 1); // otherwise a wall close by would be white
    return All(Vector3{1.1f, 1, 0.8f}) * (l.torch.strength * beam * dazzled / (1.f + 0.006f * squared));
}

// --- shadows ---

/// Positions as the sun sees them: in points from the map's lower left corner, and in depth towards the sun.
struct SunView {
    Vector3 x, y, z, start;

    SunView(const ShadowMap& map, const Vector3& eye) {
        const Matrix44& m = map.view;
        constexpr float Half = ShadowMap::Side / 2.f;
        auto column = [&](int i) {
            return Vector3{m[4 * i] * Half, m[4 * i + 1] * Half, m[4 * i + 2] * -ShadowMap::Steps / 2};
        };
        x = column(0);
        y = column(1);
        z = column(2);
        start = column(3) + x * eye.x + y * eye.y + z * eye.z + Vector3{Half - 0.5f, Half - 0.5f, ShadowMap::Steps / 2};
    }
    Vectors Turned(const Vectors& way) const { return All(x) * way.x + All(y) * way.y + All(z) * way.z; }
    Vectors PlaceOf(const Vectors& ray) const { return Turned(ray) + All(start); }
};

/// How much sunlight reaches a position, from the four points of the map around it.
inline Floats Shadow(const ShadowMap& map, const Floats& x, const Floats& y, const Ints& nearness) {
    constexpr float Last = ShadowMap::Side - 1.01f;
    Floats column = Clamp(x, 0, Last), row = Clamp(y, 0, Last);
    Ints left = ToInts(column), bottom = ToInts(row), at = bottom * ShadowMap::Side + left;
    Floats right = column - ToFloats(left), top = row - ToFloats(bottom);
    auto two = [&](const uint16_t* from) {
        UInts both = Take(from, at);
        return Pick(nearness >= Signed(both & 0xffff), 1.f - right, All(0.f)) +
               Pick(nearness >= Signed(both >> 16), right, All(0.f));
    };
    return Mix(two(map.nearness), two(map.nearness + ShadowMap::Side), top);
}

/// Takes more samples at the edges of shadows, to smooth them.
inline Floats Sunshine(const ShadowMap& map, const Vectors& ray, const Vectors& at) {
    constexpr float Near = 16; // metres
    Ints nearness = ToInts(Clamp(at.z, 0, ShadowMap::Steps));
    float across = 0.45f, along = 1.05f;
    // The first two samples are so close to the middle that no thin shadow fits between them. The next ones are across,
    // and farther away.
    auto both = [&] {
        return Shadow(map, at.x + across, at.y + along, nearness) + Shadow(map, at.x - across, at.y - along, nearness);
    };
    Floats two = both();
    Ints isEdge = (two > 0.f) & (two < 2.f) & (ray.Dot(ray) <= Near * Near);
    if (!Any(isEdge)) return two * 0.5f;
    Floats ten = two;
    for (int i = 0; i < 4; i++) {
        float last = across;
        across = 1.15f * along;
        along = -1.15f * last;
        ten += both();
    }
    return Pick(isEdge, ten * 0.1f, two * 0.5f);
}

/// Returns the part of the sun's light that shadows let through to faces in these directions. There are no shadows
/// beyond the edge of the map.
inline Floats InSun(const Painting& painting, const SunView& sunView, const Vectors& ray, const Vectors& place,
                    const Vectors& facing, const Ints& isLit) {
    const WorldLight& l = painting.light;
    constexpr float Half = ShadowMap::Side / 2.f;
    Floats edge = Max(Abs(place.x - (Half - 0.5f)), Abs(place.y - (Half - 0.5f))) * (1 / Half);
    Floats inside = Clamp((1.f - edge) * 8.f, 0, 1);
    Ints isShown = (inside > 0.f) & isLit;
    if (!l.HasShadows() || !Any(isShown)) return All(1.f);
    // Starts a little in front of the face, which would otherwise be in its own shadow.
    Floats toSun = facing.Dot(l.toLight),
           toSide = Sqrt(Max(1.f - toSun * toSun, 0)) * (4 * ShadowReach / ShadowMap::Side);
    // Where no shadow would be visible, all points read a place that is always in the sun.
    Vectors at = place + sunView.Turned(facing) * toSide;
    at.z = Pick(isShown, at.z, All(ShadowMap::Steps));
    return 1.f - l.shadowStrength * inside * (1.f - Sunshine(painting.shadows, ray, at));
}

// --- everything together ---

/// The lights that can reach things in one part of the screen, and whether water can be in front of them.
struct Needs {
    bool lamp, torch, water;
    int lanterns = 0;
    WorldLight::Lantern lantern[4];

    /// For things anywhere.
    explicit Needs(const WorldLight& l) : Needs(l, {}, 1e9f) {}
    /// For things within a sphere, as seen from the eye.
    Needs(const WorldLight& l, const Vector3& middle, float radius) {
        auto reaches = [&](const Vector3& place, float reach) { return Distance(place, middle) < radius + reach; };
        lamp = l.lampLight.x > 0 &&
               reaches(l.lampPlace, 2 / l.roomAcross.Magnitude() + 2 / l.roomAlong.Magnitude() - l.roomFloor);
        torch = l.torch.strength > 0;
        water = l.murk > 0 && (l.eye.y < l.waterLevel || l.eye.y + middle.y - radius < l.waterLevel);
        for (const WorldLight::Lantern& one : l.lanterns)
            if (one.strength > 0 && reaches(one.place, LanternReach)) lantern[lanterns++] = one;
    }
};

inline Vectors LanternLight(const Needs& needs, const Vectors& ray, const Vectors& facing) {
    Floats sum = All(0.f);
    for (int i = 0; i < needs.lanterns; i++) sum += LanternLight(needs.lantern[i], ray, facing);
    return All(Vector3{0.56f, 0.36f, 0.17f}) * sum;
}

/// The light that would reach level ground at `ray`.
inline Vectors LightOnGround(const Painting& painting, const SunView& sunView, const Needs& needs, const Vectors& ray) {
    const WorldLight& l = painting.light;
    Vectors up = All(Vector3::Up());
    Floats bySun = l.toLight.y * InSun(painting, sunView, ray, sunView.PlaceOf(ray), up, All(-1));
    Vectors seen = All(l.skyLight) + All(l.sun) * bySun;
    if (needs.lanterns) seen = seen + LanternLight(needs, ray, up);
    if (!needs.torch) return seen;
    Vectors beam = TorchLight(l, ray, up);
    return Sqrt(seen * seen + beam * beam);
}

/// Returns the visible colours of faces. `way` leads to a point 1 m ahead, and `nearness` is 1 / metres ahead.
inline Vectors Lit(const Painting& painting, const SunView& sunView, const Needs& needs, const Vectors& way,
                   const Floats& nearness, const Surface& s) {
    const WorldLight& l = painting.light;
    Floats away = 1.f / nearness;
    Ints isAtHand = nearness > 1.001f / painting.nearest;
    if (Any(isAtHand)) away = Pick(isAtHand, away * AtHand, away);
    Vectors ray = way * away, place = sunView.PlaceOf(ray);
    if (Any(isAtHand)) ray = ray * Pick(isAtHand, All(0.1f), All(1.f)); // hands are lit as if they were at the eye

    Vectors seen = InShadow(l, s);
    Floats bySun = BySun(l, s);
    bySun *= InSun(painting, sunView, ray, place, s.facing, bySun > 0.f);
    seen = seen + s.own * All(l.sun) * bySun;
    if (needs.lamp) { // weaker by day
        Vectors lamp = s.own * LampLight(l, ray, s.facing);
        seen = Sqrt(seen * seen + lamp * lamp);
    }
    if (needs.lanterns) seen = seen + s.own * LanternLight(needs, ray, s.facing);
    if (needs.torch) { // weaker where there is light
        Vectors torch = s.own * TorchLight(l, ray, s.facing);
        seen = Sqrt(seen * seen + torch * torch);
    }
    return Sqrt(ThroughAir(l, needs.water, seen, ray));
}

} // namespace
