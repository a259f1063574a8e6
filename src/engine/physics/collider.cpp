/*
 * Turns the sizes of collider components into Bullet shapes and world bounds, and keeps physics
 * and navigation informed. Setters store a value and then call `Changed`, which reaches both
 * systems only while the collider is active. The scale of the object goes into each shape as it is
 * made, so `MakeShape` and `Bounds` have to treat scale alike. Trigger events take the other path,
 * from physics through `Tell` to the components and listeners.
 */
#include "engine/physics/collider.h"

#include "engine/engine.h"
#include "engine/math/geometry.h"
#include "engine/physics/world.h"

namespace {

Vector3 Abs(const Vector3& v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

/// Returns the box along the axes around a rotated box.
Bounds Turned(const Matrix34& world, const Vector3& center, const Vector3& extents) {
    // Turns each half edge and adds up the sizes of their parts, which gives the furthest corner
    // along each axis. Half edges of 2 and 1 turned by 45 degrees reach (2 + 1) * 0.71 = 2.1.
    Vector3 x = world.Direction({extents.x, 0, 0}), y = world.Direction({0, extents.y, 0}),
            z = world.Direction({0, 0, extents.z});
    return {world.Point(center), Abs(x) + Abs(y) + Abs(z)};
}

/// The side of a square with the same area as a circle of radius 1.
constexpr float Rounded = 1.77f;

/// Owns the triangles that Bullet reads.
struct Triangles {
    btTriangleMesh mesh;

    Triangles(const std::vector<Vector3>& corners, const Vector3& scale) {
        // An odd number of negative scales reverses the order of the corners and so the solid
        // side. Swapping the last two corners of each triangle restores it.
        bool mirrored = scale.x * scale.y * scale.z < 0;
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            mesh.addTriangle(ToBullet(corners[i] * scale), ToBullet(corners[i + (mirrored ? 2 : 1)] * scale),
                             ToBullet(corners[i + (mirrored ? 1 : 2)] * scale));
    }
};
// `Triangles` has to be the first base: it is built before the Bullet shape reads `mesh`, and
// destroyed after it.
struct MeshShape final : private Triangles, public btBvhTriangleMeshShape {
    MeshShape(const std::vector<Vector3>& corners, const Vector3& scale)
        : Triangles(corners, scale), btBvhTriangleMeshShape(&mesh, true) {}
};

} // namespace

// --- all colliders ---

void Collider::OnEnabled() {
    GetEngine().physics.Add(*this);
    GetEngine().navigation.Add(*this);
}

void Collider::OnDisabled() {
    GetEngine().physics.Remove(*this);
    GetEngine().navigation.Remove(*this);
}

void Collider::Changed() {
    if (!solid_) return;
    GetEngine().physics.Changed(*this);
    GetEngine().navigation.Changed(*this);
}

void Collider::IsTrigger(bool trigger) {
    isTrigger_ = trigger;
    Changed();
}

void Collider::Center(const Vector3& center) {
    center_ = center;
    Changed();
}

// The stored call holds only a reference, so the listener must outlive it.
Subscription Collider::Listen(ITriggerListener& listener) {
    return listeners_.Add([&listener](Touching touching, Collider& other) { Tell(listener, touching, other); });
}

void Collider::Tell(Touching touching, Collider& other) {
    auto& components = GetObject().Components();
    // Counts by index and reads the size anew, because a callback may add components, which would
    // invalidate iterators.
    for (size_t i = 0; i < components.size(); i++)
        if (auto* listener =
                components[i]->IsDestroyed() ? nullptr : dynamic_cast<ITriggerListener*>(components[i].get()))
            FrameLoop::Guarded([&] { Tell(*listener, touching, other); });
    listeners_.ForEach([&](auto& call) { FrameLoop::Guarded([&] { call(touching, other); }); });
}

void Collider::Tell(ITriggerListener& listener, Touching touching, Collider& other) {
    if (touching == Touching::Enter) listener.OnTriggerEnter(other);
    else if (touching == Touching::Stay) listener.OnTriggerStay(other);
    else listener.OnTriggerExit(other);
}

// --- shapes ---

REGISTER_COMPONENT(BoxCollider)

void BoxCollider::Size(const Vector3& size) {
    size_ = size;
    Changed();
}

std::optional<Matrix34> BoxCollider::AsBox() const {
    return GetTransform().World() * Matrix34::Trs(Center(), {}, size_);
}

Bounds BoxCollider::Bounds() const { return Turned(GetTransform().World(), Center(), size_ / 2); }

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(const Vector3& scale) const {
    return std::make_unique<btBoxShape>(ToBullet(Abs(size_ * scale) / 2));
}

REGISTER_COMPONENT(SphereCollider)

void SphereCollider::Radius(float radius) {
    radius_ = radius;
    Changed();
}

std::optional<Matrix34> SphereCollider::AsBox() const {
    return GetTransform().World() * Matrix34::Trs(Center(), {}, Vector3::One() * (radius_ * Rounded));
}

Bounds SphereCollider::Bounds() const {
    // A sphere cannot be stretched, so the largest scale counts: radius 0.5 with scale (1, 2, 1)
    // gives 1.
    Vector3 scale = Abs(GetTransform().LossyScale());
    return {GetTransform().TransformPoint(Center()),
            Vector3::One() * (radius_ * std::max({scale.x, scale.y, scale.z}))};
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(const Vector3& scale) const {
    Vector3 s = Abs(scale);
    return std::make_unique<btSphereShape>(radius_ * std::max({s.x, s.y, s.z}));
}

REGISTER_COMPONENT(CapsuleCollider)

void CapsuleCollider::Radius(float radius) {
    radius_ = radius;
    Changed();
}

void CapsuleCollider::Height(float height) {
    height_ = height;
    Changed();
}

std::optional<Matrix34> CapsuleCollider::AsBox() const {
    return GetTransform().World() * Matrix34::Trs(Center(), {}, {radius_ * Rounded, height_, radius_ * Rounded});
}

Bounds CapsuleCollider::Bounds() const {
    Vector3 scale = Abs(GetTransform().LossyScale());
    float radius = radius_ * std::max(scale.x, scale.z);
    Vector3 axis = GetTransform().Up() * std::max(0.f, height_ * scale.y / 2 - radius);
    return {GetTransform().TransformPoint(Center()), Abs(axis) + Vector3::One() * radius};
}

std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape(const Vector3& scale) const {
    Vector3 s = Abs(scale);
    float radius = radius_ * std::max(s.x, s.z);
    // Bullet wants the length between the centres of the round ends: 1.8 - 2 * 0.3 = 1.2. A height
    // below the diameter gives 0, which is a sphere.
    return std::make_unique<btCapsuleShape>(radius, std::max(0.f, height_ * s.y - 2 * radius));
}

REGISTER_COMPONENT(MeshCollider)

void MeshCollider::Triangles(std::vector<Vector3> corners) {
    triangles_ = std::move(corners);
    Changed();
}

Bounds MeshCollider::Bounds() const {
    // Without corners there is no first one to start from, so the result is a point at the centre.
    if (triangles_.empty()) return {GetTransform().TransformPoint(Center()), {}};
    ::Bounds own{triangles_[0], {}};
    for (const Vector3& corner : triangles_) own.Encapsulate(corner);
    return Turned(GetTransform().World(), own.center + Center(), own.extents);
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(const Vector3& scale) const {
    if (triangles_.size() < 3) return std::make_unique<btEmptyShape>();
    return std::make_unique<MeshShape>(triangles_, scale);
}

REGISTER_COMPONENT(TerrainCollider)

void TerrainCollider::Heights(std::vector<float> heights, int columns, Vector2 size) {
    // Has to come before the move below, which empties `heights`.
    Triangles(TerrainTriangles(heights, columns, size));
    heights_ = std::move(heights);
    columns_ = columns;
    size_ = size;
}

void TerrainCollider::OnCreated() {
    // The saved fields hold the heights but not the triangles, so these are built again here.
    // `Heights` takes its vector by value, so it works on a copy while it replaces `heights_`.
    if (!heights_.empty()) Heights(heights_, columns_, size_);
}
