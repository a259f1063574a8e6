/*
 * Sorts the parts of a `Sight` into lists of faces and quads, ready for painting. `Clear` has to
 * come first, because it stores the two projections that `Add` works with and prepares the lists
 * for their sizes. Shadows, solid things and glass go through `PlaceFaces`, which cuts their faces
 * and drops what is not visible; `FindFaces` adds colours and images for the screen. Plants and
 * particles become quads in `AddParticle`. `corners_` is overwritten for each shape, so calls of
 * `Add` on one object must not overlap.
 */
#include "engine/display/painter/finds.h"

namespace {

uint32_t Bytes(float a, float b, float c, float d) {
    auto byte = [](float part) { return static_cast<uint32_t>(Clamp01(part) * 255 + 0.5f); };
    return byte(a) | byte(b) << 8 | byte(c) << 16 | byte(d) << 24;
}

float At(const Projection::Row& row, const Vector3& p) { return row[0] * p.x + row[1] * p.y + row[2] * p.z + row[3]; }

/// What the faces of a thing look like, with the rules of `WorldVertex` for graphics cards.
class Look {
public:
    Look(const WorldBatch::Instance& instance, float turn) : instance_(instance) {
        const auto& m = instance.matrix.m;
        Vector3 x{m[0][0], m[1][0], m[2][0]}, y{m[0][1], m[1][1], m[2][1]}, z{m[0][2], m[1][2], m[2][2]};
        // These are the columns of the matrix for normals, which stay upright on their faces even
        // if the thing is stretched. In a mirrored thing the cross products point inwards, and a
        // `turn` of -1 corrects that.
        x_ = y.Cross(z) * turn;
        y_ = z.Cross(x) * turn;
        z_ = x.Cross(y) * turn;
    }
    uint32_t Own(const Color& color) const {
        // A glow above 1 hides the mesh's own colours, but keeps some of the difference between bright and dark parts,
        // such as boards and the gaps between them.
        float grey = 0.55f + 0.45f * std::max({color.r, color.g, color.b}), part = Clamp01(instance_.glow - 1);
        const Color& tint = instance_.color;
        return Bytes((color.r + (grey - color.r) * part) * tint.r, (color.g + (grey - color.g) * part) * tint.g,
                     (color.b + (grey - color.b) * part) * tint.b, std::max(color.a, instance_.glow));
    }
    uint32_t Facing(const Vector3& normal) const {
        Vector3 way = x_ * normal.x + y_ * normal.y + z_ * normal.z;
        // The offset keeps all parts positive for `Bytes`: -0.498 + 0.502 gives byte 1, 0 gives
        // 128, and 0.498 gives 255.
        way *= 0.498f / way.Magnitude();
        return Bytes(way.x + 0.502f, way.y + 0.502f, way.z + 0.502f, instance_.blink);
    }

private:
    const WorldBatch::Instance& instance_;
    Vector3 x_, y_, z_;
};

/// Returns the points whose middles are within these limits. If there are none, the cover ends before it begins.
Cover CoverOf(float left, float right, float bottom, float top, const Projection& on) {
    // A point counts if its middle, at a half, is inside: 2.3 to 5.4 covers points 2 to 4, while
    // 2.6 to 3.4 gives 3 to 2, which is empty. Clamping comes before the conversion, as huge
    // values would not fit into an int.
    auto point = [](float at, int end) {
        return static_cast<int>(std::clamp(at, 0.f, static_cast<float>(end)) + 0.5f);
    };
    auto number = [](int at) { return static_cast<int16_t>(at); };
    return {number(point(left, on.width)), number(point(right, on.width) - 1), number(point(bottom, on.height)),
            number(point(top, on.height) - 1)};
}
bool IsEmpty(const Cover& cover) { return cover.left > cover.right || cover.bottom > cover.top; }

using Wide = std::array<double, 3>;
// For two corners as (x, y, away), this is the line through them on the screen: its `Dot` with a
// point (x, y, 1) is 0 on the line and has opposite signs on its two sides.
Wide Cross(const Wide& a, const Wide& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
double Dot(const Wide& a, const Wide& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
Plane PlaneOf(const Wide& a, double by) {
    return {static_cast<float>(a[0] * by), static_cast<float>(a[1] * by), static_cast<float>(a[2] * by)};
}

} // namespace

Projection Projection::ToScreen(const Sight& sight, int width, int height) {
    Projection p{{}, {}, {}, {0, 0, 0, 1}, sight.view.nearDistance, width, height};
    const Matrix44& m = sight.camera;
    for (size_t i = 0; i < 4; i++) {
        p.away[i] = m[4 * i + 3];
        p.x[i] = (m[4 * i] + p.away[i]) * 0.5f * static_cast<float>(width);
        p.y[i] = (m[4 * i + 1] + p.away[i]) * 0.5f * static_cast<float>(height);
    }
    return p;
}

Projection Projection::ToShadows(const Matrix44& m) {
    // The sun's rays are parallel, so `away` is a constant 1 and nothing lies before `nearest`.
    // The loop also reads `away` as the 1 to add: depth -1 becomes `Steps`, and depth 1 becomes 0.
    Projection p{{}, {}, {0, 0, 0, 1}, {}, 0, ShadowMap::Side, ShadowMap::Side};
    constexpr float Half = ShadowMap::Side / 2.f;
    for (size_t i = 0; i < 4; i++) {
        p.x[i] = (m[4 * i] + p.away[i]) * Half;
        p.y[i] = (m[4 * i + 1] + p.away[i]) * Half;
        p.near[i] = (p.away[i] - m[4 * i + 2]) * ShadowMap::Steps / 2;
    }
    return p;
}

void Finds::Clear(const Projection& toScreen, const Projection& toShadows) {
    toScreen_ = toScreen;
    toShadows_ = toShadows;
    shadows.Clear(toShadows);
    faces.Clear(toScreen);
    solid.Clear(toScreen);
    glass.Clear(toScreen);
    fading.Clear(toScreen);
    plants.Clear(toScreen);
    particles.Clear(toScreen);
}

void Finds::Add(const Sight& sight, const WorldPart& part) {
    const auto& instances = sight.batch.Instances();
    switch (part.kind) {
    case WorldPart::Shadow: return AddShadow(part, instances[part.first]);
    case WorldPart::Solid: return AddSolid(part, instances[part.first]);
    case WorldPart::Glass: return AddGlass(part, instances[part.first]);
    case WorldPart::Plants:
    case WorldPart::Particles:
        // For these two kinds, `first` and `end` count corners instead of instances. The range
        // must consist of whole groups of four, as `AddParticle` reads all four.
        for (size_t corner = part.first; corner < part.end; corner += 4)
            AddParticle(&sight.particles[corner], sight.view.position,
                        part.kind == WorldPart::Plants ? plants : particles);
    }
}

void Finds::PlaceCorners(const Shape& shape, const Matrix34& matrix, const Projection& on, float nearer) {
    auto row = [&](const Projection::Row& r) {
        Projection::Row all{0, 0, 0, r[3]};
        for (size_t i = 0; i < 4; i++)
            for (size_t j = 0; j < 3; j++) all[i] += r[j] * matrix.m[j][i];
        return all;
    };
    auto x = row(on.x), y = row(on.y), away = row(on.away), near = row(on.near);
    corners_.clear();
    for (const Vector3& p : shape.corners) {
        Corner corner{At(x, p), At(y, p), At(away, p), At(near, p) * nearer, 0, 0, {}};
        // For a corner at or behind the eye these quotients mean nothing. `PlaceFaces` passes on
        // only corners at `nearest` or beyond, and calculates them anew where it cuts.
        corner.atX = corner.x / corner.away;
        corner.atY = corner.y / corner.away;
        corners_.push_back(corner);
    }
}

/// A face, or the part of it that is in front of the eye.
struct Finds::Placed {
    // The corners point into `corners_` or to local copies in `PlaceFaces`, so a `Placed` is valid
    // only during the call of `found`.
    const Shape::Face& from;
    std::array<const Corner*, 3> corners;
    Wide parts[3]{}; // the weight of each corner at a point of the screen, divided by the distance there
    Face face{};

    /// A value that changes evenly over the face, from one corner to the others.
    Plane Between(float a, float b, float c) const {
        // At corner `a`, the first weight is 1 / `a->away` and the other two are 0. The plane
        // therefore yields the value divided by the distance, which is even over the screen,
        // unlike the value itself.
        Wide all;
        for (size_t i = 0; i < 3; i++) all[i] = parts[0][i] * a + parts[1][i] * b + parts[2][i] * c;
        return PlaneOf(all, 1);
    }
    /// False if no part of it is visible.
    bool Place(const Projection& on, float turn) {
        const auto& [a, b, c] = corners;
        // Seen from in front of the face, the corners run clockwise.
        if (((b->atX - a->atX) * (c->atY - a->atY) - (c->atX - a->atX) * (b->atY - a->atY)) * turn >= 0) return false;
        // Given a list, `std::minmax` returns copies, so these names do not refer to temporaries.
        auto [left, right] = std::minmax({a->atX, b->atX, c->atX});
        auto [bottom, top] = std::minmax({a->atY, b->atY, c->atY});
        face.cover = CoverOf(left, right, bottom, top, on);
        if (IsEmpty(face.cover)) return false;
        // Neighbouring faces calculate their shared edge from the same corners, so that no point between them is left
        // out.
        auto wide = [](const Corner* corner) { return Wide{corner->x, corner->y, corner->away}; };
        Wide edges[] = {Cross(wide(b), wide(c)), Cross(wide(c), wide(a)), Cross(wide(a), wide(b))};
        double size = Dot(edges[0], wide(a));
        // A face seen exactly from its edge has size 0 and must leave here, before the division by
        // `size`. For the others the sign is known, and `-turn` makes the edges positive inside.
        if (size * turn >= 0) return false;
        for (size_t i = 0; i < 3; i++) {
            face.edges[i] = PlaneOf(edges[i], -turn);
            for (size_t j = 0; j < 3; j++) parts[i][j] = edges[i][j] / size;
        }
        face.nearness = Between(a->near, b->near, c->near);
        return true;
    }
};

template <class Found>
void Finds::PlaceFaces(const Shape& shape, const Matrix34& matrix, const Projection& on, float turn, float nearer,
                       Found&& found) {
    auto place = [&](const Shape::Face& from, const Corner& a, const Corner& b, const Corner& c) {
        Placed placed{from, {&a, &b, &c}};
        if (placed.Place(on, turn)) found(placed);
    };
    PlaceCorners(shape, matrix, on, nearer);
    for (const Shape::Face& face : shape.faces) {
        const Corner &a = corners_[face.corners[0]], &b = corners_[face.corners[1]], &c = corners_[face.corners[2]];
        // Faces with an image take the longer way even if nothing is cut, because the corners in
        // `corners_` are shared between faces and carry no image positions. Copies receive them
        // instead.
        if (!face.image && std::min({a.away, b.away, c.away}) >= on.nearest) {
            place(face, a, b, c);
            continue;
        }
        std::array<Corner, 3> all{a, b, c};
        for (size_t i = 0; face.image && i < 3; i++) all[i].image = (*face.image)[i];
        std::array<Corner, 4> kept;
        size_t count = 0;
        for (size_t i = 0; i < 3; i++) {
            const Corner &one = all[i], &next = all[(i + 1) % 3];
            bool isKept = one.away >= on.nearest;
            if (isKept) kept[count++] = one;
            if (isKept == (next.away >= on.nearest)) continue;
            // The cut is made before the division by distance, where values change evenly along an
            // edge. From 0.3 to -0.1 with `nearest` 0.1, it lies at -0.2 / -0.4 = 0.5.
            float part = (on.nearest - one.away) / (next.away - one.away);
            auto cut = [&](auto a, auto b) { return a + (b - a) * part; };
            float x = cut(one.x, next.x), y = cut(one.y, next.y), away = on.nearest;
            kept[count++] = {x, y, away, cut(one.near, next.near), x / away, y / away, cut(one.image, next.image)};
        }
        // One corner in front leaves a triangle, two leave four corners and so two triangles. With
        // none, `count` is 0 and nothing is placed. The order around the face is kept, which
        // `Place` relies on.
        for (size_t i = 2; i < count; i++) place(face, kept[0], kept[i - 1], kept[i]);
    }
}

void Finds::AddShadow(const WorldPart& part, const WorldBatch::Instance& instance) {
    PlaceFaces(*part.shape, instance.matrix, toShadows_, part.run->mirrored ? -1.f : 1.f, 1, [&](Placed& placed) {
        // A little farther from the sun, as the face would otherwise be in its own shadow.
        Plane& near = placed.face.nearness;
        // Moving one point across and one up changes the nearness by at most twice the steeper
        // slope, and 1 is added for flat faces. Slopes of 0.5 and -2 move the face back by 5.
        near.c -= 2 * std::max(std::abs(near.a), std::abs(near.b)) + 1;
        shadows.Add(placed.face, placed.face.cover, placed.face.edges);
    });
}

/// Passes each face to `found`, always as a `SheerFace`. For most faces, only its member `face` is needed.
template <class Found>
void Finds::FindFaces(const WorldPart& part, const WorldBatch::Instance& instance, Found&& found) {
    float turn = part.run->mirrored ? -1.f : 1.f, nearer = instance.isAtHand > 0 ? AtHand : 1;
    Look look(instance, turn);
    PlaceFaces(*part.shape, instance.matrix, toScreen_, turn, nearer, [&](Placed& placed) {
        placed.face.own = look.Own(placed.from.color);
        placed.face.facing = look.Facing(placed.from.normal);
        SheerFace sheer{.face = placed.face,
                        .hasImage = placed.from.image && instance.image.width > 0,
                        .alpha = instance.color.a,
                        .solid = instance.presence.most};
        if (sheer.hasImage) {
            const Rect& image = instance.image;
            // Image positions are not even over the screen, but position * near / distance is, and
            // dividing by `nearness` gives the position back. Halfway on the screen between 0 at
            // distance 1 and 1 at distance 3, that is (1/6) / (2/3) = 0.25.
            auto plane = [&](auto place) {
                const auto& [a, b, c] = placed.corners;
                return placed.Between(place(*a) * a->near, place(*b) * b->near, place(*c) * c->near);
            };
            sheer.imageX = plane([&](const Corner& corner) { return image.x + corner.image.x * image.width; });
            sheer.imageY = plane([&](const Corner& corner) { return image.y + corner.image.y * image.height; });
        }
        found(sheer);
    });
}

void Finds::AddSolid(const WorldPart& part, const WorldBatch::Instance& instance) {
    // Things that do not fade are whole whatever their presence. A fading one counts as whole
    // above `Solid.from`, goes to `fading` between the two limits, with or without an image, and
    // is left out at `Fading.from` or below.
    bool isWhole = !part.run->fades || instance.presence.most > Solid.from;
    if (!isWhole && instance.presence.most <= Fading.from) return;
    FindFaces(part, instance, [&](const SheerFace& sheer) {
        const Face& face = sheer.face;
        if (!isWhole) fading.Add(sheer, face.cover, face.edges);
        else if (sheer.hasImage) solid.Add(sheer, face.cover, face.edges);
        else faces.Add(face, face.cover, face.edges);
    });
}

void Finds::AddGlass(const WorldPart& part, const WorldBatch::Instance& instance) {
    FindFaces(part, instance, [&](const SheerFace& sheer) { glass.Add(sheer, sheer.face.cover, sheer.face.edges); });
}

void Finds::AddParticle(const Sight::ParticleCorner* corners, const Vector3& eye, Sorted<Quad>& to) {
    const auto &low = corners[0], &left = corners[1], &high = corners[2], &right = corners[3];
    // The corners go around a parallelogram, so `middle` plus or minus `across` and `up` reaches
    // all four: `low` is `middle - across - up`.
    Vector3 middle = (low.place + high.place) / 2, across = (right.place - low.place) / 2,
            up = (left.place - low.place) / 2;
    float least[2] = {1e9f, 1e9f}, most[2] = {-1e9f, -1e9f}, nearest = 1e9f;
    for (int i = 0; i < 4; i++) {
        float away = At(toScreen_.away, corners[i].place);
        nearest = std::min(nearest, away);
        float at[] = {At(toScreen_.x, corners[i].place) / away, At(toScreen_.y, corners[i].place) / away};
        for (int j = 0; j < 2; j++) {
            least[j] = std::min(least[j], at[j]);
            most[j] = std::max(most[j], at[j]);
        }
    }
    // With a corner before `nearest`, the limits found by dividing are useless. The huge numbers
    // below are clamped to the size of the screen.
    bool isBeside = nearest < toScreen_.nearest; // the particle may cover the whole screen
    Cover cover =
        isBeside ? CoverOf(0, 1e9f, 0, 1e9f, toScreen_) : CoverOf(least[0], most[0], least[1], most[1], toScreen_);
    if (IsEmpty(cover)) return;

    auto wide = [&](const Vector3& way, bool isPlace) {
        // A direction must not be moved along with the origin, so the constant of the row is taken
        // out again.
        auto part = [&](const Projection::Row& row) { return At(row, way) - (isPlace ? 0 : row[3]); };
        return Wide{part(toScreen_.x), part(toScreen_.y), part(toScreen_.away)};
    };
    // At a screen point, the three planes below give u / distance, v / distance and 1 / distance,
    // where the place is `middle + across * u + up * v`. Dividing the first two by the third
    // yields u and v, which run from -1 to 1 within the quad.
    Wide x = wide(across, false), y = wide(up, false), place = wide(middle, true), flat = Cross(y, place);
    double size = Dot(x, flat);
    // Seen exactly from its edge, the quad has no area, and the planes would divide by 0.
    if (size == 0) return;
    uint32_t color;
    std::memcpy(&color, low.color.data(), sizeof color);
    // The image position is `image` plus `half` times u or v: from 0.2 to 0.6, the middle is 0.4
    // and the half 0.2, so -1 leads back to 0.2.
    Vector2 image = (low.image + high.image) / 2, half = (high.image - low.image) / 2;
    to.Add({PlaneOf(flat, 1 / size),
            PlaneOf(Cross(place, x), 1 / size),
            PlaneOf(Cross(x, y), 1 / size),
            {image.x, image.y, half.x, half.y},
            {low.middle - eye, high.middle - eye},
            {color, color},
            low.lit,
            cover},
           cover);
}
