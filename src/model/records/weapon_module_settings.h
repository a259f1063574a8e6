// Modules that can be installed on a weapon.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/interface.h"
#include "model/records/items.h"
#include "model/tables/rows.h"

struct WeaponModuleEffect {
    EWeaponModuleEffect effectType{};
    float delta = 0;
    FIELDS(WeaponModuleEffect, (effectType, Key()), delta)
};

struct WeaponModuleVo {
    EObjectType objectType{}; // the module's item
    EWeaponModuleType moduleType{};
    EWeaponModuleSlot moduleSlot{};
    std::vector<WeaponModuleEffect> effects;
    FIELDS(WeaponModuleVo, objectType, (moduleType, Defines()), moduleSlot, effects)
};

struct IWeaponModuleBase : Interface {
    /// None if the item is not a module.
    virtual std::optional<EWeaponModuleType> GetModuleType(EObjectType objectType) const = 0;
    /// Null if there is none, which is logged.
    virtual const WeaponModuleVo* Get(EWeaponModuleType moduleType) const = 0;
};

struct WeaponModuleReceipt {
    EWeaponModuleType moduleType{};
    std::vector<ItemVo> income;
    FIELDS(WeaponModuleReceipt, (moduleType, Key()), income)
};

struct IWeaponModuleReceiptBase : Interface {
    /// Null if there is none, which is logged.
    virtual const WeaponModuleReceipt* GetReceipt(EWeaponModuleType moduleType) const = 0;
};

struct IWeaponModulePlacementIconBase : Interface {
    /// Null if there is none, which is logged.
    virtual std::shared_ptr<const Sprite> Get(EWeaponModuleType moduleType) const = 0;
};

struct IWeaponAvailableModuleBase : Interface {
    virtual bool Has(EObjectType objectType) const = 0;
    /// If there is none, logs it and returns an empty list.
    virtual const std::vector<EWeaponModuleType>& Get(EObjectType objectType) const = 0;
};
