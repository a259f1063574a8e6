// The values of thrown items.
#pragma once

#include "engine/interface.h"
#include "engine/math/range.h"
#include "model/records/burning_buff.h"
#include "model/tables/rows.h"

struct ThrowableSettingsVo {
    EObjectType type{};
    float offsetToShotDirection = 1, offsetToUpDirection = 1; // metres from the player to the start of the flight
    std::string prefabNameToSpawn;
    float throwingSpeed = 0,       // metres per second
        throwingVerticalSpeed = 0; // 0 throws straight ahead, 1 throws 45° upwards
    FIELDS(ThrowableSettingsVo, (type, Key()), offsetToShotDirection, offsetToUpDirection, prefabNameToSpawn,
           throwingSpeed, throwingVerticalSpeed)
};

struct IThrowableSettingsBase : Interface {
    /// Throws if the type cannot be thrown.
    virtual const ThrowableSettingsVo& Get(EObjectType type) const = 0;
    virtual bool IsThrowable(EObjectType type) const = 0;
};

struct FragGrenadeVo {
    EObjectType type{};
    Range damage;
    float damageRadius = 0;
    FxType fxExplosionType{};
    FIELDS(FragGrenadeVo, (type, Key()), damage, damageRadius, fxExplosionType)
};

struct IncendiaryGrenadeVo {
    EObjectType type{};
    float buffActivationRadius = 0, fireDuration = 0;
    BurningBuff burningBuff;
    FxType fxExplosionType{};
    FIELDS(IncendiaryGrenadeVo, (type, Key()), buffActivationRadius, fireDuration, burningBuff, fxExplosionType)
};

struct IGrenadeSettingsBase : Interface {
    /// Throws if there is no row for the type, like the next function. Incendiary grenades have a row in both lists.
    virtual const FragGrenadeVo& GetFragGrenadeByType(EObjectType type) const = 0;
    virtual const IncendiaryGrenadeVo& GetIncendiaryGrenadeByType(EObjectType type) const = 0;
};
