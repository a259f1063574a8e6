/*
 * Builds meshes of coloured triangles: simple shapes from code, terrain from heights, and named
 * meshes from data. `Meshes` first adds the simple shapes and then reads the named ones, whose
 * parts may use a simple shape, their own triangles or a mesh read before. Each part is coloured,
 * tapered, scaled, roughened and then placed one or more times. The order of a face's corners
 * decides which side is its front, and the shapes here keep the front outside.
 */
#include "engine/display/mesh.h"

#include "engine/data/text.h"
#include "engine/math/geometry.h"

void Mesh::Add(const Vector3& a, const Vector3& b, const Vector3& c, const Color& color) {
    faces.push_back({{a, b, c}, color});
}

// Give the corners from the lower left over the upper left and upper right to the lower right, as
// seen from the front. The square is split from `a` to `c`, and the image coordinates follow the
// corners.
void Mesh::AddQuad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Color& color) {
    faces.push_back({{a, b, c}, color, 0, {{{{0, 0}, {0, 1}, {1, 1}}}}});
    faces.push_back({{a, c, d}, color, 0, {{{{0, 0}, {1, 1}, {1, 0}}}}});
}

// Copies the faces, but not the boxes in `parts`. `other` must not be this same mesh, as its list
// grows during the loop.
void Mesh::Add(const Mesh& other, const Matrix34& matrix) {
    Vector3 x = matrix.Direction({1, 0, 0}), y = matrix.Direction({0, 1, 0}), z = matrix.Direction({0, 0, 1});
    // Negative if the matrix mirrors, for example with a size of -1 along one axis. Mirroring
    // turns the faces inside out; swapping two corners turns them back, and the image coordinates
    // have to move along.
    bool mirrored = x.Cross(y).Dot(z) < 0;
    for (Face face : other.faces) {
        for (auto& corner : face.corners) corner = matrix.Point(corner);
        if (mirrored) {
            std::swap(face.corners[1], face.corners[2]);
            if (face.image) std::swap((*face.image)[1], (*face.image)[2]);
        }
        faces.push_back(face);
    }
}

Mesh TerrainMesh(std::span<const float> heights, int columns, Vector2 size,
                 const std::function<Color(const Vector3&, const Vector3&)>& colorOf) {
    Mesh mesh;
    auto corners = TerrainTriangles(heights, columns, size);
    // Each three corners in a row are one triangle. Its colour depends on its middle and its
    // normal, so it is the same all over the face.
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vector3 &a = corners[i], &b = corners[i + 1], &c = corners[i + 2];
        mesh.Add(a, b, c, colorOf((a + b + c) / 3, (b - a).Cross(c - a).Normalized()));
    }
    return mesh;
}

namespace {

Mesh Box() {
    Mesh mesh;
    constexpr float h = 0.5f;
    // The sides come first, with two faces each, then the top as faces 8 and 9, then the bottom.
    // `Land` relies on this order.
    for (int side = 0; side < 4; side++) {
        Quaternion turn = Quaternion::AngleAxis(90.f * side, {0, 1, 0});
        mesh.AddQuad(turn * Vector3{-h, -h, -h}, turn * Vector3{-h, h, -h}, turn * Vector3{h, h, -h},
                     turn * Vector3{h, -h, -h});
    }
    mesh.AddQuad({-h, h, -h}, {-h, h, h}, {h, h, h}, {h, h, -h});
    mesh.AddQuad({-h, -h, h}, {-h, -h, -h}, {h, -h, -h}, {h, -h, h});
    return mesh;
}

/// Moves all corners at the same place in the same way, so that faces stay joined.
Vector3 Shaken(const Vector3& p, float by) {
    // The salt gives each axis its own number for the same place.
    auto noise = [&](uint32_t salt) {
        uint32_t hash = salt;
        for (float v : {p.x, p.y, p.z}) {
            // Rounds to thousandths, so corners that differ by a tiny error in the float usually
            // still get the same shift.
            hash = (hash ^ static_cast<uint32_t>(static_cast<int32_t>(std::lround(v * 1000)))) * 0x9E3779B1u;
            hash ^= hash >> 15;
        }
        // Turns the lowest 16 bits into -1 to 1: 0 gives -1, and 65535 / 32767.5 - 1 gives 1.
        return (hash & 0xFFFF) / 32767.5f - 1;
    };
    return p + Vector3{noise(1), noise(2), noise(3)} * by;
}

/// A horizontal plane of lighter and darker triangles, with `fields` squares along each side.
Mesh Ground(int fields) {
    Mesh mesh;
    float field = 1.f / static_cast<float>(fields);
    auto corner = [&](int x, int z) {
        Vector3 at{static_cast<float>(x) * field - 0.5f, 0, static_cast<float>(z) * field - 0.5f};
        // A shift of at most 0.3 of a field keeps neighbouring corners from passing each other,
        // which would fold the ground.
        Vector3 shaken = Shaken(at, 0.3f * field);
        // Corners on the border slide along it but do not leave it, so the outline stays a square
        // and fits on the box in `Land`.
        return Vector3{x % fields ? shaken.x : at.x, 0, z % fields ? shaken.z : at.z};
    };
    auto add = [&](const Vector3& a, const Vector3& b, const Vector3& c) {
        Vector3 middle = (a + b + c) / 3;
        // Waves give large patches; the shift of the middle then adds up to 0.2 of random
        // difference from triangle to triangle.
        float patch = std::sin(middle.x * 17 + 2 * std::sin(middle.z * 9)) * std::cos(middle.z * 15 - middle.x * 6);
        float part = Clamp01(0.5f + 0.4f * patch + 0.2f * (Shaken(middle, 1).x - middle.x));
        mesh.Add(a, b, c, Lerp(Color{0.88f, 0.9f, 0.88f}, Color{1, 1, 0.97f}, part));
    };
    for (int x = 0; x < fields; x++)
        for (int z = 0; z < fields; z++) {
            Vector3 a = corner(x, z), b = corner(x, z + 1), c = corner(x + 1, z + 1), d = corner(x + 1, z);
            // Neighbouring squares are split along different diagonals, so that no long parallel
            // lines appear.
            if ((x + z) % 2) {
                add(a, b, c);
                add(a, c, d);
            } else {
                add(a, b, d);
                add(b, c, d);
            }
        }
    return mesh;
}

/// A box with `Ground` on top.
Mesh Land() {
    Mesh mesh = Box();
    // Removes the top of the box, which the ground replaces at the same height.
    mesh.faces.erase(mesh.faces.begin() + 8, mesh.faces.begin() + 10);
    mesh.Add(Ground(15), Matrix34::Trs({0, 0.5f, 0}, {}, Vector3::One()));
    return mesh;
}

/// A body of rings, one above the other, each with a radius and a height. A radius of 0 closes it to a point.
Mesh Turned(std::span<const Vector2> rings, int sides) {
    Mesh mesh;
    auto point = [&](const Vector2& ring, int side) -> Vector3 {
        float angle = 2 * Pi * side / sides;
        return {std::sin(angle) * ring.x, ring.y, -std::cos(angle) * ring.x};
    };
    // Rings have to go from the bottom up, or the faces would point inwards.
    for (size_t i = 0; i + 1 < rings.size(); i++)
        for (int side = 0; side < sides; side++) {
            // Seen from outside, the angle grows to the right.
            Vector3 a = point(rings[i], side), b = point(rings[i + 1], side), c = point(rings[i + 1], side + 1),
                    d = point(rings[i], side + 1);
            // On a ring of radius 0 both corners fall together, and the triangle with its edge
            // there would have no area. Between two open rings, both triangles are added.
            if (rings[i + 1].x > 0) mesh.Add(a, b, c);
            if (rings[i].x > 0) mesh.Add(a, c, d);
        }
    return mesh;
}

Mesh Capsule(int sides) {
    // Two half balls of radius 0.5 with a cylinder between them, 2 high in all. The rings at 0.354
    // lie at 45 degrees: 0.5 * 0.707.
    const Vector2 rings[] = {{0, -1}, {0.354f, -0.854f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {0.354f, 0.854f}, {0, 1}};
    return Turned(rings, sides);
}

/// Twenty equal triangles, each cut into four.
Mesh Ball() {
    // The golden ratio gives the twelve corners of a regular body with twenty faces. Dividing the
    // unit vectors by 2 puts them on a ball of radius 0.5.
    const float g = (1 + std::sqrt(5.f)) / 2;
    const Vector3 p[] = {{-1, g, 0},  {1, g, 0},  {-1, -g, 0}, {1, -g, 0}, {0, -1, g},  {0, 1, g},
                         {0, -1, -g}, {0, 1, -g}, {g, 0, -1},  {g, 0, 1},  {-g, 0, -1}, {-g, 0, 1}};
    const int t[][3] = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                        {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                        {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
    Mesh mesh;
    for (auto& [i, j, k] : t) {
        Vector3 a = p[i].Normalized() / 2, b = p[j].Normalized() / 2, c = p[k].Normalized() / 2;
        // Swaps two corners if the normal points to the centre, so the order of the numbers in the
        // table does not matter.
        if ((b - a).Cross(c - a).Dot(a) < 0) std::swap(b, c);
        // The middles of the edges are pushed out to the radius as well; without this, the four
        // small triangles would lie flat in the large one.
        Vector3 ab = (a + b).Normalized() / 2, bc = (b + c).Normalized() / 2, ca = (c + a).Normalized() / 2;
        mesh.Add(a, ab, ca);
        mesh.Add(ab, b, bc);
        mesh.Add(ca, bc, c);
        mesh.Add(ab, bc, ca);
    }
    return mesh;
}

Mesh Wedge() {
    Mesh mesh;
    constexpr float h = 0.5f;
    // The two slopes meet in a ridge along z at the top; below are the base and the two triangular
    // ends, which have no image coordinates.
    mesh.AddQuad({-h, -h, h}, {0, h, h}, {0, h, -h}, {-h, -h, -h});
    mesh.AddQuad({h, -h, -h}, {0, h, -h}, {0, h, h}, {h, -h, h});
    mesh.AddQuad({-h, -h, h}, {-h, -h, -h}, {h, -h, -h}, {h, -h, h});
    mesh.Add({-h, -h, -h}, {0, h, -h}, {h, -h, -h});
    mesh.Add({h, -h, h}, {0, h, h}, {-h, -h, h});
    return mesh;
}

// Returns nothing for an unknown name. `sides` counts the squares along a side for the ground and
// the sides of round bodies; the other shapes ignore it.
std::optional<Mesh> BuiltIn(std::string_view shape, int sides) {
    // Each profile starts and ends with radius 0, which closes the body at the bottom and the top.
    const Vector2 cylinder[] = {{0, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {0, 0.5f}},
                  cone[] = {{0, -0.5f}, {0.5f, -0.5f}, {0, 0.5f}},
                  dome[] = {{0, -0.5f}, {0.5f, -0.5f}, {0.4f, 0.15f}, {0, 0.5f}};
    constexpr float h = 0.5f;
    Mesh mesh;
    if (shape == "box") return Box();
    if (shape == "ground") return Ground(sides);
    if (shape == "land") return Land();
    if (shape == "ball") return Ball();
    if (shape == "capsule") return Capsule(sides);
    if (shape == "cylinder") return Turned(cylinder, sides);
    if (shape == "cone") return Turned(cone, sides);
    if (shape == "dome") return Turned(dome, sides);
    if (shape == "wedge") return Wedge();
    // Flat shapes have one front: the quad faces towards -z, the plane upwards.
    if (shape == "quad") mesh.AddQuad({-h, -h, 0}, {-h, h, 0}, {h, h, 0}, {h, -h, 0});
    else if (shape == "plane") mesh.AddQuad({-h, 0, -h}, {-h, 0, h}, {h, 0, h}, {h, 0, -h});
    else return {};
    return mesh;
}

Bounds BoxOf(std::span<const Mesh::Face> faces) {
    if (faces.empty()) return {};
    // Starts at a real corner, because a box started at the origin would always contain the
    // origin.
    Bounds box{faces.front().corners.front(), {}};
    for (auto& face : faces)
        for (auto& corner : face.corners) box.Encapsulate(corner);
    return box;
}

} // namespace

Meshes::Meshes(Resources& resources, const Palette& palette) {
    // The simple shapes are added first, so their names are taken when the data is read.
    for (const char* shape :
         {"box", "ground", "land", "ball", "dome", "capsule", "cylinder", "cone", "wedge", "quad", "plane"})
        Add(shape, *BuiltIn(shape, 10));

    ReadNamed(resources, "meshes", palette, [this](const std::string& name, const Json& json, JsonReader& reader) {
        // This also refuses the names of the simple shapes.
        if (Find(name)) reader.Fail(json, "a second mesh of this name");
        std::vector<MeshPart> parts;
        reader.Read(json, parts);
        Mesh mesh;
        for (auto& part : parts) {
            Mesh piece;
            if (!part.triangles.empty()) {
                if (!part.shape.empty() || part.triangles.size() % 3)
                    reader.Fail(json, "triangles have three corners each, and no shape");
                for (size_t i = 0; i < part.triangles.size(); i += 3)
                    piece.Add(part.triangles[i], part.triangles[i + 1], part.triangles[i + 2]);
            } else if (auto shape = BuiltIn(part.shape, std::max(part.sides, 3))) {
                // Made anew instead of found by name, so that the part's own number of sides
                // counts; fewer than 3 become 3.
                piece = *shape;
            } else if (auto other = Find(part.shape)) {
                // A copy, so the changes below do not reach the stored mesh.
                piece = *other;
            } else {
                reader.Fail(json, Format("there is no shape \"{0}\", and no mesh of this name before it", part.shape));
            }
            for (auto& face : piece.faces) {
                // Without a colour or glow of its own, the part keeps those of its faces.
                if (part.color) face.color = part.color->color;
                if (part.glow) face.glow = part.glow;
                if (part.shape == "box") face.image.reset(); // otherwise each of many boxes would show the image
                for (auto& corner : face.corners) {
                    // The width goes from full at y -0.5 to `taper` at 0.5: with a taper of 0.5, a
                    // corner at y 0 keeps 0.75. This expects a shape of height 1, so it comes
                    // before the size.
                    float narrow = Lerp(1, part.taper, corner.y + 0.5f);
                    // Roughness comes after the size, so it is a length in the mesh and is not
                    // stretched with the part.
                    corner = Shaken(Vector3{corner.x * narrow, corner.y, corner.z * narrow} * part.size, part.rough);
                }
            }
            // Copy `i` stands `i` steps from the first, and all copies have the same rough form.
            // With 0 times nothing is added.
            for (int i = 0; i < part.times; i++) {
                size_t first = mesh.faces.size();
                mesh.Add(piece, Matrix34::Trs(part.at + part.step * static_cast<float>(i), part.turn, Vector3::One()));
                // Each copy gets its own box, made from just the faces added since `first`.
                mesh.parts.push_back(BoxOf(std::span(mesh.faces).subspan(first)));
            }
        }
        Add(name, std::move(mesh));
    });
}

// Gives null for an unknown name. The shared pointer keeps the mesh alive for its user.
std::shared_ptr<const Mesh> Meshes::Find(std::string_view name) const {
    auto found = meshes_.find(name);
    return found == meshes_.end() ? nullptr : found->second;
}

// Works out the boxes last, from the finished faces. A mesh without parts counts as one part, so
// `parts` is never empty here.
void Meshes::Add(const std::string& name, Mesh mesh) {
    mesh.box = BoxOf(mesh.faces);
    if (mesh.parts.empty()) mesh.parts = {mesh.box};
    meshes_[name] = std::make_shared<const Mesh>(std::move(mesh));
}
