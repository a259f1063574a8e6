#include "engine/display/daylight.h"

Daylight::Daylight(Resources& resources) : rows_(resources.Load<std::vector<SkyRow>>("sky")) {
    if (rows_.empty()) throw DataError("sky.json: no rows");
}

SkyRow Daylight::At(float height) const {
    auto above = std::find_if(rows_.begin(), rows_.end(), [&](const SkyRow& row) { return row.height > height; });
    if (above == rows_.begin()) return rows_.front();
    if (above == rows_.end()) return rows_.back();
    const SkyRow &a = above[-1], &b = *above;
    float t = InverseLerp(a.height, b.height, height);
    SkyRow row{height};
    for (auto part : {&SkyRow::sun, &SkyRow::zenith, &SkyRow::horizon, &SkyRow::ground, &SkyRow::skyLight,
                      &SkyRow::sideLight, &SkyRow::groundLight, &SkyRow::mist})
        row.*part = Lerp(a.*part, b.*part, t);
    row.stars = Lerp(a.stars, b.stars, t);
    return row;
}

void Daylight::Color(Picture& picture) const {
    SkyRow row = At(std::asin(std::clamp(-picture.sun.direction.Normalized().y, -1.f, 1.f)) * Rad2Deg);
    picture.sun.color = row.sun;
    picture.sky.zenith = row.zenith, picture.sky.horizon = row.horizon, picture.sky.ground = row.ground;
    picture.sky.stars = row.stars;
    picture.ambient = {row.skyLight, row.sideLight, row.groundLight};
    picture.fog.color = picture.fog.deepColor = row.mist;
}
