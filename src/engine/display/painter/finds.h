// Calculates where the things of the world are on the screen, and sorts them into its tiles.
#pragma once

#include "engine/display/painter/points.h"
#include "engine/display/painter/shape.h"
#include "engine/display/sight.h"

#include <algorithm>

/// Turns positions in the world into points of a screen: the rows of a matrix. Divide the first two by the third.
struct Projection {
    using Row = std::array<float, 4>;
    Row x, y, away, near;
    float nearest; // anything closer is cut off
    int width, height;

    static Projection ToScreen(const Sight& sight, int width, int height);
    static Projection ToShadows(const Matrix44& light);
};

/// Things on a screen, and for each tile a list of those in it.
template <class T>
class Sorted {
public:
    void Clear(const Projection& on) {
        across_ = (on.width + Tile::Width - 1) / Tile::Width;
        auto tiles = static_cast<size_t>(across_ * ((on.height + Tile::Height - 1) / Tile::Height));
        if (tiles_.size() < tiles) tiles_.resize(tiles); // tiles of a larger picture keep their memory
        for (auto& tile : tiles_) tile.clear();
        all_.clear();
    }
    /// `edges`, if given: anything beyond one of them is not covered.
    void Add(const T& thing, const Cover& cover, std::span<const Plane> edges = {}) {
        auto number = static_cast<uint32_t>(all_.size());
        all_.push_back(thing);
        int left = cover.left / Tile::Width, right = cover.right / Tile::Width, bottom = cover.bottom / Tile::Height,
            top = cover.top / Tile::Height;
        bool isWide = left < right && bottom < top;
        for (int y = bottom; y <= top; y++)
            for (int x = left; x <= right; x++) {
                auto isBeyond = [&](const Plane& edge) { // whether even the tile's innermost corner is beyond the edge
                    return edge.a * static_cast<float>((x + (edge.a > 0)) * Tile::Width) +
                               edge.b * static_cast<float>((y + (edge.b > 0)) * Tile::Height) + edge.c <
                           0;
                };
                if (!isWide || std::ranges::none_of(edges, isBeyond))
                    tiles_[static_cast<size_t>(y * across_ + x)].push_back(number);
            }
    }
    Some<T> In(int tile) const {
        auto& numbers = tiles_[static_cast<size_t>(tile)];
        return {all_.data(), numbers.data(), numbers.size()};
    }
    std::span<T> All() { return all_; }

private:
    int across_ = 0;
    std::vector<T> all_;
    std::vector<std::vector<uint32_t>> tiles_;
};

/// An instance in the world, or some particles. One thread handles all of it.
struct WorldPart {
    enum Kind { Shadow, Solid, Glass, Plants, Particles };
    Kind kind;
    size_t first, end; // instance, or corners of particles
    size_t work;
    const WorldBatch::Run* run = nullptr;
    const Shape* shape = nullptr;
};

/// What one thread finds in its parts of the world.
class Finds {
public:
    Sorted<Face> shadows, faces;
    Sorted<SheerFace> solid, glass, fading;
    Sorted<Quad> plants, particles;

    void Clear(const Projection& toScreen, const Projection& toShadows);
    void Add(const Sight& sight, const WorldPart& part);

private:
    /// `x` and `y` are multiplied by the distance; `atX` and `atY` are on the screen.
    struct Corner {
        float x, y, away, near, atX, atY;
        Vector2 image;
    };
    struct Placed;
    /// Each of these calls `found` with the parts of faces that are in front of the eye and turned towards it.
    template <class Found>
    void PlaceFaces(const Shape& shape, const Matrix34& matrix, const Projection& on, float turn, float nearer,
                    Found&& found);
    template <class Found>
    void FindFaces(const WorldPart& part, const WorldBatch::Instance& instance, Found&& found);
    void PlaceCorners(const Shape& shape, const Matrix34& matrix, const Projection& on, float nearer);

    void AddShadow(const WorldPart& part, const WorldBatch::Instance& instance);
    void AddSolid(const WorldPart& part, const WorldBatch::Instance& instance);
    void AddGlass(const WorldPart& part, const WorldBatch::Instance& instance);
    void AddParticle(const Sight::ParticleCorner* corners, const Vector3& eye, Sorted<Quad>& to);

    Projection toScreen_{}, toShadows_{};
    std::vector<Corner> corners_; // of the current shape
};
