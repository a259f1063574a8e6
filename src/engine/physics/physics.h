// The solid world: what touches what, and what lies in a line of sight.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/layers.h"
#include "engine/streams/subscription.h"

class btConvexShape;
class Collider;
class FrameLoop;
class SceneObject;

struct RaycastHit {
    Vector3 point, normal;
    float distance = 0;
    Collider* collider = nullptr;
    SceneObject* object = nullptr; // the collider's own
};

enum class Triggers { Collide, Ignore };

/// Colliders, rigid bodies and characters register themselves. Everything here sees them where they are now, also in
/// the frame in which they were moved. Equal scenes give equal results in equal order.
class Physics {
public:
    explicit Physics(FrameLoop& loop);
    ~Physics();

    static constexpr Vector3 Gravity() { return {0, -9.81f, 0}; }
    /// Whether things on these layers can touch each other. Casts and overlaps go by their mask alone.
    static bool LayersMeet(int a, int b);
    /// What a cast hits if it names no layers: all but "Ignore Raycast" and "Opening".
    static uint32_t DefaultLayers();

    static constexpr float Far = 2000; // no cast looks further

    // Nearest hits. A miss leaves the caller's hit alone. A collider that holds the start is passed over, and so is
    // what a sphere or box touches where it starts. A direction of zero hits nothing.
    bool Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance = Far,
                 uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);
    bool SphereCast(const Vector3& origin, float radius, const Vector3& direction, RaycastHit& hit,
                    float distance = Far, uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);
    bool BoxCast(const Vector3& center, const Vector3& halfExtents, const Vector3& direction, RaycastHit& hit,
                 const Quaternion& orientation = {}, float distance = Far, uint32_t layers = DefaultLayers(),
                 Triggers triggers = Triggers::Collide);

    /// Every collider on the way once, nearest first, as many as the buffer holds; returns their number. What the
    /// sphere touches where it starts has distance 0.
    int SphereCastAll(const Vector3& origin, float radius, const Vector3& direction, std::span<RaycastHit> hits,
                      float distance = Far, uint32_t layers = DefaultLayers(), Triggers triggers = Triggers::Collide);

    /// Colliders that touch the shape, those with the nearest middle first.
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
    /// What hangs below this object belongs to one body, which never touches itself.
    void AddBody(const SceneObject& object);
    void RemoveBody(const SceneObject& object);
    void Changed(Collider& collider);
    /// Whoever belongs to it may be another body's now, or fly.
    void BodyChanged(const SceneObject& object);
    /// Takes over what has moved or changed on these layers.
    void Follow(uint32_t layers);
    static uint32_t LayersThatMeet(int layer);
    void Step();
    void TellTouches();
    void TellContact(Collider& own, Collider& other, const Vector3& point, const Vector3& normal);
    void End(std::pair<int64_t, int64_t> touch);

    std::unique_ptr<World> world_;
    Subscriptions subscriptions_;
};
