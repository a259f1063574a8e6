// Parts that weapons are fitted with, and what weapons become by them. They lie in a container with the weapon's `Uid`.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "inventory/items/weapon_modules.h"
#include "model/uid.h"
#include "persistence/tables/weapon_vo.h"

class ContainerItemEntity;

class IWeaponRecalculateService {
public:
    virtual ~IWeaponRecalculateService() = default;
    /// From the numbers of its kind, its stars and its modules. What is no weapon is left alone.
    virtual void Recalculate(Uid weaponUid) = 0;
};

class IWeaponModuleEffectService {
public:
    virtual ~IWeaponModuleEffectService() = default;
    virtual void ApplyEffects(ContainerItemEntity& entity) = 0;
    virtual WeaponVo ApplyEffectToWeapon(WeaponVo weaponVo, const WeaponModuleEffect& effect) const = 0;
};

/// What a weapon could be.
class IWeaponCharacteristicsService {
public:
    virtual ~IWeaponCharacteristicsService() = default;
    // With all stars and every module that does it good.
    virtual int CalcMaxDurability(EObjectType objectType) = 0;
    virtual WeaponVo CalcMaxWeapon(EObjectType objectType) = 0;
    // With one module more.
    virtual float CalcNewDurability(float entityDurability, const WeaponModuleVo& moduleVo) const = 0;
    virtual WeaponVo CalcNewWeapon(const WeaponVo& weaponVo, const WeaponModuleVo& moduleVo) const = 0;
};

/// `postAction` runs after success and may be empty.
class IWeaponModuleService {
public:
    virtual ~IWeaponModuleService() = default;
    virtual void CraftAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) = 0;
    virtual void BuyAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) = 0;
    /// A module that the player has. Whether its slot is free is for the caller to ask.
    virtual void InstallModule(Uid moduleUid, Uid weaponUid, std::function<void()> postAction) = 0;
    /// Into the inventory, for coins.
    virtual void UninstallModule(Uid moduleUid, std::function<void()> postAction) = 0;
    virtual ContainerItemEntity* GetInstalledModule(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
    /// Those that take modules.
    virtual std::vector<ContainerItemEntity*> GetAllPlayerWeapons() const = 0;
    /// The installed ones first, then those that the player carries.
    virtual std::vector<ContainerItemEntity*> GetWeaponAndPlayerModules(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
    virtual std::vector<EWeaponModuleType> GetWeaponAvailableModules(Uid weaponUid) const = 0;
    virtual bool CanInstallModule(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
};

class IWeaponsWorkbenchStageService {
public:
    virtual ~IWeaponsWorkbenchStageService() = default;
    virtual void EnableStage() = 0;
    virtual void DisableStage() = 0;
    virtual void RotateWeapon(const Vector2& dragDelta) = 0;
    virtual void ResetWeaponRotation() = 0;
    virtual void ShowInWeaponsWorkbench(Uid weaponUid, std::optional<EWeaponModuleType> previewModuleType) = 0;
    /// Fits the weapon in the player's hands with what is installed.
    virtual void ShowInGame(Uid weaponUid) = 0;
};
