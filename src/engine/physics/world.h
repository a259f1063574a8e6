// Bullet's side of the physics. For the .cpp files of this folder only, so that nobody else pays for its headers.
#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/scene_object.h"

#include <btBulletDynamicsCommon.h>

#include <bit>

inline btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

/// What must be looked at again before somebody asks for its layer.
class ToLookAt {
public:
    void Add(Solid& solid);
    void Remove(Solid& solid);
    /// They are looked at, and leave.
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
    uint32_t layers_ = 0; // on which there may be some
};

/// An active collider as Bullet knows it: each is a body of its own.
struct Solid final : MoveListener {
    Solid(Collider& collider, ToLookAt& moved) : collider(collider), moved(moved) {}
    void OnMoved() override { moved.Add(*this); }

    Collider& collider;
    ToLookAt& moved;
    int movedOn = -1;   // that layer; none if it has not
    size_t movedAt = 0; // its place there
    size_t index = 0;   // in the world's list
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<btRigidBody> body;
    const SceneObject* owner = nullptr; // the object of the rigidbody or character that it belongs to
    Rigidbody* flying = nullptr;        // whom it moves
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

/// Distances that differ by less count as equal; then the older collider comes first.
constexpr float SameDistance = 1e-4f;

inline bool ComesFirst(float distance, const Solid& solid, float otherDistance, const Solid& other) {
    auto rank = std::llround(distance / SameDistance), otherRank = std::llround(otherDistance / SameDistance);
    return rank != otherRank ? rank < otherRank : solid.collider.InstanceId() < other.collider.InstanceId();
}

struct Physics::Touch {
    std::pair<int64_t, int64_t> ids;
    Collider *first, *second; // by age; none if one of them has gone meanwhile
    bool trigger;
    Vector3 point, normal; // out of the second
};

struct Physics::World {
    World();
    ~World();
    /// Nothing of an earlier scene lingers.
    void Reset();

    void Insert(Solid& solid);
    /// Takes over whatever is new about it.
    void Look(Solid& solid);
    void Place(Solid& solid);
    const SceneObject* OwnerOf(const SceneObject& object) const;
    Rigidbody* FlyingOf(const Solid& solid) const;
    void CollectTouches();

    bool Ray(const Vector3& origin, const Vector3& direction, float distance, Accept accept, SweepHit& hit) const;
    /// The nearest thing that a shape meets on its way. It must not touch anything at the start that it may meet,
    /// except meshes, of which it passes over the faces that it touches.
    bool Sweep(const btConvexShape& shape, const btTransform& from, const Vector3& direction, float distance,
               Accept accept, SweepHit& hit);
    /// Visits the places where a shape reaches into something; the distance is negative.
    void Touching(btConvexShape& shape, const btTransform& at, Accept accept, Call<void(const SweepHit&)> visit);

    /// What may touch this box, for several questions in a row. The list is good until the next look.
    const std::vector<Solid*>& Near(const Bounds& place, Accept accept);
    const std::vector<Solid*>& Near(const btConvexShape& shape, const btTransform& at, Accept accept);
    bool Sweep(const btConvexShape& shape, const btTransform& from, const Vector3& direction, float distance,
               const std::vector<Solid*>& near, SweepHit& hit);
    /// Visits all that it meets, a mesh several times; the visitor says how far it still wants to look.
    void SweepAll(const btConvexShape& shape, const btTransform& from, const Vector3& direction, float distance,
                  const std::vector<Solid*>& near, Call<float(const SweepHit&)> visit);
    /// Those that are less deep may be left out.
    void Touching(btConvexShape& shape, const btTransform& at, std::span<Solid* const> near,
                  Call<void(const SweepHit&)> visit, float depth);

    struct Parts;
    std::unique_ptr<Parts> parts;
    btDiscreteDynamicsWorld* bullet = nullptr;
    std::vector<std::unique_ptr<Solid>> solids;
    std::vector<Solid*> flying; // of these
    std::unordered_multiset<const SceneObject*> bodies;
    ToLookAt moved;
    std::map<std::pair<int64_t, int64_t>, Touch> touching;
    std::vector<Touch> touches; // of the last step
    std::vector<Solid*> near;   // at the last look
    std::vector<SweepHit> hits; // of the query that runs
};
