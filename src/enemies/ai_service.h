// Finds an enemy's target, and where and how the enemy can hit it. Behaviour trees and attacks use this.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"

class GameEntity;
struct IRayCastProvider;
class NavMeshAgent;

/// Whether something other than the target would stop the blow.
bool IsBlocked(IRayCastProvider& rays, const Vector3& from, const Vector3& way, const GameEntity& target,
               uint32_t layers);

/// Returns the point at eye height above the enemy's middle. Blows start there and not at the head: a crawler's head is
/// far ahead of its body, and sticks through the wall that stops the body.
inline Vector3 StartOfBlow(const Vector3& place, const Vector3& eye) { return {place.x, eye.y, place.z}; }

/// Returns the distance that a blow must cover from the enemy's eyes. A low enemy only has to reach the player's chest.
float ReachTo(const Vector3& eye, Vector3 aim, const GameEntity& target);

/// Whether the enemy is large: it cannot be staggered or pushed aside, and follows its target while it strikes.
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
    /// Returns the point to aim at. Each attacker of the train has its own.
    virtual Vector3 GetTargetPosition(const GameEntity& attacker, const GameEntity& target) = 0;
    virtual bool GetTargetPosition(const GameEntity& attacker, Vector3& position) = 0;
    /// Returns the reach of the longer attack.
    virtual float GetPotentialMaxAttackDistance(const GameEntity& attacker) = 0;
    /// Returns the reach of the longer attack that is not cooling down. If both are, returns that of the second attack.
    virtual float GetCurrentMaxAttackDistance(const GameEntity& attacker) = 0;
    /// Returns the place from which the attacker can hit the player or a construction. None if there is no such place.
    virtual std::optional<Vector3> PlaceToStrike(const GameEntity& attacker, const GameEntity& target) = 0;
    virtual bool IsTargetInRadius(const GameEntity& attacker, const GameEntity& target) = 0;
    /// Returns a wide radius for an enemy that has a target, and a small one for any other enemy. The small circle is
    /// ahead of the enemy.
    virtual float GetDetectionRadius(const GameEntity& attacker) = 0;
    virtual Vector3 GetDetectionRadiusCenter(const GameEntity& attacker) = 0;
};

struct ITrainService : Interface {
    /// Gives the attacker a `TrainTargetPoint`, the place beside the train to strike from. Keeps a recent one.
    virtual void UpdateTrainTargetPoint(GameEntity& attacker) = 0;
};
