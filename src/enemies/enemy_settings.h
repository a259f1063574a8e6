#pragma once

#include "engine/animation/bones.h"
#include "engine/data/math_fields.h"
#include "engine/interface.h"
#include "items/loot_settings.h"
#include "model/records/phase_settings.h"

class GameEntity;

ENUM(EHitboxHitInfo, None, Head, Torso, Leg)

struct ZombieSettingsVo {
    EEnemyType enemyType{};
    std::string enemyName;
    float armor = 0;
    float torsoDamageMultiplier = 0, headDamageMultiplier = 0, legsDamageMultiplier = 0;
    float legsMaxHealth = 0;
    float passiveDetectionRadius = 0;    // metres: how far it follows a target, and hears
    float aggressiveDetectionRadius = 0; // how far it notices the player; at most half the passive radius
    float lookAngle = 0;                 // degrees
    float idleChance = 0;                // 0 to 1
    float legsRecoveryTimeS = 0;
    Range pursuitTimerSRange, wanderRange, idleRange; // seconds, metres, seconds
    /// The enemy gets up once for each phase after the first, with the settings of the phase in which it fell. So the
    /// settings of the last phase are never used.
    std::vector<AiPhaseSettingsVo> phaseSettings;

    int MaxWakeCount() const { return static_cast<int>(phaseSettings.size()) - 1; }
    const AiPhaseSettingsVo& GetCurrentPhaseSettings(const GameEntity& enemy) const;
    float GetDamageMultiplier(EHitboxHitInfo hit) const;

    FIELDS(ZombieSettingsVo, (enemyType, Defines()), enemyName, armor, torsoDamageMultiplier, headDamageMultiplier,
           legsDamageMultiplier, legsMaxHealth, passiveDetectionRadius, aggressiveDetectionRadius, lookAngle,
           idleChance, legsRecoveryTimeS, pursuitTimerSRange, wanderRange, idleRange, phaseSettings)
};

struct IZombieSettingsBase : Interface {
    virtual const std::vector<ZombieSettingsVo>& Settings() const = 0;
    /// Throws if the type has no row.
    virtual const ZombieSettingsVo& Get(EEnemyType enemyType) const = 0;
};

/// A hitbox, in metres from its bone. Left and right limbs have equal ones.
struct HeadHitboxData {
    Vector3 center;
    float radius = 0;
    FIELDS(HeadHitboxData, center, radius)
};
struct BodyHitboxData {
    Vector3 center, size;
    FIELDS(BodyHitboxData, center, size)
};

struct IAiHitboxSettingsBase : Interface {
    virtual const HeadHitboxData& GetHeadData(EEnemyType enemyType) const = 0;
    /// Throws if the bone has no box, or the enemy no row.
    virtual const BodyHitboxData& GetBodyData(EEnemyType enemyType, EBone bone) const = 0;
};

struct IAiContainersBase : Interface {
    /// Returns the loot of a killed enemy. Null if it has none.
    virtual const SimpleDropContainerVo* Get(EEnemyType enemyType) const = 0;
};
