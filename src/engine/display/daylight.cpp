/*
 * Turns the height of the sun into colours for sky, light and fog. The rows are loaded once and
 * must be sorted by rising height, because `At` looks for the first row above the wanted height
 * and blends it with the row before. `Color` applies the result to a picture, greyed by how
 * overcast it is.
 */
#include "engine/display/daylight.h"

Daylight::Daylight(Resources& resources) : rows_(resources.Load<std::vector<SkyRow>>("sky")) {
    if (rows_.empty()) throw DataError("sky.json: no rows");
}

SkyRow Daylight::At(float height) const {
    auto above = std::find_if(rows_.begin(), rows_.end(), [&](const SkyRow& row) { return row.height > height; });
    if (above == rows_.begin()) return rows_.front();
    if (above == rows_.end()) return rows_.back();
    const SkyRow &a = above[-1], &b = *above;
    // Between rows at 0 and 10 degrees, a height of 4 gives 0.4.
    float t = InverseLerp(a.height, b.height, height);
    SkyRow row{height};
    for (auto part : {&SkyRow::sun, &SkyRow::zenith, &SkyRow::horizon, &SkyRow::ground, &SkyRow::skyLight,
                      &SkyRow::sideLight, &SkyRow::groundLight, &SkyRow::mist})
        row.*part = Lerp(a.*part, b.*part, t);
    row.stars = Lerp(a.stars, b.stars, t);
    return row;
}

/// Returns a colour as it looks under an overcast sky.
static Color Grey(const Color& color, float light) {
    float grey = (color.r * 0.3f + color.g * 0.5f + color.b * 0.2f) * light;
    return {grey * 0.97f, grey, grey * 1.04f};
}

void Daylight::Color(Picture& picture) const {
    // Sunlight that falls with y = -0.5 comes from a sun 30 degrees high. The clamp keeps rounding
    // errors beyond 1 from making `asin` return NaN.
    SkyRow row = At(std::asin(std::clamp(-picture.sun.direction.Normalized().y, -1.f, 1.f)) * Rad2Deg);
    float overcast = picture.sky.overcast;
    // By day, clouds are darker than the sky that they hide; at night they are not.
    auto under = [&](float light) { return Lerp(light, 1.1f, row.stars); };
    picture.sun.color = Lerp(row.sun, Grey(row.sun, 1), overcast);
    // A fully overcast sky leaves 15% of the sun's strength.
    picture.sun.strength *= 1 - 0.85f * overcast;
    picture.sky.sunSize *= 1 - overcast;
    picture.sky.zenith = Lerp(row.zenith, Grey(row.horizon, under(0.62f)), overcast);
    picture.sky.horizon = Lerp(row.horizon, Grey(row.horizon, under(0.78f)), overcast);
    picture.sky.ground = row.ground;
    picture.sky.stars = row.stars * (1 - overcast);
    picture.ambient = {row.skyLight, row.sideLight, row.groundLight};
    auto mist = [&](const ::Color& own) {
        ::Color hour = Lerp(row.mist, Grey(row.mist, under(0.8f)), overcast);
        return ::Color{hour.r * own.r, hour.g * own.g, hour.b * own.b};
    };
    picture.fog.strength += overcast / 2;
    picture.fog.color = mist(picture.fog.color);
    picture.fog.deepColor = mist(picture.fog.deepColor);
}
