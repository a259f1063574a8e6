// Draws the solid world where no graphics card does: each part of the screen by one core, in its cache.
#pragma once

#include "engine/display/painter/crew.h"
#include "engine/display/painter/faces.h"

class Painter {
public:
    void Draw(const WorldBatch& batch, const WorldLight& light, const Picture::View& view, const Matrix44& camera,
              const Matrix44& lightView, bool hasShadows, bool keepsShadows, int width, int height);
    /// Rows of `Stride` points from the bottom up.
    const uint32_t* Colors() const { return colors_.data(); }
    int Stride() const { return across_ * Tile::Width; }

private:
    static constexpr int ShadowPoints = 1536;

    const Shape& ShapeOf(const std::shared_ptr<const Mesh>& mesh);

    Crew crew_{8};
    std::unordered_map<const Mesh*, std::unique_ptr<Shape>> shapes_;
    std::vector<Faces> seen_, shadows_;
    int width_ = 0, height_ = 0, across_ = 0, along_ = 0;
    std::vector<Tile> tiles_;
    std::vector<uint32_t> colors_;
    std::vector<uint16_t> shadowMap_;
    std::vector<float> nooks_[3];
    const Points& points_;

public:
    Painter();
};
