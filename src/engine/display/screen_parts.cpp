/*
 * Splits the screen into squares of 64 pixels and works out which lights and which view of the
 * water each one needs. PartsOfScreen sends rays from the eye through a square's middle and
 * corners. NeedsOf tests that cone against the lamp, the lanterns and the water, and equal
 * neighbours in a row then become one wider part.
 */
#include "engine/display/screen_parts.h"

ScreenRays::ScreenRays(const Picture::View& view, float aspect) {
    float reach = std::tan(view.fieldOfView * Deg2Rad / 2);
    forward = view.rotation * Vector3::Forward();
    side = view.rotation * Vector3::Right() * (reach * aspect);
    top = view.rotation * Vector3::Up() * reach;
}

namespace {

/// The rays to a part's middle and corners.
struct Cone {
    Vector3 middle;
    std::array<Vector3, 4> corners;

    bool Meets(const Vector3& way, float radius) const {
        Vector3 along = middle.Normalized();
        float distance = std::max(along.Dot(way), 0.f);
        // The cone widens by half a square's diagonal for each metre, so with 0.05 it adds 0.5 m
        // to the radius at 10 m. Something behind the eye has distance 0 and counts only if its
        // radius reaches the eye.
        return Distance(way, along * distance) < radius + distance * Distance(middle, corners[0]);
    }
};

/// Whether water lies where the rays go, for an eye above its surface.
bool MeetsWater(const Cone& cone, const Water& water, const Picture::View& view) {
    constexpr float Shore = 4; // metres before it, where its bed may begin
    Vector2 least{1e9f, 1e9f}, most = -least;
    bool goesDown = false;
    for (const Vector3& ray : cone.corners) {
        goesDown |= ray.y < 0;
        // Both differences are negative, so the way is positive: an eye 2 m above the water and a
        // ray with y = -0.5 give 4. Rays that never come down go to the far distance, which keeps
        // the box around all four ends wide enough.
        float way =
            ray.y < 0 ? std::min((water.surface - view.position.y) / ray.y, view.farDistance) : view.farDistance;
        Vector3 end = view.position + ray * way;
        least = {std::min(least.x, end.x), std::min(least.y, end.z)};
        most = {std::max(most.x, end.x), std::max(most.y, end.z)};
    }
    const Rect& area = water.area;
    return goesDown && most.x > area.x - Shore && least.x < area.x + area.width + Shore && most.y > area.y - Shore &&
           least.y < area.y + area.height + Shore;
}

ScreenNeeds NeedsOf(const Cone& cone, const Picture& picture, const Water& water) {
    constexpr float LanternReach = 9; // metres, as in the shaders
    const Vector3& eye = picture.view.position;
    const Picture::Lamp& lamp = picture.lamp;
    ScreenNeeds needs;
    needs.lamp = lamp.color.r > 0 && cone.Meets(lamp.position - eye, lamp.room.Magnitude());
    needs.lanterns = std::ranges::any_of(picture.lanterns, [&](const Picture::Lantern& lantern) {
        return lantern.strength > 0 && cone.Meets(lantern.position - eye, LanternReach);
    });
    needs.torch = picture.torch.strength > 0; // its beam is about as wide as the view
    if (water.color.a == 0) return needs;
    if (eye.y < water.surface) needs.water = ScreenNeeds::FromBelow;
    else if (MeetsWater(cone, water, picture.view)) needs.water = ScreenNeeds::FromAbove;
    return needs;
}

} // namespace

std::vector<ScreenPart> PartsOfScreen(const Picture& picture, const Water& water, float aspect, int width, int height) {
    constexpr int Side = 64; // pixels; as software draws them
    ScreenRays rays(picture.view, aspect);
    auto ray = [&](int x, int y) {
        return rays.At(2 * static_cast<float>(x) / static_cast<float>(width) - 1,
                       2 * static_cast<float>(y) / static_cast<float>(height) - 1);
    };
    std::vector<ScreenPart> parts;
    for (int y = 0; y < height; y += Side) {
        size_t row = parts.size();
        for (int x = 0; x < width; x += Side) {
            Cone cone{ray(x + Side / 2, y + Side / 2),
                      {ray(x, y), ray(x + Side, y), ray(x, y + Side), ray(x + Side, y + Side)}};
            ScreenNeeds needs = NeedsOf(cone, picture, water);
            // Comparing with the row's first index keeps a part from growing across two rows.
            // Widths are not cut at the screen's edge: 100 pixels give parts that end at 128.
            if (parts.size() > row && parts.back().needs == needs) parts.back().width += Side;
            else parts.push_back({x, y, Side, Side, needs});
        }
    }
    return parts;
}
