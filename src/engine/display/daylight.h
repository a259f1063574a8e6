// The look of sky and light at each hour, from `data/sky.json`.
#pragma once

#include "engine/display/palette.h"
#include "engine/display/picture.h"

struct SkyRow {
    float height = 0; // of the sun above the horizon, degrees
    Color sun, zenith, horizon, ground, skyLight, sideLight, groundLight, mist;
    float stars = 0;

    FIELDS(SkyRow, height, sun, zenith, horizon, ground, skyLight, sideLight, groundLight, mist, stars)
};

class Daylight {
public:
    explicit Daylight(Resources& resources);

    SkyRow At(float height) const;
    /// Colours the sky, sun, ambient light and fog by the position of the picture's sun and by how overcast it is. Fog
    /// keeps its own tint. To use other colours, set them afterwards.
    void Color(Picture& picture) const;

private:
    std::vector<SkyRow> rows_;
};
