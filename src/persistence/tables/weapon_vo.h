/*
 * A plain table record with the combat values of one weapon type. A member left out of FIELDS
 * stays unseen by code that walks the fields, such as the table reader.
 */
#pragma once

#include "foundation/vzutils/random/range.h"
#include "persistence/tables/keys.h"

struct WeaponVo {
    EObjectType type{};
    EWeaponAttackType attackType{};
    Range damage;
    float maxAttackDistance = 0;
    float reloadTimeSec = 0;
    float spread = 0;
    int count = 0;
    float criticalDamageMultiplier = 0;
    float criticalStrikeProbability = 0; // 0 to 1

    FIELDS(WeaponVo, type, attackType, damage, maxAttackDistance, reloadTimeSec, spread, count,
           criticalDamageMultiplier, criticalStrikeProbability)
};
