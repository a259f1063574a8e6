// What the minds and the fists of enemies share: whom they are after, where that is, and whether they can reach it.
#pragma once

#include "engine/math/math.h"

class GameEntity;
class IRayCastProvider;
class NavMeshAgent;

/// Whether something else would catch a blow.
bool IsBlocked(IRayCastProvider& rays, const Vector3& from, const Vector3& way, const GameEntity& target,
               uint32_t layers);

/// Above the middle of who stands there, as high as his eyes. Sight begins there: who crawls has his head far before
/// him, and pushes it through the wall at which he stops.
inline Vector3 StartOfBlow(const Vector3& place, const Vector3& eye) { return {place.x, eye.y, place.z}; }

/// How far it must reach from its eyes: to those of the player, but from below no higher than to his breast.
float ReachTo(const Vector3& eye, Vector3 aim, const GameEntity& target);

/// No blow stops a large one, nobody shoulders it aside, and it goes after whom it strikes at.
bool IsLarge(const NavMeshAgent& body);

/// Whether he has it before him. A fair game warns whom somebody comes up to from behind.
bool Faces(const GameEntity& player, const Vector3& enemy);

class IAiService {
public:
    virtual ~IAiService() = default;
    /// On the ground and alive.
    virtual bool IsTargetAvailable(const GameEntity& attacker) = 0;
    /// Turns the attacker by as much as it can turn in this frame.
    virtual void LookToTarget(GameEntity& attacker, const GameEntity& target) = 0;
    /// Seen from above, in degrees to either side.
    virtual bool IsTargetInAttackAngle(const GameEntity& attacker, float maxAngle) = 0;
    /// Null without a target, and for one that is gone.
    virtual GameEntity* GetTarget(const GameEntity& attacker) = 0;
    /// Whether it is after somebody, who may be gone already: then `target` is null.
    virtual bool TryGetTarget(const GameEntity& attacker, GameEntity*& target) = 0;
    /// The point to aim at; of the train, the one that this attacker goes for.
    virtual Vector3 GetTargetPosition(const GameEntity& attacker, const GameEntity& target) = 0;
    virtual bool GetTargetPosition(const GameEntity& attacker, Vector3& position) = 0;
    /// Of both attacks.
    virtual float GetPotentialMaxAttackDistance(const GameEntity& attacker) = 0;
    /// Of those that it can use now.
    virtual float GetCurrentMaxAttackDistance(const GameEntity& attacker) = 0;
    /// Where to go for a blow at the player or at a construction; none if it cannot get at him.
    virtual std::optional<Vector3> PlaceToStrike(const GameEntity& attacker, const GameEntity& target) = 0;
    virtual bool IsTargetInRadius(const GameEntity& attacker, const GameEntity& target) = 0;
    /// Who has a target follows it over a wide circle; who has none notices only what is near ahead.
    virtual float GetDetectionRadius(const GameEntity& attacker) = 0;
    virtual Vector3 GetDetectionRadiusCenter(const GameEntity& attacker) = 0;
};

class ITrainService {
public:
    virtual ~ITrainService() = default;
    /// Gives the attacker a `TrainTargetPoint`, the place beside the train where it strikes; a fresh one is kept.
    virtual void UpdateTrainTargetPoint(GameEntity& attacker) = 0;
};
