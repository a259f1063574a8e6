/*
 * Turns a picture and its water into the numbers that the shaders use, all in one constructor. It
 * goes from air to water, sky, sun or moon, and lamps. Distances become reciprocals where
 * possible, so that later use needs only a multiplication, and places of flames are taken relative
 * to the eye.
 */
#include "engine/display/world_light.h"

static Vector3 Light(const Color& c, float strength = 1) { return Vector3{c.r * c.r, c.g * c.g, c.b * c.b} * strength; }

WorldLight::WorldLight(const Picture& picture, const Water& water) {
    eye = picture.view.position;
    far = picture.view.farDistance;
    const Picture::Fog& fog = picture.fog;
    fogColor = Light(fog.color);
    fogDeep = Light(fog.deepColor);
    fogTop = fog.top;
    // The lower bound keeps the reciprocal finite: an edge of 0 gives 100 per metre.
    fogEdge = 1 / std::max(fog.edge, 0.01f);
    fogDepth = 1 / std::max(fog.depth, 0.01f);
    // Adds up to 3 * strength at the far distance: strength 1 and far 300 give 0.01 for each
    // metre.
    fogStrength = 3 * fog.strength / far;
    waterColor = Light(water.color);
    murk = water.color.a > 0 ? 0.16f : 0;
    waterLevel = water.surface;
    waterSeconds = water.time;
    shoreLeast = {water.area.x, water.area.y};
    shoreMost = shoreLeast + Vector2{water.area.width, water.area.height};

    zenith = Light(picture.sky.zenith);
    horizon = Light(picture.sky.horizon);
    below = Light(picture.sky.ground);
    sunColor = Light(picture.sun.color, 1.2f);
    toSun = -picture.sun.direction.Normalized();
    constexpr float Low = 0.3f; // below this height, the glow of the sun grows
    // The factor runs from 1 at height 0.3 or more to 3.5 at the horizon; height 0.15 gives 2.25.
    sunGlow = std::min(picture.sky.sunSize, 1.f) * (1 + 2.5f * Clamp01(1 - std::abs(toSun.y) / Low));

    bool isMoon = toSun.y < 0;
    toLight = {toSun.x, std::abs(toSun.y), toSun.z};
    // At the horizon, sun and moon give no light, so that the change between them is never visible.
    float rise = Clamp01(toLight.y / 0.12f);
    static constexpr Color moon{0.55f, 0.66f, 0.85f};
    sun = Light(isMoon ? moon : picture.sun.color, picture.sun.strength * rise * (isMoon ? 1.1f : 1.f));
    skyLight = Light(picture.ambient.sky);
    equatorLight = Light(picture.ambient.equator);
    groundLight = Light(picture.ambient.ground);
    shadowStrength = picture.sun.shadow;

    const Picture::Lamp& lamp = picture.lamp;
    lampLight = Light(lamp.color);
    lampPlace = lamp.position - eye;
    // Scaled by half the room's width: a room 4 metres across gives length 0.5, so a wall 2 metres
    // away is at 1.
    roomAcross = lamp.rotation * Vector3{2 / lamp.room.x, 0, 0};
    roomAlong = lamp.rotation * Vector3{0, 0, 2 / lamp.room.z};
    roomFloor = -lamp.room.y;
    size_t burning = 0;
    for (const Picture::Lantern& lantern : picture.lanterns)
        if (lantern.strength > 0) lanterns[burning++] = {lantern.position - eye, lantern.strength};
    torch = {picture.torch.position - eye, picture.torch.strength};
    torchWay = picture.torch.way;
}
