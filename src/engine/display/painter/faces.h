// The faces of what stands in the world, as they lie on a screen, sorted into its tiles.
#pragma once

#include "engine/display/painter/points.h"
#include "engine/display/world_batch.h"

/// From a place in the world to points of the screen: rows of a matrix. The first two and `near` are to be divided by the
/// third.
struct Projection {
    using Row = std::array<float, 4>;
    Row x, y, away, near;
    float nearest = 0; // what is not that far away is cut off

    static Projection Of(const Matrix44& camera, float nearest, int width, int height);
    static Projection OfShadows(const Matrix44& light, int side);
};

/// A mesh whose faces share their corners.
struct Shape {
    struct Face {
        std::array<uint32_t, 3> corners;
        Vector3 normal;
        Color color; // a: glow
    };
    std::shared_ptr<const Mesh> mesh; // held, so that no other takes its address
    std::vector<Vector3> corners;
    std::vector<Face> faces;

    explicit Shape(std::shared_ptr<const Mesh> source);
};

class Faces {
public:
    void Begin(int width, int height);
    void Add(const Shape& shape, const WorldBatch::Instance& instance, bool mirrored, const Projection& projection, bool hasLook);
    size_t Count() const { return faces_.size(); }
    /// Those that lie in a tile.
    FaceList In(int tile) const { return {faces_.data(), tiles_[tile].data(), tiles_[tile].size()}; }

private:
    struct Corner {
        float x, y, away, near, atX, atY;
    };
    /// The face's look is worked out only if it is seen.
    template <class Look>
    void AddFace(const Corner& a, const Corner& b, const Corner& c, float flip, bool hasSlope, Look&& look);
    void Sort(const Face& face);

    int width_ = 0, height_ = 0, across_ = 0;
    std::vector<Corner> corners_;
    std::vector<Face> faces_;
    std::vector<std::vector<uint32_t>> tiles_;
};
