/*
 * Sorts the instances of a picture into runs that share a mesh and a few flags, in three lists:
 * solid, transparent and shadow casting. `Build` first finds out how far each instance has to fade
 * to keep the lines of sight free, then tests it against the camera's and the light's planes, and
 * at last orders and appends what is left. The two projection functions make matrices of the kind
 * that those tests expect: by columns, so that the element at `column * 4 + row` belongs to that
 * row and column.
 */
#include "engine/display/world_batch.h"

#include "engine/display/heaven.h"
#include "engine/log/log.h"

namespace {

// The product applies `b` first, then `a`.
Matrix44 Times(const Matrix44& a, const Matrix44& b) {
    Matrix44 result{};
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 4; row++)
            for (int i = 0; i < 4; i++) result[column * 4 + row] += a[i * 4 + row] * b[column * 4 + i];
    return result;
}

// `Matrix34` is indexed by row, then column, so its elements change order here; the added bottom
// row is 0 0 0 1.
Matrix44 Whole(const Matrix34& m) {
    return {m.m[0][0], m.m[1][0], m.m[2][0], 0, m.m[0][1], m.m[1][1], m.m[2][1], 0,
            m.m[0][2], m.m[1][2], m.m[2][2], 0, m.m[0][3], m.m[1][3], m.m[2][3], 1};
}

/// The planes around the visible part of a projection. A point is inside if all are positive. For a light, the nearest
/// and the farthest plane are left out, because things that cast shadows may be far in front of the box.
class Frustum {
public:
    Frustum(const Matrix44& m, bool depth) : count_(depth ? 6 : 4) {
        for (int i = 0; i < count_; i++) {
            float sign = i % 2 ? -1.f : 1.f;
            // Adds a row of the matrix to its last row, or subtracts it: -w <= x <= w becomes w +
            // x >= 0 for plane 0 and w - x >= 0 for plane 1. Planes 2 and 3 do the same for y, 4
            // and 5 for z.
            auto part = [&](int column) { return m[column * 4 + 3] + sign * m[column * 4 + i / 2]; };
            Vector3 normal{part(0), part(1), part(2)};
            float length = normal.Magnitude();
            // With a normal of length 1, the planes give metres, which can be compared with a
            // radius.
            planes_[i] = {normal / length, part(3) / length};
        }
    }
    bool Shows(const Vector3& middle, float radius) const { return ShowsWay(middle, {}, radius); }
    /// Whether a sphere may be visible anywhere on its way.
    bool ShowsWay(const Vector3& from, const Vector3& way, float radius) const {
        // For each plane, the end of the way that lies further inside counts. This may let through
        // a sphere that passes outside a corner, but does not lose one that is visible.
        return std::all_of(planes_, planes_ + count_, [&](auto& plane) {
            return plane.first.Dot(from) + std::max(plane.first.Dot(way), 0.f) + plane.second > -radius;
        });
    }

private:
    std::pair<Vector3, float> planes_[6];
    int count_;
};

float DistanceToLine(const Vector3& point, const Vector3& from, const Vector3& to) {
    Vector3 way = to - from;
    float length = way.SqrMagnitude();
    // A line of length 0 counts as the point `from`.
    return Distance(point, from + way * (length > 0 ? Clamp01((point - from).Dot(way) / length) : 0));
}

/// The pieces of a thing, at their places in the world.
class Parts {
public:
    // Keeps references to the mesh's pieces and to the matrix, so both must outlive this object.
    Parts(const Mesh& mesh, const Matrix34& matrix) : parts_(mesh.parts), matrix_(matrix), inverse_(matrix.Inverse()) {}

    /// 0 inside a piece.
    float Distance(const Vector3& point) const { return DistanceToLine(point, point); }
    /// 0 if the line meets a piece.
    float DistanceToLine(const Vector3& from, const Vector3& to) const {
        // A mesh without pieces is far from everything, and so does not fade.
        float nearest = std::numeric_limits<float>::max();
        for (const Bounds& part : parts_) nearest = std::min(nearest, DistanceToLine(part, from, to));
        return nearest;
    }

private:
    float DistanceToLine(const Bounds& part, const Vector3& from, const Vector3& to) const {
        auto distance = [&](float way) {
            // The nearest point is sought in the mesh's own space, where the piece is an upright
            // box; the offset then goes back to the world, so that scaling counts.
            Vector3 point = inverse_.Point(from + (to - from) * way);
            return matrix_.Direction(point - part.ClosestPoint(point)).Magnitude();
        };
        // Along the line, the distance first shrinks, then grows.
        float first = 0, last = 1;
        // Each step drops a third. After nine, (2/3)^9 or about 0.026 of the line is left: 0.26 m
        // of 10 m.
        for (int i = 0; i < 9; i++) {
            float third = (last - first) / 3;
            if (distance(first + third) < distance(last - third)) last -= third;
            else first += third;
        }
        return distance((first + last) / 2);
    }

    const std::vector<Bounds>& parts_;
    const Matrix34& matrix_;
    Matrix34 inverse_;
};

/// The space that a mesh takes up in the world.
struct Extent {
    // The radius is half the box's diagonal times the largest scale: half sizes of 1, 2, 2 give 3,
    // and a scale of 2 makes it 6.
    Extent(const Mesh& mesh, const Matrix34& matrix)
        : x(matrix.Direction({1, 0, 0})), y(matrix.Direction({0, 1, 0})), z(matrix.Direction({0, 0, 1})),
          half(mesh.box.extents), middle(matrix.Point(mesh.box.center)),
          radius(half.Magnitude() * std::sqrt(std::max({x.SqrMagnitude(), y.SqrMagnitude(), z.SqrMagnitude()}))) {}

    float Top() const { return middle.y + Upwards(); }
    float Bottom() const { return middle.y - Upwards(); }
    /// Whether it is wide and flat. Such an object counts as ground, and casts no shadow.
    bool IsGround() const {
        // These are half sizes: more than 30 m wide both ways and less than 6 m thick, along the
        // thing's own axes.
        return x.Magnitude() * half.x > 15 && z.Magnitude() * half.z > 15 && y.Magnitude() * half.y < 3;
    }

    // `radius` is computed from the members before it, and `Build` unpacks all of them by
    // position, so their order matters.
    Vector3 x, y, z, half, middle;
    float radius;

private:
    // How far the turned box reaches above its middle: each axis adds its upward share.
    float Upwards() const { return std::abs(x.y) * half.x + std::abs(y.y) * half.y + std::abs(z.y) * half.z; }
};

// Distances from a line of sight, and from the eye to things beside it. Up to the first value, a thing fades
// completely; from the second on, it is whole. Both are multiplied by the clearing's radius.
constexpr Vector2 FromLine{0.3f, 1.5f}, FromEye{2.5f, 6};

/// Returns how much of a thing is visible: little on a line of sight, and nothing close to the eye.
float SeenOf(const Parts& thing, float top, const Clearing::Presence& presence, const Clearing& clearing,
             const Vector3& eye) {
    // Beyond this distance a line has no effect, so it is a sufficient start for the minimum.
    float nearest = FromLine.y * clearing.radius;
    for (const Vector3& end : clearing.ends) nearest = std::min(nearest, thing.DistanceToLine(eye, end));
    // A smooth step from 0 to 1. With a radius of 1, a thing 0.9 m from the line gives (0.9 - 0.3)
    // / 1.2 = 0.5, and the curve keeps 0.5.
    auto free = [&](Vector2 range, float distance) {
        float part = Clamp01(InverseLerp(range.x, range.y, distance / clearing.radius));
        return part * part * (3 - 2 * part);
    };
    constexpr float Below = 1; // metres; things that far below the eye do not hide the view
    // 0 for a thing that reaches the height of the eye, 1 for one that ends a metre or more below.
    // The range around the eye shrinks accordingly, from 2.5 to 6 radii down to 0 to 1.
    float low = Clamp01((eye.y - top) / Below);
    Vector2 fromEye = FromEye * (1 - low) + Vector2{0, 1} * low;
    // The line of sight leaves at least `presence.least`; closeness to the eye can take away even
    // that.
    return Lerp(presence.least, presence.most, free(FromLine, nearest)) * free(fromEye, thing.Distance(eye));
}

bool IsNearLine(const Extent& thing, const Vector3& eye, const Vector3& end, const Clearing& clearing) {
    // A cheap test before the pieces are measured. The eye lies on the line, so the larger reach
    // of `FromEye` covers both ways to fade.
    return DistanceToLine(thing.middle, eye, end) < thing.radius + FromEye.y * clearing.radius;
}

} // namespace

Matrix44 ViewProjection(const Picture::View& view, float aspect) {
    // The field of view is the vertical one; the aspect narrows the horizontal scale.
    float zoom = 1 / std::tan(view.fieldOfView * Deg2Rad / 2);
    float near = view.nearDistance, far = view.farDistance;
    // Listed column by column. The 1 copies the depth z into w, so after the division the near
    // distance maps to -1 and the far one to 1.
    Matrix44 projection{zoom / aspect,
                        0,
                        0,
                        0,
                        0,
                        zoom,
                        0,
                        0,
                        0,
                        0,
                        (far + near) / (far - near),
                        1,
                        0,
                        0,
                        -2 * far * near / (far - near),
                        0};
    // The inverse of the camera's pose brings the world into the camera's space.
    return Times(projection, Whole(Matrix34::Trs(view.position, view.rotation, Vector3::One()).Inverse()));
}

Matrix44 ShadowProjection(const Picture::View& view, const Vector3& toLight, int pixels) {
    constexpr float Reach = ShadowReach, Depth = 120; // metres from the middle to the sides
    // The upward direction must not be parallel to the light, so a light from nearly overhead uses
    // another one.
    Quaternion turn =
        Quaternion::LookRotation(-toLight, std::abs(toLight.y) > 0.99f ? Vector3::Forward() : Vector3::Up());
    Vector3 ahead = ProjectOnPlane(view.rotation * Vector3::Forward(), Vector3::Up()).Normalized();
    // The middle lies ahead of the eye by 0.7 of the reach, as less is needed behind it. It is
    // expressed in the light's axes for the rounding below.
    Vector3 middle = turn.Inverse() * (view.position + ahead * (Reach * 0.7f));
    float pixel = 2 * Reach / pixels;
    // Moves the map in steps of whole pixels; otherwise the edges of shadows would flicker as the
    // camera moves.
    middle = {std::floor(middle.x / pixel) * pixel, std::floor(middle.y / pixel) * pixel, middle.z};
    Matrix44 box{1 / Reach, 0, 0, 0, 0, 1 / Reach, 0, 0, 0, 0, 1 / Depth, 0, 0, 0, 0, 1};
    return Times(box, Whole(Matrix34::Trs(turn * middle, turn, Vector3::One()).Inverse()));
}

WorldBatch::Group& WorldBatch::GroupOf(const std::string& name) {
    auto found = groups_.find(name);
    if (found != groups_.end()) return found->second;
    auto mesh = meshes_.Find(name);
    if (!mesh) Log::Warning("[Display] There is no mesh \"{0}\"; a box is shown instead", name);
    // The group is stored even without a mesh of that name, so the warning comes once per name.
    return groups_.emplace(name, Group{mesh ? mesh : meshes_.Find("box"), {}}).first->second;
}

std::vector<Clearing::Presence> WorldBatch::PresenceOfAll(const Picture& picture, const Clearing& clearing) {
    std::vector<Clearing::Presence> all = clearing.presence;
    // Instances that the clearing does not mention get a default presence.
    all.resize(picture.instances.size());
    const Vector3& eye = picture.view.position;
    // A thing may consist of several instances. `seen` collects the lowest visibility among them,
    // `top` their greatest height.
    std::vector<float> seen(clearing.bearers.size(), 1), // of each thing
        top(clearing.bearers.size(), clearing.ground);
    for (size_t i = 0; i < all.size(); i++) {
        if (all[i].least >= all[i].most) continue;
        const Picture::Instance& instance = picture.instances[i];
        const Mesh& mesh = *GroupOf(instance.mesh).mesh;
        Extent extent(mesh, instance.matrix);
        int thing = i < clearing.things.size() ? clearing.things[i] : -1;
        // Comes before the next check, so that parts away from the lines of sight count for the
        // height too.
        if (thing >= 0) top[static_cast<size_t>(thing)] = std::max(top[static_cast<size_t>(thing)], extent.Top());
        auto isNear = [&](const Vector3& end) { return IsNearLine(extent, eye, end, clearing); };
        if (extent.Top() <= clearing.ground || std::ranges::none_of(clearing.ends, isNear)) continue;
        all[i].most = SeenOf({mesh, instance.matrix}, extent.Top(), all[i], clearing, eye);
        if (thing < 0) continue;
        float& whole = seen[static_cast<size_t>(thing)];
        whole = std::min(whole, all[i].most);
    }
    // What stands on a bearer fades at least as much as the bearer.
    for (size_t thing = 0; thing < seen.size(); thing++)
        if (int bearer = clearing.bearers[thing];
            bearer >= 0 && top[thing] > clearing.ground) // otherwise the floor would fade with the porch
            seen[thing] = std::min(seen[thing], seen[static_cast<size_t>(bearer)]);
    // Spreads the result over all instances of a thing, including those skipped above. If a roof
    // has 0.2 and its wall 1, both end at 0.2.
    for (size_t i = 0; i < std::min(all.size(), clearing.things.size()); i++)
        if (int thing = clearing.things[i]; thing >= 0)
            all[i].most = std::min(all[i].most, seen[static_cast<size_t>(thing)]);
    return all;
}

void WorldBatch::Build(const Picture& picture, const Clearing& clearing, const Matrix44& camera, const Matrix44& light,
                       Atlas& atlas, bool withShadows) {
    instances_.clear();
    solid_.clear();
    transparent_.clear();
    shadows_.clear();
    fades_ = false;
    // Groups stay from one call to the next, but look up their mesh again, so a mesh that has
    // turned up since replaces the box.
    for (auto& [name, group] : groups_) {
        group.items.clear();
        if (auto mesh = meshes_.Find(name)) group.mesh = mesh;
    }

    Frustum seen(camera, true), lit(light, false);
    float lowest = std::numeric_limits<float>::max(); // height of the lowest visible thing that may be in a shadow
    // These pointers are kept while `GroupOf` may add groups, so `groups_` must not move its
    // elements.
    std::vector<std::pair<const Group*, Item>> clear;
    auto add = [&](const Picture::Instance& instance, const Clearing::Presence& presence) {
        Group& group = GroupOf(instance.mesh);
        Extent extent(*group.mesh, instance.matrix);
        auto& [x, y, z, half, middle, radius] = extent;
        bool isClear = instance.color.a < 1, isLit = lit.Shows(middle, radius);
        // The values follow the order of the members of `Item`. A negative determinant means a
        // mirrored thing. Casting a shadow depends neither on `visible` nor on the presence: a
        // thing behind the camera or faded away may still throw its shadow into the picture.
        Item item{&instance,
                  presence,
                  Distance(middle, picture.view.position),
                  Distance(middle, picture.view.position) + radius,
                  x.Cross(y).Dot(z) < 0,
                  !instance.image.empty(),
                  presence.most > 0 && seen.Shows(middle, radius),
                  withShadows && !isClear && !extent.IsGround() && instance.castsShadow && isLit,
                  presence.most < 1};
        fades_ |= item.visible && item.fades;
        bool isFarOff = !instance.castsShadow && !extent.IsGround(); // clouds, hills
        // Far-off things are left out, since a hill's deep bottom would make all shadows count as
        // longer.
        if (item.visible && isLit && !isFarOff) lowest = std::min(lowest, extent.Bottom());
        if (!isClear) group.items.push_back(item);
        else if (item.visible) clear.emplace_back(&group, item);
    };
    // Items point into this vector, so it must live until the last `Append`.
    std::vector<Picture::Instance> clouds = CloudsInTheSky(picture);
    std::vector<Clearing::Presence> presence = PresenceOfAll(picture, clearing);
    for (size_t i = 0; i < picture.instances.size(); i++) add(picture.instances[i], presence[i]);
    for (auto& cloud : clouds) add(cloud, {});

    // The third row of the matrix, which yields the depth.
    Vector3 way = Vector3{light[2], light[6], light[10]}.Normalized(); // of the light: depth grows along it
    auto isShadowSeen = [&](const Extent& extent) {
        constexpr float Farthest = 60; // metres
        // The way down to the lowest visible thing. From 5 m above it, with `way.y` at -0.5, a
        // shadow travels 10 m. The lower bound of 0.01 prevents a division by zero when the light
        // is level.
        float length = std::min((extent.Top() - lowest) / std::max(-way.y, 0.01f), Farthest);
        return seen.ShowsWay(extent.middle, way * length, extent.radius);
    };
    // Needs the final `lowest`, and so has to wait until everything is added.
    for (auto& [name, group] : groups_)
        for (Item& item : group.items) item.casts = item.casts && isShadowSeen({*group.mesh, item.instance->matrix});

    // Near things hide much of the rest, which then costs little. So the ground and the hills come last.
    constexpr float Near = 30; // metres
    for (auto& [name, group] : groups_)
        std::stable_sort(group.items.begin(), group.items.end(),
                         [](const Item& a, const Item& b) { return a.end < b.end; });
    // Goes kind by kind within a group, because a change of flags starts a new run. `end` includes
    // the radius: a thing 20 m away with a radius of 15 m counts as far.
    auto collect = [&](std::vector<Run>& runs, bool Item::*wanted) {
        for (bool isFar : {false, true})
            for (auto& [name, group] : groups_)
                for (int kind = 0; kind < 8; kind++)
                    for (const Item& item : group.items)
                        if (item.*wanted && item.Kind() == kind && (item.end > Near) == isFar)
                            Append(runs, group, item, atlas);
    };
    collect(solid_, &Item::visible);
    if (withShadows) collect(shadows_, &Item::casts);
    // Blending needs the farthest first, so this order takes precedence over long runs.
    std::stable_sort(clear.begin(), clear.end(),
                     [](auto& a, auto& b) { return a.second.distance > b.second.distance; });
    for (auto& [group, item] : clear) Append(transparent_, *group, item, atlas);
}

void WorldBatch::Append(std::vector<Run>& runs, const Group& group, const Item& item, Atlas& atlas) {
    // A run covers neighbouring elements of `instances_`, which the three lists share. Each list
    // must therefore be filled completely before the next; mixed calls would put foreign instances
    // into a run.
    if (runs.empty() || runs.back().mesh != group.mesh || runs.back().mirrored != item.mirrored ||
        runs.back().hasImage != item.hasImage || runs.back().fades != item.fades)
        runs.push_back({group.mesh, instances_.size(), 0, item.mirrored, item.hasImage, item.fades});
    runs.back().count++;
    const Picture::Instance& from = *item.instance;
    // Without an image, the part shrinks to a single point of the atlas.
    Rect image =
        from.image.empty() ? Rect{atlas.Nothing().x, atlas.Nothing().y, 0, 0} : atlas.Image(from.image, 128).Part();
    instances_.push_back(
        {from.matrix, from.color, from.glow, from.blink, item.presence, image, from.isAtHand ? 1.f : 0.f});
}
