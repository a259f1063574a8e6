// Shapes of the world: flat faces in plain colours. Needs no display.
#pragma once

#include "engine/display/palette.h"

struct Mesh {
    /// Seen from in front of the face, the corners run clockwise.
    struct Face {
        std::array<Vector3, 3> corners;
        Color color;
        float glow = 0; // how much of its colour it keeps in the dark
        /// Positions in the image that an instance may carry. Faces without them stay plain.
        std::optional<std::array<Vector2, 3>> image;
    };

    std::vector<Face> faces;
    // `Meshes` fills these in:
    Bounds box;                // of all corners
    std::vector<Bounds> parts; // of each piece of the mesh

    void Add(const Vector3& a, const Vector3& b, const Vector3& c, const Color& color = {});
    /// Adds four corners in order around the face, with positions for an image: `a` is its lower left, `b` its upper
    /// left.
    void AddQuad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Color& color = {});
    void Add(const Mesh& other, const Matrix34& matrix);
};

/// A piece of ground, see `TerrainTriangles`. `colorOf` returns a face's colour for its middle and its normal.
Mesh TerrainMesh(std::span<const float> heights, int columns, Vector2 size,
                 const std::function<Color(const Vector3& middle, const Vector3& normal)>& colorOf);

/// One piece of a mesh in `data/meshes/`.
struct MeshPart {
    /// The name of another mesh in these files, or a basic shape: "box", "ball", "dome" (round above, flat below),
    /// "cylinder", "cone", "wedge" (a roof along z), "quad" (upright, seen from the front), "plane" (horizontal),
    /// "ground" (a plane of lighter and darker triangles), "land" (a box with a ground on top) or "capsule". They fit
    /// into a cube of 1 m around their middle. Only the capsule is 2 m high.
    std::string shape;
    std::vector<Vector3> triangles; // instead of a shape: three corners each
    Vector3 at;
    Quaternion turn;
    Vector3 size{1, 1, 1};
    std::optional<Paint> color;
    float glow = 0;
    int sides = 8;   // of a cylinder, cone, dome or capsule; of a ground: squares along each side
    float taper = 1; // width of the top / width of the bottom
    float rough = 0; // moves each corner randomly, by up to this many metres
    int times = 1;   // number of copies, each a `step` further
    Vector3 step;

    FIELDS(MeshPart, shape, triangles, at, turn, size, color, glow, sides, taper, rough, times, step)
};

class Meshes {
public:
    Meshes(Resources& resources, const Palette& palette);

    /// Null for an unknown name.
    std::shared_ptr<const Mesh> Find(std::string_view name) const;
    /// Adds a terrain or another mesh that is made while the game runs. Replaces a mesh of the same name.
    void Add(const std::string& name, Mesh mesh);

private:
    std::map<std::string, std::shared_ptr<const Mesh>, std::less<>> meshes_;
};
