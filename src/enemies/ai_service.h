// Shared by the behaviour trees and attacks of enemies: the target, its position, and whether a blow can reach it.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"

class GameEntity;
struct IRayCastProvider;
class NavMeshAgent;

/// Whether something other than the target would stop the blow.
bool IsBlocked(IRayCastProvider& rays, const Vector3& from, const Vector3& way, const GameEntity& target,
               uint32_t layers);

/// The point at eye height above the enemy's middle. Sight starts there and not at the head: a crawler's head is far
/// ahead of its body, and pokes through the wall that stops it.
inline Vector3 StartOfBlow(const Vector3& place, const Vector3& eye) { return {place.x, eye.y, place.z}; }

/// The distance from an enemy's eyes that a blow must cover. A lower enemy need only reach the player's chest.
float ReachTo(const Vector3& eye, Vector3 aim, const GameEntity& target);

/// A large enemy cannot be staggered or shouldered aside, and it follows its target while it swings.
bool IsLarge(const NavMeshAgent& body);

/// Whether the player is facing the enemy. An enemy that comes from behind has to give a warning.
bool Faces(const GameEntity& player, const Vector3& enemy);

struct IAiService : Interface {
    /// Whether the target is alive and on the ground.
    virtual bool IsTargetAvailable(const GameEntity& attacker) = 0;
    /// Turns the attacker towards the target, as far as it can turn in one frame.
    virtual void LookToTarget(GameEntity& attacker, const GameEntity& target) = 0;
    /// `maxAngle` is in degrees to either side, seen from above.
    virtual bool IsTargetInAttackAngle(const GameEntity& attacker, float maxAngle) = 0;
    /// Null if there is no target or it no longer exists.
    virtual GameEntity* GetTarget(const GameEntity& attacker) = 0;
    /// Whether the attacker has a target. `target` is null if that target no longer exists.
    virtual bool TryGetTarget(const GameEntity& attacker, GameEntity*& target) = 0;
    /// The point to aim at. On the train, each attacker has its own.
    virtual Vector3 GetTargetPosition(const GameEntity& attacker, const GameEntity& target) = 0;
    virtual bool GetTargetPosition(const GameEntity& attacker, Vector3& position) = 0;
    /// The reach of the longer attack.
    virtual float GetPotentialMaxAttackDistance(const GameEntity& attacker) = 0;
    /// The reach of the longer attack that is not cooling down. If both are, the reach of the second attack.
    virtual float GetCurrentMaxAttackDistance(const GameEntity& attacker) = 0;
    /// Where to walk to hit the player or a construction; none if there is no such place.
    virtual std::optional<Vector3> PlaceToStrike(const GameEntity& attacker, const GameEntity& target) = 0;
    virtual bool IsTargetInRadius(const GameEntity& attacker, const GameEntity& target) = 0;
    /// Wide for an enemy that has a target; small, and ahead of it, for one that has none.
    virtual float GetDetectionRadius(const GameEntity& attacker) = 0;
    virtual Vector3 GetDetectionRadiusCenter(const GameEntity& attacker) = 0;
};

struct ITrainService : Interface {
    /// Gives the attacker a `TrainTargetPoint`, the place beside the train to strike from. A recent one is kept.
    virtual void UpdateTrainTargetPoint(GameEntity& attacker) = 0;
};
