// Icons and other small images, drawn from simple shapes. The shapes are in `data/icons/`.
#pragma once

#include "engine/display/palette.h"

/// One shape in the unit square, whose lower left corner is (0, 0). Give exactly one of `polygon`, `line` and `circle`.
struct ImageShape {
    std::vector<Vector2> polygon; // filled
    std::vector<Vector2> line;    // a stroke with round ends
    std::optional<Vector2> circle;
    float radius = 0.5f;        // circle
    float width = 0;            // of a stroke; above 0 a circle is a ring, and a polygon a frame
    float round = 0.03f;        // how far a polygon reaches beyond its points, with round corners
    bool smooth = false;        // polygon, line: curved through the points
    bool closed = false;        // line: back to its first point
    bool mirror = false;        // drawn a second time, mirrored from left to right
    bool cut = false;           // cuts this form out of the shapes before it
    float soft = 0;             // fades out over this distance
    std::optional<Paint> color; // if unset: white, to be tinted

    FIELDS(ImageShape, polygon, line, circle, radius, width, round, smooth, closed, mirror, cut, soft, color)
};

/// Rows from the bottom up, red to alpha. The colours are already multiplied by alpha.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::array<uint8_t, 4>> data;
};

class Images {
public:
    static constexpr float StrokeWidth = 0.09f;

    Images(Resources& resources, const Palette& palette);

    bool Has(std::string_view name) const { return images_.contains(name); }
    std::vector<std::string> Names() const;
    /// A square picture. Unknown names give the picture "missing".
    Pixels Draw(std::string_view name, int size) const;

private:
    std::map<std::string, std::vector<ImageShape>, std::less<>> images_;
};

/// Throws if the file cannot be written.
void SavePng(const Pixels& pixels, const std::filesystem::path& file);
