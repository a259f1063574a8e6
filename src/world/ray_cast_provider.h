// Ray casts and similar queries for the rules of play.
#pragma once

#include "engine/container/service.h"
#include "engine/physics/physics.h"

struct RayCastHitPoint {
    Vector3 point, normal;
    float distance = 50;
};

struct IRayCastProvider : Interface {
    /// Returns the point on the ground, or one at height 0 if there is no ground.
    virtual Vector3 GetMapPositionByRayCast(float x, float z) = 0;
    /// `isGroundLayer` is true only on sand. Anywhere else the height is 0.
    virtual Vector3 GetMapPositionByLayerAndTag(float x, float z, bool& isGroundLayer) = 0;
    virtual bool IsPlayerStayOnFloorLayer() = 0;
    /// Looks straight ahead from the player's camera. If nothing is hit, returns a default record.
    virtual RayCastHitPoint GetHitPoint(uint32_t layer) = 0;

    // The queries below are those of `Physics`.
    virtual bool Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance,
                         uint32_t layerMask, Triggers triggers) = 0;
    virtual bool SphereCast(const Vector3& origin, float radius, const Vector3& direction, RaycastHit& hit,
                            float distance, uint32_t layerMask, Triggers triggers) = 0;
    virtual int OverlapSphereNonAlloc(const Vector3& origin, float radius, std::span<Collider*> buffer,
                                      uint32_t layerMask, Triggers triggers) = 0;
    virtual int SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction,
                                   std::span<RaycastHit> buffer, float distance, uint32_t layerMask,
                                   Triggers triggers) = 0;
    virtual int OverlapBoxNonAlloc(const Vector3& center, const Vector3& halfExtents, std::span<Collider*> buffer,
                                   const Quaternion& orientation, uint32_t layerMask, Triggers triggers) = 0;
};

/// Finds what a bullet hits. Bullets fly through openings, such as a window or the gaps in a railing.
bool Shoot(IRayCastProvider& rays, Vector3 from, const Vector3& direction, RaycastHit& hit, float distance);
/// Whether nothing solid stops a bullet on its way to that point of a body. Other bodies do not count.
bool HasLineOfFire(IRayCastProvider& rays, const Vector3& from, const Vector3& point);

class GameContext;
struct IPlayerCameraHolder;

class RayCastProvider final : public Implements<IRayCastProvider> {
public:
    Vector3 GetMapPositionByRayCast(float x, float z) override;
    Vector3 GetMapPositionByLayerAndTag(float x, float z, bool& isGroundLayer) override;
    bool IsPlayerStayOnFloorLayer() override;
    RayCastHitPoint GetHitPoint(uint32_t layer) override;

    bool Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance, uint32_t layerMask,
                 Triggers triggers) override {
        return physics_.Raycast(origin, direction, hit, distance, layerMask, triggers);
    }
    bool SphereCast(const Vector3& origin, float radius, const Vector3& direction, RaycastHit& hit, float distance,
                    uint32_t layerMask, Triggers triggers) override {
        return physics_.SphereCast(origin, radius, direction, hit, distance, layerMask, triggers);
    }
    int OverlapSphereNonAlloc(const Vector3& origin, float radius, std::span<Collider*> buffer, uint32_t layerMask,
                              Triggers triggers) override {
        return physics_.OverlapSphere(origin, radius, buffer, layerMask, triggers);
    }
    int SphereCastNonAlloc(const Vector3& origin, float radius, const Vector3& direction, std::span<RaycastHit> buffer,
                           float distance, uint32_t layerMask, Triggers triggers) override {
        return physics_.SphereCastAll(origin, radius, direction, buffer, distance, layerMask, triggers);
    }
    int OverlapBoxNonAlloc(const Vector3& center, const Vector3& halfExtents, std::span<Collider*> buffer,
                           const Quaternion& orientation, uint32_t layerMask, Triggers triggers) override {
        return physics_.OverlapBox(center, halfExtents, buffer, orientation, layerMask, triggers);
    }

private:
    Physics& physics_ = Need();
    GameContext& game_ = Need();
    IPlayerCameraHolder& camera_ = Need();
};
