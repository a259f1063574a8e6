/*
 * Answers questions about the world with casts through physics_: the height of the ground, whether
 * the player is above a floor, and what the camera looks at. The two free functions use
 * IRayCastProvider instead, so they work with any implementation of it. HasLineOfFire builds on
 * Shoot, which casts again from just behind each opening until it meets a body, something solid or
 * the end of its range.
 */
#include "world/ray_cast_provider.h"

#include "engine/container/named_services.h"
#include "engine/scene/camera.h"
#include "model/game.h"
#include "world/camera_holders.h"
#include "world/layer_masks.h"
#include "world/line_of_sight.h"

namespace {

constexpr Vector3 Down{0, -1, 0};
// Downward probes start at height 10 and reach 50 down, so they cover heights from 10 to -40.
constexpr float ProbeHeight = 10, ProbeDistance = 50;

} // namespace

Vector3 RayCastProvider::GetMapPositionByRayCast(float x, float z) {
    RaycastHit hit;
    // The return value is not needed: on a miss, hit keeps its initial height, which gives the 0
    // that the interface promises.
    physics_.Raycast({x, ProbeHeight, z}, Down, hit, ProbeDistance, LayerMasks::Ground, Triggers::Ignore);
    return {x, hit.point.y, z};
}

Vector3 RayCastProvider::GetMapPositionByLayerAndTag(float x, float z, bool& isGroundLayer) {
    RaycastHit hit;
    // No layer mask is passed, so the first thing that the box meets decides. The cast must come
    // first in the condition, because hit.object is read only after a hit.
    isGroundLayer = physics_.BoxCast({x, ProbeHeight, z}, Vector3::One() / 2, Down, hit, {}, ProbeDistance) &&
                    Layers::Has(LayerMasks::Ground, hit.object->Layer()) && hit.object->Tag() == "Sand";
    return {x, isGroundLayer ? hit.point.y : 0, z};
}

bool RayCastProvider::IsPlayerStayOnFloorLayer() {
    GameEntity* player = game_.playerEntity();
    RaycastHit hit;
    // The sphere starts 0.5 up with radius 0.4, so its lowest point is 0.1 above the player's
    // position and does not begin inside the floor.
    return player && player->hasPosition() &&
           physics_.SphereCast(player->position() + Vector3::Up() / 2, 0.4f, Down, hit, 20, LayerMasks::Floor);
}

RayCastHitPoint RayCastProvider::GetHitPoint(uint32_t layer) {
    Camera* camera = camera_.GetCamera();
    RaycastHit hit;
    // A miss gives the default distance of 50, the same as ProbeDistance, so it reads like a hit
    // at the far end.
    if (!camera || !physics_.Raycast(StartOfSight(camera_), camera->GetTransform().Forward(), hit, ProbeDistance, layer,
                                     Triggers::Ignore))
        return {};
    return {hit.point, hit.normal, hit.distance};
}

bool Shoot(IRayCastProvider& rays, Vector3 from, const Vector3& direction, RaycastHit& hit, float distance) {
    constexpr float Inside = 0.01f; // metres: a cast ignores what contains its start
    std::array<Collider*, 1> opening;
    RaycastHit next;
    for (float flown = 0;
         rays.Raycast(from, direction, next, distance - flown, LayerMasks::RangeWeaponHitTargets, Triggers::Ignore);) {
        flown += next.distance;
        bool isBody = Layers::Has(LayerMasks::MeleeWeaponHitTargets, next.object->Layer());
        // A body stops the bullet even inside an opening, so it is tested first. One slot in the
        // buffer is enough, as only the presence of an opening matters.
        if (isBody ||
            !rays.OverlapSphereNonAlloc(next.point, Inside, opening, LayerMasks::Openings, Triggers::Collide)) {
            hit = next;
            hit.distance = flown;
            return true;
        }
        // With a range of 10 and a railing at 4, flown becomes 4.01 and the next cast gets 5.99. A
        // wall 2 further on is then reported at 6.01.
        from = next.point + direction * Inside;
        flown += Inside;
        // Keeps the next cast from getting a distance of zero or less.
        if (flown >= distance) break;
    }
    return false;
}

bool HasLineOfFire(IRayCastProvider& rays, const Vector3& from, const Vector3& point) {
    RaycastHit hit;
    Vector3 way = point - from;
    return !Shoot(rays, from, way.Normalized(), hit, way.Magnitude()) ||
           Layers::Has(LayerMasks::MeleeWeaponHitTargets, hit.object->Layer());
}

REGISTER_SERVICE(RayCastProvider)
