// The attacks of enemies in each of their phases.
#pragma once

#include "engine/math/range.h"
#include "model/records/keys.h"

ENUM(EAttackType, First = 1, Second)

struct AiAttackData {
    EAttackType attackType = EAttackType::First;
    float MaxDistance = 0;            // metres to the target, both to start the attack and to hit
    float AttackAngle = 0;            // greatest angle to the target at the start, in degrees
    float AttackHitAngle = 0;         // greatest angle to the target when the blow lands, in degrees
    float ConstructionMultiplier = 0; // for damage to furniture and the train
    float CriticalDamageMultiplier = 0;
    float AttackCooldown = 0;            // seconds
    float CriticalStrikeProbability = 0; // 0 to 1
    Range Damage;

    FIELDS(AiAttackData, attackType, MaxDistance, AttackAngle, AttackHitAngle, ConstructionMultiplier,
           CriticalDamageMultiplier, AttackCooldown, CriticalStrikeProbability, Damage)
};

/// The values of an enemy in one phase. Each time it gets up after a fall, its next phase begins.
struct AiPhaseSettingsVo {
    float MaxHealth = 0;
    float Speed = 0, SpeedNearDeath = 0;
    float DamagedLegsSpeedPenalty = 0;
    float TimeBeforeWake = 0; // seconds
    AiAttackData FirstAttack, SecondAttack;

    FIELDS(AiPhaseSettingsVo, MaxHealth, Speed, SpeedNearDeath, DamagedLegsSpeedPenalty, TimeBeforeWake, FirstAttack,
           SecondAttack)
};
