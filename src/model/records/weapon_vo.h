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

    int CritPercent() const { return static_cast<int>(std::nearbyint(double{criticalStrikeProbability * 100})); }
    FIELDS(WeaponVo, (type, Key()), attackType, damage, maxAttackDistance, reloadTimeSec, spread, count,
           criticalDamageMultiplier, criticalStrikeProbability)
};

struct IWeaponBase : Interface {
    virtual bool Has(EObjectType type) const = 0;
    /// If there is none, logs it and returns a weapon that does no harm.
    virtual WeaponVo Get(EObjectType type) const = 0;
};
