// How enemies attack, phase by phase.
#pragma once

#include "engine/math/range.h"
#include "model/records/keys.h"

ENUM(EAttackType, First = 1, Second)

struct AiAttackData {
    EAttackType attackType = EAttackType::First;
    float MaxDistance = 0;            // to choose it, and for its blow to land on the player
    float AttackAngle = 0;            // degrees to the target, to start it
    float AttackHitAngle = 0;         // degrees to the target, for the blow to land
    float ConstructionMultiplier = 0; // of the damage to furniture and the train
    float CriticalDamageMultiplier = 0;
    float AttackCooldown = 0;            // seconds
    float CriticalStrikeProbability = 0; // 0 to 1
    Range Damage;

    FIELDS(AiAttackData, attackType, MaxDistance, AttackAngle, AttackHitAngle, ConstructionMultiplier,
           CriticalDamageMultiplier, AttackCooldown, CriticalStrikeProbability, Damage)
};

/// An enemy has one for each time that it can get up again.
struct AiPhaseSettingsVo {
    float MaxHealth = 0;
    float Speed = 0, SpeedNearDeath = 0;
    float DamagedLegsSpeedPenalty = 0;
    float TimeBeforeWake = 0; // seconds
    AiAttackData FirstAttack, SecondAttack;

    FIELDS(AiPhaseSettingsVo, MaxHealth, Speed, SpeedNearDeath, DamagedLegsSpeedPenalty, TimeBeforeWake, FirstAttack,
           SecondAttack)
};
