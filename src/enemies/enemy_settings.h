// The numbers of the enemies.
#pragma once

#include "engine/animation/bones.h"
#include "engine/data/math_fields.h"
#include "items/loot_settings.h"
#include "model/records/phase_settings.h"

class GameEntity;

/// What part of an enemy was hit.
ENUM(EHitboxHitInfo, None, Head, Torso, Leg)

struct ZombieSettingsVo {
    EEnemyType enemyType{};
    std::string enemyName;
    float armor = 0;
    float torsoDamageMultiplier = 0, headDamageMultiplier = 0, legsDamageMultiplier = 0;
    float legsMaxHealth = 0;
    float passiveDetectionRadius = 0;    // metres: how far it follows, and hears
    float aggressiveDetectionRadius = 0; // how far it notices the player; at most half the other one counts
    float lookAngle = 0;                 // degrees
    float idleChance = 0;                // 0 to 1
    float legsRecoveryTimeS = 0;
    Range pursuitTimerSRange, wanderRange, idleRange; // seconds, metres, seconds
    /// The enemy gets up again as often as there are phases after the first. The last one only counts: the phase in
    /// which it went down is used again.
    std::vector<AiPhaseSettingsVo> phaseSettings;

    int MaxWakeCount() const { return static_cast<int>(phaseSettings.size()) - 1; }
    const AiPhaseSettingsVo& GetCurrentPhaseSettings(const GameEntity& enemy) const;
    float GetDamageMultiplier(EHitboxHitInfo hit) const;

    FIELDS(ZombieSettingsVo, (enemyType, Defines()), enemyName, armor, torsoDamageMultiplier, headDamageMultiplier,
           legsDamageMultiplier, legsMaxHealth, passiveDetectionRadius, aggressiveDetectionRadius, lookAngle,
           idleChance, legsRecoveryTimeS, pursuitTimerSRange, wanderRange, idleRange, phaseSettings)
};

class IZombieSettingsBase {
public:
    virtual ~IZombieSettingsBase() = default;
    virtual const std::vector<ZombieSettingsVo>& Settings() const = 0;
    /// An error for a type without a row.
    virtual const ZombieSettingsVo& Get(EEnemyType enemyType) const = 0;
};

/// Measured from the bone, in metres. Left and right are alike.
struct HeadHitboxData {
    Vector3 center;
    float radius = 0;
    FIELDS(HeadHitboxData, center, radius)
};
struct BodyHitboxData {
    Vector3 center, size;
    FIELDS(BodyHitboxData, center, size)
};

class IAiHitboxSettingsBase {
public:
    virtual ~IAiHitboxSettingsBase() = default;
    virtual const HeadHitboxData& GetHeadData(EEnemyType enemyType) const = 0;
    /// An error for a bone without a box, and for an enemy without a row.
    virtual const BodyHitboxData& GetBodyData(EEnemyType enemyType, EBone bone) const = 0;
};

class IAiContainersBase {
public:
    virtual ~IAiContainersBase() = default;
    /// What a killed enemy leaves; null for nothing.
    virtual const SimpleDropContainerVo* Get(EEnemyType enemyType) const = 0;
};
