#include "engine/display/sight.h"

#include "engine/display/heaven.h"

void Sight::Take(const Picture& picture, const Clearing& clear, float aspect, int shadowPoints, Atlas& atlas) {
    view = picture.view;
    light = WorldLight(picture, clear.water);
    camera = ViewProjection(view, aspect);
    lightView = ShadowProjection(view, light.toLight, shadowPoints);
    high = std::tan(view.fieldOfView * Deg2Rad / 2);
    wide = high * aspect;
    forward = view.rotation * Vector3::Forward();
    side = view.rotation * Vector3::Right() * wide;
    top = view.rotation * Vector3::Up() * high;
    batch.Build(picture, clear, camera, lightView, atlas);
    TakeParticles(picture, atlas);
}

void Sight::TakeParticles(const Picture& picture, Atlas& atlas) {
    particles.clear();
    Vector3 right = view.rotation * Vector3::Right(), up = view.rotation * Vector3::Up();
    auto isPlant = [](const Picture::Particle& one) { return one.upright && one.lit; };
    std::string known; // the last image: thousands of plants in a row have the same one
    int knownPoints = 0;
    Rect image;
    auto add = [&](const Picture::Particle& one) {
        // Near plants get a sharper image, as they would be blurred otherwise. Distant plants would glitter with it.
        bool isNear = isPlant(one) && Distance(one.position, view.position) < 4 * one.size;
        int points = isNear ? 256 : 64;
        if (one.image != known || points != knownPoints)
            image = atlas.Image(known = one.image, knownPoints = points).Part();
        auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
        Color c = one.color;
        // Raindrops fade out close to the camera, where they would look like pillars of light.
        if (one.upright && !one.lit) c.a *= Clamp01((Distance(one.position, view.position) / one.size - 3) / 4);
        std::array<uint8_t, 4> color{byte(c.r * c.a), byte(c.g * c.a), byte(c.b * c.a),
                                     one.shining ? uint8_t{0} : byte(c.a)};
        // Moves a particle a little nearer, and makes it smaller to look the same, so that the ground does not cut it
        // in half. It must not come so near that it shows through a wall.
        constexpr float MostNearer = 0.3f; // metres
        float distance = Distance(one.position, view.position),
              nearer = std::max(1 - std::min(one.size * 0.5f, MostNearer) / distance, 0.3f);
        Vector3 middle = view.position + (one.position - view.position) * nearer;
        float half = one.size / 2 * nearer, sine = std::sin(one.turn * Deg2Rad) * half,
              cosine = std::cos(one.turn * Deg2Rad) * half;
        Vector3 above = one.upright ? Vector3::Up() : up;
        Vector3 x = right * cosine + above * sine, y = above * cosine - right * sine;
        float lit = one.lit ? 1 : 0;
        Vector3 low = middle - y, high = middle + y;
        particles.push_back({low - x, {image.x, image.y}, color, lit, low});
        particles.push_back({high - x, {image.x, image.y + image.height}, color, lit, high});
        particles.push_back({high + x, {image.x + image.width, image.y + image.height}, color, lit, high});
        particles.push_back({low + x, {image.x + image.width, image.y}, color, lit, low});
    };

    std::vector<std::pair<float, const Picture::Particle*>> sorted;
    for (auto& one : picture.particles) {
        Vector3 way = one.position - view.position;
        float depth = way.Dot(forward), edge = one.size * 1.5f;
        bool isBeside = std::abs(way.Dot(right)) > depth * wide + edge || std::abs(way.Dot(up)) > depth * high + edge;
        if (depth > view.nearDistance && !isBeside) sorted.emplace_back(depth, &one);
    }
    std::stable_sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return a.first > b.first; });
    for (auto& [depth, one] : sorted)
        if (isPlant(*one)) add(*one);
    plants = particles.size();
    for (auto& one : LightsInTheSky(picture))
        if ((one.position - view.position).Dot(forward) > 0) add(one);
    for (auto& [depth, one] : sorted)
        if (!isPlant(*one)) add(*one);
}
