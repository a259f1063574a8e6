// The player's attacks: what a blow or a shot hits, and what it does.
#pragma once

#include "enemies/enemy_settings.h"
#include "engine/container/service.h"
#include "model/records/hits.h"
#include "model/records/weapon_vo.h"

class GameEntity;
struct IRayCastProvider;
struct ThrowableSettingsVo;

// An attack begins when the button is pressed, and is carried out when the animation or the shot triggers it. Each type
// of attack has an `IBeginAttackStrategy` and an `IExecuteAttackStrategy`. The weapon is the item in hand.

struct IAttackStrategy : Interface {
    virtual EWeaponAttackType AttackType() const = 0;
};
struct IBeginAttackStrategy : IAttackStrategy {
    virtual void BeginAttack(GameEntity& weaponEntity) = 0;
};
struct IExecuteAttackStrategy : IAttackStrategy {
    virtual void ExecuteAttack(GameEntity& weaponEntity) = 0;
};

// Finds what an attack hits.

struct IMeleeWeaponService : Interface {
    /// Always returns one attack.
    virtual std::vector<AttackInfo> CreateAttacks(const WeaponVo& weapon) = 0;
};
struct IRangeWeaponService : Interface {
    /// Returns one attack for each pellet.
    virtual std::vector<AttackInfo> CreateShots(const WeaponVo& weapon) = 0;
};
/// The start of an item's flight from the player's hand. It is never behind a wall or closed door.
struct Throw {
    Vector3 start, velocity;
    Throw(IRayCastProvider& rays, const GameEntity& player, const ThrowableSettingsVo& settings,
          const Vector3& direction);
};
struct IThrowableWeaponService : Interface {
    virtual void ThrowObject(GameEntity& weaponEntity, const Vector3& direction) = 0;
};

struct SuccessfulHit {
    GameEntity* Target = nullptr;
    float Damage = 0;
};

struct IPlayerAttackService : Interface {
    /// Returns the entity that was hit, whatever it is. Null if the object has none.
    virtual GameEntity* FindHit(const InteractedInfo& info) const = 0;
    /// Returns the entity that was hit, or null if it cannot be attacked. `hitbox` receives the part of the body.
    virtual GameEntity* TryGetTargetFromInfo(const InteractedInfo& info, EHitboxHitInfo& hitbox) const = 0;
    /// Whether the target is neither on the ground nor getting up.
    virtual bool IsValidTarget(const GameEntity& target) const = 0;
    /// Shows the hits on the target.
    virtual void InteractTarget(GameEntity& target, const std::vector<AttackInfo>& attackInfos) = 0;
    virtual void ApplyDamage(const GameEntity& weaponEntity, const SuccessfulHit& hit) = 0;
};
