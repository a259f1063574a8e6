// Draws the world if there is no graphics card. The screen is divided into tiles that fit into a core's cache. All
// cores share each step:
//   1. `Finds` places everything on the screen that is visible or casts a visible shadow.
//   2. The faces fill the tiles. For shadows, the tiles get how near each face is to the sun.
//   3. A few points look around for dark corners.
//   4. Each point is lit once. Transparent things are drawn over it, from far to near.
#pragma once

#include "engine/display/painter/crew.h"
#include "engine/display/painter/finds.h"

class Painter {
public:
    Painter();
    explicit Painter(const Points& points);
    /// `isAlone`: leaves out the sky, plants and other particles.
    void Draw(const Sight& sight, const Atlas& atlas, int width, int height, bool isAlone);
    /// Rows of `Stride` points from the bottom up.
    const uint32_t* Colors() const { return colors_.data(); }
    int Stride() const { return painting_.Stride(); }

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
    std::vector<Finds> finds_; // one for each share of the world, in order
    Painting painting_{};
    std::vector<Tile> tiles_;
    std::vector<uint32_t> colors_;
    std::vector<uint16_t> shadows_;
    std::vector<float> nooks_[3];
};
