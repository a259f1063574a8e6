/*
 * Turns meshes into faces on a screen or a shadow map and lists them by tile. `Begin` must come
 * first, since it sizes the tiles that are indexed later. `Add` places the shared corners of a
 * shape once in `corners_`, cuts its faces at `nearest` and hands the rest to `AddFace`. That
 * drops faces that are turned away or cover no point, describes the others by planes over the
 * screen, and lets `Sort` put their numbers into the tiles.
 */
#include "engine/display/painter/faces.h"

Projection Projection::Of(const Matrix44& m, float nearest, int width, int height) {
    Projection p{.nearest = nearest};
    for (int i = 0; i < 4; i++) {
        p.away[i] = m[4 * i + 3];
        // Before this, a place in the picture lies between -`away` and `away`. Adding `away` and
        // halving makes that 0 to `width` after the division by `away`: the centre of 800 points
        // comes to 400.
        p.x[i] = (m[4 * i] + p.away[i]) * 0.5f * static_cast<float>(width);
        p.y[i] = (m[4 * i + 1] + p.away[i]) * 0.5f * static_cast<float>(height);
    }
    // Divided by `away`, the constant 1 becomes 1 / distance, which is larger for nearer places
    // and changes evenly over the screen.
    p.near = {0, 0, 0, 1};
    return p;
}

Projection Projection::OfShadows(const Matrix44& m, int side) {
    Projection p;
    float half = 0.5f * static_cast<float>(side);
    for (int i = 0; i < 4; i++) {
        float one = i == 3 ? 1.f : 0.f;
        p.x[i] = (m[4 * i] + one) * half;
        p.y[i] = (m[4 * i + 1] + one) * half;
        p.near[i] = (one - m[4 * i + 2]) * 0.5f * 65535;
        // `away` is 1 everywhere, so the division changes nothing, and with `nearest` at 0 no face
        // is cut. Nearness runs from 65535 at depth -1 down to 0 at depth 1.
        p.away[i] = one;
    }
    return p;
}

Shape::Shape(std::shared_ptr<const Mesh> source) : mesh(std::move(source)) {
    std::map<std::array<float, 3>, uint32_t> known;
    for (const Mesh::Face& from : mesh->faces) {
        Face face{{}, (from.corners[1] - from.corners[0]).Cross(from.corners[2] - from.corners[0]).Normalized(), from.color.WithAlpha(from.glow)};
        for (int i = 0; i < 3; i++) {
            const Vector3& p = from.corners[i];
            // Corners are shared only if all three coordinates are equal. A box of 12 triangles
            // thus keeps 8 corners instead of 36.
            auto [place, isNew] = known.try_emplace({p.x, p.y, p.z}, static_cast<uint32_t>(corners.size()));
            if (isNew) corners.push_back(p);
            face.corners[i] = place->second;
        }
        faces.push_back(face);
    }
}

void Faces::Begin(int width, int height) {
    width_ = width, height_ = height;
    across_ = (width + Tile::Width - 1) / Tile::Width;
    tiles_.resize(static_cast<size_t>(across_ * ((height + Tile::Height - 1) / Tile::Height)));
    for (auto& tile : tiles_) tile.clear();
    faces_.clear();
}

static uint32_t Bytes(float a, float b, float c, float d) {
    auto byte = [](float part) { return static_cast<uint32_t>(Clamp01(part) * 255 + 0.5f); };
    return byte(a) | byte(b) << 8 | byte(c) << 16 | byte(d) << 24;
}

void Faces::Add(const Shape& shape, const WorldBatch::Instance& instance, bool mirrored, const Projection& projection, bool hasLook) {
    const auto& m = instance.matrix.m;
    auto row = [&](const Projection::Row& r) {
        Projection::Row all;
        for (int i = 0; i < 4; i++) all[i] = r[0] * m[0][i] + r[1] * m[1][i] + r[2] * m[2][i] + (i == 3 ? r[3] : 0);
        return all;
    };
    Projection::Row x = row(projection.x), y = row(projection.y), away = row(projection.away), near = row(projection.near);
    if (instance.isAtHand > 0) near[3] = AtHand;
    auto at = [](const Projection::Row& r, const Vector3& p) { return r[0] * p.x + r[1] * p.y + r[2] * p.z + r[3]; };
    corners_.clear();
    for (const Vector3& p : shape.corners) {
        float distance = at(away, p), part = 1 / distance, atX = at(x, p), atY = at(y, p);
        corners_.push_back({atX, atY, distance, at(near, p), atX * part, atY * part});
    }

    // Cross products of the matrix columns keep normals upright on their faces under uneven
    // scaling: with x doubled, `nx` stays 1 long while `ny` and `nz` become 2 long. Mirroring
    // reverses cross products, which `flip` undoes.
    Vector3 ax{m[0][0], m[1][0], m[2][0]}, ay{m[0][1], m[1][1], m[2][1]}, az{m[0][2], m[1][2], m[2][2]};
    float flip = mirrored ? -1.f : 1.f;
    Vector3 nx = ay.Cross(az) * flip, ny = az.Cross(ax) * flip, nz = ax.Cross(ay) * flip;
    const Color& tint = instance.color;
    for (const Shape::Face& from : shape.faces) {
        auto look = [&](Face& face) {
            if (!hasLook) return;
            // A glow above 1 outshines the mesh's own colours; boards can still be told from gaps.
            float grey = 0.55f + 0.45f * std::max({from.color.r, from.color.g, from.color.b}), part = Clamp01(instance.glow - 1);
            auto seen = [&](float own, float tinted) { return (own + (grey - own) * part) * tinted; };
            face.own = Bytes(seen(from.color.r, tint.r), seen(from.color.g, tint.g), seen(from.color.b, tint.b), std::max(from.color.a, instance.glow));
            Vector3 n = nx * from.normal.x + ny * from.normal.y + nz * from.normal.z;
            // With a length of 0.498 around 0.502, a part of -1, 0 or 1 becomes the byte 1, 128 or
            // 255, so that both directions have 127 steps.
            n *= 0.498f / n.Magnitude();
            face.facing = Bytes(n.x + 0.502f, n.y + 0.502f, n.z + 0.502f, instance.blink);
        };
        const Corner &a = corners_[from.corners[0]], &b = corners_[from.corners[1]], &c = corners_[from.corners[2]];
        if (std::min({a.away, b.away, c.away}) >= projection.nearest) {
            AddFace(a, b, c, flip, !hasLook, look);
            continue;
        }
        if (std::max({a.away, b.away, c.away}) < projection.nearest) continue;
        std::array<Corner, 4> kept;
        size_t count = 0;
        const Corner* all[] = {&a, &b, &c};
        for (int i = 0; i < 3; i++) {
            const Corner &from = *all[i], &to = *all[(i + 1) % 3];
            if (from.away >= projection.nearest) kept[count++] = from;
            if ((from.away >= projection.nearest) == (to.away >= projection.nearest)) continue;
            // The two distances lie on different sides of `nearest`, so the divisor is not 0. From
            // 0.4 to 0 with `nearest` 0.1, the cut is at -0.3 / -0.4 = 0.75 of the way.
            float part = (projection.nearest - from.away) / (to.away - from.away);
            auto between = [&](float Corner::*which) { return from.*which + (to.*which - from.*which) * part; };
            Corner cut{between(&Corner::x), between(&Corner::y), projection.nearest, between(&Corner::near), 0, 0};
            cut.atX = cut.x / cut.away, cut.atY = cut.y / cut.away;
            kept[count++] = cut;
        }
        for (size_t i = 2; i < count; i++) AddFace(kept[0], kept[i - 1], kept[i], flip, !hasLook, look);
    }
}

template <class Look>
void Faces::AddFace(const Corner& a, const Corner& b, const Corner& c, float flip, bool hasSlope, Look&& look) {
    // Corners run clockwise for who looks at the face.
    if (((b.atX - a.atX) * (c.atY - a.atY) - (c.atX - a.atX) * (b.atY - a.atY)) * flip >= 0) return;
    // Between these lie the middles of the points that it may cover.
    auto point = [](float at, int end) { return static_cast<int>(std::clamp(at, 0.f, static_cast<float>(end)) + 0.5f); };
    int left = point(std::min({a.atX, b.atX, c.atX}), width_), right = point(std::max({a.atX, b.atX, c.atX}), width_),
        bottom = point(std::min({a.atY, b.atY, c.atY}), height_), top = point(std::max({a.atY, b.atY, c.atY}), height_);
    if (left >= right || bottom >= top) return;

    // Neighbours work out the same edge from the same corners, so that no point between them is left out.
    using Wide = std::array<double, 3>;
    auto edge = [](const Corner& from, const Corner& to) -> Wide {
        double x0 = from.x, y0 = from.y, w0 = from.away, x1 = to.x, y1 = to.y, w1 = to.away;
        return {y0 * w1 - w0 * y1, w0 * x1 - x0 * w1, x0 * y1 - y0 * x1};
    };
    Wide edges[] = {edge(b, c), edge(c, a), edge(a, b)};
    double size = edges[0][0] * a.x + edges[0][1] * a.y + edges[0][2] * a.away;
    // `size` is the determinant of the three corners. Leaving at 0 also protects the division
    // below, and the known sign lets `-flip` make all edges positive inside the face.
    if (size * flip >= 0) return;
    Face face;
    auto plane = [](const Wide& e, double by) {
        return Plane{static_cast<float>(e[0] * by), static_cast<float>(e[1] * by), static_cast<float>(e[2] * by)};
    };
    Wide near;
    for (int i = 0; i < 3; i++) near[i] = (edges[0][i] * a.near + edges[1][i] * b.near + edges[2][i] * c.near) / size;
    for (int i = 0; i < 3; i++) face.edges[i] = plane(edges[i], -flip);
    face.nearness = plane(near, 1);
    if (hasSlope) face.nearness.c -= 2 * std::max(std::abs(face.nearness.a), std::abs(face.nearness.b)) + 1;
    face.left = static_cast<int16_t>(left), face.right = static_cast<int16_t>(right - 1);
    face.bottom = static_cast<int16_t>(bottom), face.top = static_cast<int16_t>(top - 1);
    look(face);
    Sort(face);
}

void Faces::Sort(const Face& face) {
    auto number = static_cast<uint32_t>(faces_.size());
    faces_.push_back(face);
    int left = face.left / Tile::Width, right = face.right / Tile::Width, bottom = face.bottom / Tile::Height, top = face.top / Tile::Height;
    bool isWide = left < right && bottom < top;
    for (int y = bottom; y <= top; y++)
        for (int x = left; x <= right; x++) {
            // A face within one row or column of tiles crosses all of them anyway. Only a face
            // that is wide both ways can miss some tiles of its rectangle, so only then are the
            // edges tested.
            if (isWide) {
                auto misses = [&](const Plane& edge) { // also with the corner that lies farthest inside
                    return edge.a * static_cast<float>((x + (edge.a > 0)) * Tile::Width) + edge.b * static_cast<float>((y + (edge.b > 0)) * Tile::Height) + edge.c < 0;
                };
                if (misses(face.edges[0]) || misses(face.edges[1]) || misses(face.edges[2])) continue;
            }
            tiles_[static_cast<size_t>(y * across_ + x)].push_back(number);
        }
}
