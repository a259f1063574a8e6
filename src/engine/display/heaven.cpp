/*
 * Works out stars, sun, moon and clouds around the camera for one picture. Positions come from
 * `Dice` with fixed seeds, made anew in each call, so the sky does not flicker between pictures
 * and nothing has to be stored. Distances and sizes are parts of the far distance, so things look
 * equally large whatever its value.
 */
#include "engine/display/heaven.h"

namespace {

/// Returns the same numbers every time, 0 to 1.
struct Dice {
    uint32_t state;
    // The multiplication wraps at 32 bits, as unsigned numbers do. The low 8 bits, which vary
    // least, are dropped; the other 24 fit exactly into a float, so the result stays below 1.
    float operator()() { return static_cast<float>((state = state * 1664525 + 1013904223) >> 8) / (1 << 24); }
};

} // namespace

std::vector<Picture::Particle> LightsInTheSky(const Picture& picture) {
    std::vector<Picture::Particle> lights;
    // A little less than the far distance, so that the far plane does not cut the lights off.
    float distance = picture.view.farDistance * 0.95f;
    auto add = [&](const Vector3& way, float size, const Color& color) {
        lights.push_back({picture.view.position + way * distance, distance * size, 0, color, "dot", true});
    };
    if (picture.sky.stars > 0) {
        Dice dice{11};
        for (int i = 0; i < 320; i++) {
            // Equal steps in height cover equal areas of a sphere, so the stars spread evenly over
            // the upper half.
            float turn = dice() * 2 * Pi, up = dice(), wide = std::sqrt(1 - up * up), light = dice();
            // Squaring `light` keeps most stars small: 0.5 adds a quarter of the range to the
            // size, 1 adds all of it.
            add({std::cos(turn) * wide, up, std::sin(turn) * wide}, 0.0016f + 0.0018f * light * light,
                Color{0.9f, 0.94f, 1, picture.sky.stars * (0.25f + 0.75f * light)});
        }
    }
    if (picture.sky.sunSize > 0) {
        // The direction is the way the light travels, so the sun stands opposite to it.
        Vector3 sun = -picture.sun.direction.Normalized();
        add(sun, 0.045f * picture.sky.sunSize, Lerp(picture.sun.color, {1, 1, 1}, 0.5f));
        // Once the sun is below the horizon, the moon stands at the mirrored height. It fades in
        // with depth: half visible at a sun height of -0.0625, fully from -0.125.
        if (sun.y < 0)
            add({sun.x, -sun.y, sun.z}, 0.03f * picture.sky.sunSize, Color{0.8f, 0.86f, 0.95f, Clamp01(-sun.y * 8)});
    }
    return lights;
}

std::vector<Picture::Instance> CloudsInTheSky(const Picture& picture) {
    std::vector<Picture::Instance> clouds;
    float far = picture.view.farDistance * 0.85f;
    Dice dice{5};
    // The sun lights the clouds by day and for a while after sunset.
    float day = Clamp01(InverseLerp(0.15f, -0.05f, picture.sun.direction.Normalized().y)) * (1 - picture.sky.overcast);
    // `day` is 1 while the light's direction has a y of -0.05 or less, and falls to 0 at 0.15,
    // when the sun is already below the horizon. An overcast sky lowers it further.
    Color hour = Lerp(Lerp(picture.sky.horizon, {1, 1, 1}, 0.1f), picture.sun.color, 0.6f * day);
    auto tinted = [&](const Color& color) { return Color{hour.r * color.r, hour.g * color.g, hour.b * color.b}; };
    Quaternion wind = Quaternion::Euler(0, picture.sky.cloudTurn, 0);
    // A value of 0.5 makes 16 attempts; some of them are dropped below.
    for (int i = 0; i < static_cast<int>(picture.sky.clouds * 32 + 0.5f); i++) {
        // The numbers for a cloud are all drawn before it can be skipped, so each attempt uses
        // equally many. Raising `clouds` adds new ones and leaves the others in place.
        float x = (dice() * 2 - 1) * far, z = (dice() * 2 - 1) * far;
        float height = far * (0.17f + 0.12f * dice()), size = far * (0.04f + 0.045f * dice()), aside = dice() * 60 - 30;
        float away = (x * x + z * z) / (far * far);
        // `away` is a squared distance: the limits lie at 0.5 and about 0.92 of `far`. The upper
        // one cuts off the corners of the square.
        if (away < 0.25f || away > 0.85f) continue; // no clouds overhead, where their simple shape shows
        Vector3 at = picture.view.position + wind * Vector3{x, height, z};
        // Clouds show their long side, as their shape looks wrong from the end.
        Quaternion rotation = wind * Quaternion::LookRotation({x, 0, z}) * Quaternion::Euler(0, aside, 0);
        clouds.push_back({"cloud", Matrix34::Trs(at, rotation, Vector3{size, size * 0.7f, size}),
                          tinted(picture.sky.cloudLight), "", 0.6f, 0, false});
        // Has the same place and size as the mesh before it, so that both stay together as one
        // cloud.
        clouds.push_back({"cloudBelow", Matrix34::Trs(at, rotation, Vector3{size, size * 0.7f, size}),
                          tinted(picture.sky.cloudShadow), "", 0.75f, 0, false});
    }
    return clouds;
}
