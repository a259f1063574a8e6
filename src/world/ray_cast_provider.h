// Looks into the solid world for the rules of play.
#pragma once

#include "engine/container/service.h"
#include "engine/physics/physics.h"

struct RayCastHitPoint {
    Vector3 point, normal;
    float distance = 50;
};

class IRayCastProvider {
public:
    virtual ~IRayCastProvider() = default;
    /// On the ground; at height 0 where there is none.
    virtual Vector3 GetMapPositionByRayCast(float x, float z) = 0;
    /// Looks for sand on the ground.
    virtual Vector3 GetMapPositionByLayerAndTag(float x, float z, bool& isGroundLayer) = 0;
    virtual bool IsPlayerStayOnFloorLayer() = 0;
    /// Straight ahead of the player's camera. A miss gives the record as it begins.
    virtual RayCastHitPoint GetHitPoint(uint32_t layer) = 0;

    // As the engine answers them.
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

/// What a bullet meets: it flies through whatever has an opening where it comes, such as a window or a railing.
bool Shoot(IRayCastProvider& rays, Vector3 from, const Vector3& direction, RaycastHit& hit, float distance);
/// Whether a bullet gets to that point of a body. Bodies may stand before each other.
bool HasLineOfFire(IRayCastProvider& rays, const Vector3& from, const Vector3& point);

class GameContext;
class IPlayerCameraHolder;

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
