// The solid world: what touches what, and what is in a line of sight.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/layers.h"
#include "engine/streams/subscription.h"

#include <memory>
#include <span>

class btConvexShape;
class Collider;
class FrameLoop;
class SceneObject;

struct RaycastHit {
    Vector3 point, normal;
    float distance = 0;
    Collider* collider = nullptr;
    SceneObject* object = nullptr; // the object that the collider is on
};

enum class Triggers { Collide, Ignore };

/// Colliders, rigid bodies and characters register themselves. Queries use their current positions, even if they were
/// moved in this frame. Equal scenes give equal results in equal order.
class Physics {
public:
    explicit Physics(FrameLoop& loop);
    ~Physics();

    static constexpr Vector3 Gravity() { return {0, -9.81f, 0}; }
    /// Whether things on these layers can touch each other. Casts and overlaps ignore this, and use only their mask.
    static bool LayersMeet(int a, int b);
    /// The layers of a cast that names none: all except "Ignore Raycast" and "Opening".
    static uint32_t DefaultLayers();

    static constexpr float Far = 2000; // metres; casts never reach farther

    // These find the nearest hit. If there is none, `hit` does not change. They skip colliders that contain the start,
    // and anything that a sphere or box touches at the start. A direction of zero hits nothing.
    bool Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance = Far,
                 uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);
    bool SphereCast(const Vector3& origin, float radius, const Vector3& direction, RaycastHit& hit,
                    float distance = Far, uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);
    bool BoxCast(const Vector3& center, const Vector3& halfExtents, const Vector3& direction, RaycastHit& hit,
                 const Quaternion& orientation = {}, float distance = Far, uint32_t layers = DefaultLayers(),
                 Triggers triggers = Triggers::Collide);

    /// Finds every collider on the way once, nearest first, as many as the buffer holds. Returns their number. Anything
    /// that the sphere touches at the start has distance 0.
    int SphereCastAll(const Vector3& origin, float radius, const Vector3& direction, std::span<RaycastHit> hits,
                      float distance = Far, uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);

    /// Finds colliders that touch the shape, starting with those whose middle is nearest.
    int OverlapSphere(const Vector3& center, float radius, std::span<Collider*> found,
                      uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);
    int OverlapBox(const Vector3& center, const Vector3& halfExtents, std::span<Collider*> found,
                   const Quaternion& orientation = {}, uint32_t layers = DefaultLayers(),
                   Triggers triggers = Triggers::Collide);

private:
    friend class Collider;
    friend class CharacterController;
    friend class Rigidbody;
    struct World;
    struct Touch;

    bool Cast(btConvexShape& shape, const Vector3& origin, const Quaternion& rotation, const Vector3& direction,
              RaycastHit& hit, float distance, uint32_t layers, Triggers triggers);
    int Overlap(btConvexShape& shape, const Vector3& center, const Quaternion& rotation, std::span<Collider*> found,
                uint32_t layers, Triggers triggers);
    void Add(Collider& collider);
    void Remove(Collider& collider);
    /// Makes one body of all colliders on and below this object. They never touch each other.
    void AddBody(const SceneObject& object);
    void RemoveBody(const SceneObject& object);
    void Changed(Collider& collider);
    /// Call this when colliders may belong to another body, or when a rigidbody may have become kinematic or flying.
    void BodyChanged(const SceneObject& object);
    /// Updates Bullet with everything that has moved or changed on these layers.
    void Follow(uint32_t layers);
    static uint32_t LayersThatMeet(int layer);
    void Step();
    void TellTouches();
    void TellContact(Collider& own, Collider& other, const Vector3& point, const Vector3& normal);
    void End(std::pair<int64_t, int64_t> touch);

    std::unique_ptr<World> world_;
    Subscriptions subscriptions_;
};
