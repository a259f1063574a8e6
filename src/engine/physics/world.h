// The part of the physics that uses Bullet. Only for the .cpp files of this folder, so that no other file has to
// compile its headers.
#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/scene_object.h"

#include <btBulletDynamicsCommon.h>

#include <bit>
#include <unordered_set>

inline btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

/// Things that must be checked again before a query uses their layer.
class ToLookAt {
public:
    void Add(Solid& solid);
    void Remove(Solid& solid);
    /// Calls `look` for all solids on these layers, and removes them from the list.
    template <class Look>
    void Take(uint32_t layers, Look look) {
        for (layers &= layers_; layers; layers &= layers - 1) {
            int layer = std::countr_zero(layers);
            while (!solids_[layer].empty()) {
                Solid& solid = *solids_[layer].back();
                Remove(solid);
                look(solid);
            }
            layers_ &= ~(1u << layer);
        }
    }

private:
    std::array<std::vector<Solid*>, 32> solids_;
    uint32_t layers_ = 0; // the layers that may have solids in their lists
};

/// The Bullet object of an active collider. Each collider has one.
struct Solid final : MoveListener {
    Solid(Collider& collider, ToLookAt& moved) : collider(collider), moved(moved) {}
    void OnMoved() override { moved.Add(*this); }

    Collider& collider;
    ToLookAt& moved;
    int movedOn = -1;   // the layer whose list in `moved` contains this; −1 if none
    size_t movedAt = 0; // the index in that list
    size_t index = 0;   // the index in `World::solids`
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<btRigidBody> body;
    const SceneObject* owner = nullptr; // the object of the rigidbody or character to which this belongs
    Rigidbody* flying = nullptr;        // the flying rigidbody whose shape this is, or null
    Vector3 scale;
    uint32_t version = 0;
    int layer = 0;
    bool changed = false;

    bool IsMesh() const { return shape->isConcave(); }
    static Solid& Of(const btCollisionObject& object) { return *static_cast<Solid*>(object.getUserPointer()); }
};

using Accept = Call<bool(const Solid&)>;

struct SweepHit {
    const Solid* solid = nullptr;
    float distance = 0;
    Vector3 point, normal;
};

/// Distances that differ by less than this count as equal. The older collider then comes first.
constexpr float SameDistance = 1e-4f;

inline bool ComesFirst(float distance, const Solid& solid, float otherDistance, const Solid& other) {
    auto rank = std::llround(distance / SameDistance), otherRank = std::llround(otherDistance / SameDistance);
    return rank != otherRank ? rank < otherRank : solid.collider.InstanceId() < other.collider.InstanceId();
}

struct Physics::Touch {
    std::pair<int64_t, int64_t> ids;
    Collider *first, *second; // the older one first; both null if one was removed
    bool trigger;
    Vector3 point, normal; // `normal` points away from the second
};

struct Physics::World {
    World();
    ~World();
    /// Drops all data of earlier scenes.
    void Reset();

    void Insert(Solid& solid);
    /// Updates the Bullet object if the collider has moved or changed.
    void Look(Solid& solid);
    void Place(Solid& solid);
    const SceneObject* OwnerOf(const SceneObject& object) const;
    Rigidbody* FlyingOf(const Solid& solid) const;
    void CollectTouches();

    bool Ray(const Vector3& origin, const Vector3& direction, float distance, Accept accept, SweepHit& hit) const;
    /// Finds the first thing that a shape hits on its way. At the start, the shape must not touch anything that it can
    /// hit, except meshes: faces that it touches are skipped.
    bool Sweep(const btConvexShape& shape, const btTransform& from, const Vector3& direction, float distance,
               Accept accept, SweepHit& hit);
    /// Visits the places where a shape overlaps something. The distance is negative there.
    void Touching(btConvexShape& shape, const btTransform& at, Accept accept, Call<void(const SweepHit&)> visit);

    /// Returns everything that may touch this box, for several queries in a row. The list is valid until the next call.
    const std::vector<Solid*>& Near(const Bounds& place, Accept accept);
    const std::vector<Solid*>& Near(const btConvexShape& shape, const btTransform& at, Accept accept);
    bool Sweep(const btConvexShape& shape, const btTransform& from, const Vector3& direction, float distance,
               const std::vector<Solid*>& near, SweepHit& hit);
    /// Visits everything that the shape hits, a mesh several times. `visit` returns the distance at which to stop.
    void SweepAll(const btConvexShape& shape, const btTransform& from, const Vector3& direction, float distance,
                  const std::vector<Solid*>& near, Call<float(const SweepHit&)> visit);
    /// Like the other `Touching`, but only for the solids in `near`. Overlaps less deep than `depth` may be left out.
    void Touching(btConvexShape& shape, const btTransform& at, std::span<Solid* const> near,
                  Call<void(const SweepHit&)> visit, float depth);

    struct Parts;
    std::unique_ptr<Parts> parts;
    btDiscreteDynamicsWorld* bullet = nullptr;
    std::vector<std::unique_ptr<Solid>> solids;
    std::vector<Solid*> flying; // those of `solids` that fly
    std::unordered_multiset<const SceneObject*> bodies;
    ToLookAt moved;
    std::map<std::pair<int64_t, int64_t>, Touch> touching;
    std::vector<Touch> touches; // of the last step
    std::vector<Solid*> near;   // the result of the last call of `Near`
    std::vector<SweepHit> hits; // of the current query
};
