// Draws the world where no graphics card does. The screen is cut into tiles, small enough for a core's cache; each step
// is done by all cores at once:
//   1. What is to be seen, or throws a shadow that is, lies down on the screen (`Finds`).
//   2. Its faces fill the tiles with surfaces, and those of the shadows with how near the sun they are.
//   3. Few points look round for dark corners.
//   4. Each point gets its light once; over it comes what is seen through, from far to near.
#pragma once

#include "engine/display/painter/crew.h"
#include "engine/display/painter/finds.h"

class Painter {
public:
    Painter();
    explicit Painter(const Points& points);
    /// `isAlone`: without a sky or anything that hangs in the air.
    void Draw(const Sight& sight, const Atlas& atlas, int width, int height, bool isAlone);
    /// Rows of `Stride` points from the bottom up.
    const uint32_t* Colors() const { return colors_.data(); }
    int Stride() const { return scene_.Stride(); }

private:
    void Resize(int width, int height);
    std::vector<WorldPart> PartsOf(const Sight& sight, bool isAlone);
    void Find(const Sight& sight, bool isAlone);
    const Shape& ShapeOf(const std::shared_ptr<const Mesh>& mesh);
    template <class Loop, class T, class... More>
    void ForFinds(int tile, Loop loop, Sorted<T> Finds::*found, More... more) const;
    void FillTile(int tile);
    void FillShadows(int row);
    void FinishTile(int tile);

    const Points& points_;
    std::unique_ptr<Crew> crew_;
    std::unordered_map<const Mesh*, std::unique_ptr<Shape>> shapes_;
    std::vector<Finds> finds_; // those of each share of the world, in their order
    Scene scene_{};
    std::vector<Tile> tiles_;
    std::vector<uint32_t> colors_;
    std::vector<uint16_t> shadows_;
    std::vector<float> nooks_[3];
};
