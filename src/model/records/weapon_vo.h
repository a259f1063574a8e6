/*
 * Describes a weapon as a table row keyed by its type, and gives the interface that looks it up.
 * `Get` returns a copy, so changing the result leaves the table alone.
 */
#pragma once

#include "engine/interface.h"
#include "engine/math/range.h"
#include "model/tables/rows.h"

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

    // Rounds to the nearest whole percent, with halves going to the even number by default: 0.125
    // gives 12 and 0.375 gives 38.
    int CritPercent() const { return static_cast<int>(std::nearbyint(double{criticalStrikeProbability * 100})); }
    FIELDS(WeaponVo, (type, Key()), attackType, damage, maxAttackDistance, reloadTimeSec, spread, count,
           criticalDamageMultiplier, criticalStrikeProbability)
};

struct IWeaponBase : Interface {
    virtual bool Has(EObjectType type) const = 0;
    /// If there is no such weapon, logs an error and returns a weapon without damage.
    virtual WeaponVo Get(EObjectType type) const = 0;
};
