// The modules of weapons, and how they change a weapon. They are in a container with the weapon's `Uid`.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/uid.h"

class ContainerActionContext;
class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
struct IContainerService;
struct IImprovementBase;
struct IImprovementBonusService;
struct IObjectsSettingBase;
struct ITransactionBase;
struct ITransactionService;
struct IWeaponBase;
struct IWeaponModuleEffectService;
struct IWeaponsWorkbenchStageService;

struct IWeaponRecalculateService : Interface {
    /// Calculates the weapon's values from its type, its stars and its modules. Does nothing if the item is not a
    /// weapon.
    virtual void Recalculate(Uid weaponUid) = 0;
};

class WeaponRecalculateService final : public Implements<IWeaponRecalculateService> {
public:
    void Recalculate(Uid weaponUid) override;

private:
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IWeaponBase& weapons_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IImprovementBonusService& bonuses_ = Need();
    IWeaponModuleEffectService& modules_ = Need();
};

struct IWeaponModuleEffectService : Interface {
    virtual void ApplyEffects(ContainerItemEntity& entity) = 0;
    virtual WeaponVo ApplyEffectToWeapon(WeaponVo weaponVo, const WeaponModuleEffect& effect) const = 0;
};

class WeaponModuleEffectService final : public Implements<IWeaponModuleEffectService> {
public:
    void ApplyEffects(ContainerItemEntity& entity) override;
    WeaponVo ApplyEffectToWeapon(WeaponVo weaponVo, const WeaponModuleEffect& effect) const override;

private:
    ContainerItemContext& containerItem_ = Need();
    IWeaponModuleBase& modules_ = Need();
};

/// The best values that a weapon can have.
struct IWeaponCharacteristicsService : Interface {
    // These return the values with all stars and all useful modules.
    virtual int CalcMaxDurability(EObjectType objectType) = 0;
    virtual WeaponVo CalcMaxWeapon(EObjectType objectType) = 0;
    // These return the values with one more module.
    virtual float CalcNewDurability(float entityDurability, const WeaponModuleVo& moduleVo) const = 0;
    virtual WeaponVo CalcNewWeapon(const WeaponVo& weaponVo, const WeaponModuleVo& moduleVo) const = 0;
};

class WeaponCharacteristicsService final : public Implements<IWeaponCharacteristicsService> {
public:
    int CalcMaxDurability(EObjectType objectType) override;
    WeaponVo CalcMaxWeapon(EObjectType objectType) override;
    float CalcNewDurability(float entityDurability, const WeaponModuleVo& moduleVo) const override;
    WeaponVo CalcNewWeapon(const WeaponVo& weaponVo, const WeaponModuleVo& moduleVo) const override;

private:
    /// Returns the useful effects of all modules that the type can have.
    std::vector<WeaponModuleEffect> GoodEffects(EObjectType objectType) const;

    IWeaponBase& weapons_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IImprovementBase& improvements_ = Need();
    IImprovementBonusService& bonuses_ = Need();
    IWeaponAvailableModuleBase& availableModules_ = Need();
    IWeaponModuleBase& modules_ = Need();
    IWeaponModuleEffectService& effects_ = Need();
};

/// Installs, removes and finds modules. `postAction` runs after success, and may be empty.
struct IWeaponModuleService : Interface {
    virtual void CraftAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) = 0;
    virtual void BuyAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) = 0;
    /// Installs a module that the player has. The caller checks that its slot is free.
    virtual void InstallModule(Uid moduleUid, Uid weaponUid, std::function<void()> postAction) = 0;
    /// Moves the module to the inventory, for coins.
    virtual void UninstallModule(Uid moduleUid, std::function<void()> postAction) = 0;
    virtual ContainerItemEntity* GetInstalledModule(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
    /// Returns the weapons that can have modules.
    virtual std::vector<ContainerItemEntity*> GetAllPlayerWeapons() const = 0;
    /// Returns installed modules first, then those that the player carries.
    virtual std::vector<ContainerItemEntity*> GetWeaponAndPlayerModules(EWeaponModuleType moduleType,
                                                                        Uid weaponUid) const = 0;
    virtual std::vector<EWeaponModuleType> GetWeaponAvailableModules(Uid weaponUid) const = 0;
    /// Returns the installed module that has to be removed first, because both need the same part of the weapon. Null
    /// if there is none.
    virtual const ContainerItemEntity* GetModuleInTheWay(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
    virtual bool CanInstallModule(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
};

class WeaponModuleService final : public Implements<IWeaponModuleService> {
public:
    void CraftAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) override;
    void BuyAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) override;
    void InstallModule(Uid moduleUid, Uid weaponUid, std::function<void()> postAction) override;
    void UninstallModule(Uid moduleUid, std::function<void()> postAction) override;
    ContainerItemEntity* GetInstalledModule(EWeaponModuleType moduleType, Uid weaponUid) const override;
    std::vector<ContainerItemEntity*> GetAllPlayerWeapons() const override;
    std::vector<ContainerItemEntity*> GetWeaponAndPlayerModules(EWeaponModuleType moduleType,
                                                                Uid weaponUid) const override;
    std::vector<EWeaponModuleType> GetWeaponAvailableModules(Uid weaponUid) const override;
    const ContainerItemEntity* GetModuleInTheWay(EWeaponModuleType moduleType, Uid weaponUid) const override;
    bool CanInstallModule(EWeaponModuleType moduleType, Uid weaponUid) const override;

private:
    bool AddModule(EWeaponModuleType moduleType, Uid weaponUid, const std::function<void()>& postAction);
    void PayAndUninstall(Uid moduleUid, std::function<void()> postAction);
    /// Updates the values and the look of the weapon, even in the player's hands.
    void Refit(Uid weaponUid);

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IContainerService& containers_ = Need();
    ITransactionService& transactions_ = Need();
    ITransactionBase& prices_ = Need();
    IWeaponModuleBase& modules_ = Need();
    IWeaponAvailableModuleBase& availableModules_ = Need();
    IWeaponModuleReceiptBase& receipts_ = Need();
    IWeaponRecalculateService& weapons_ = Need();
    IWeaponsWorkbenchStageService& stage_ = Need();
};

struct IWeaponsWorkbenchStageService : Interface {
    virtual void EnableStage() = 0;
    virtual void DisableStage() = 0;
    virtual void RotateWeapon(const Vector2& dragDelta) = 0;
    virtual void ResetWeaponRotation() = 0;
    virtual void ShowInWeaponsWorkbench(Uid weaponUid, std::optional<EWeaponModuleType> previewModuleType) = 0;
    /// Shows the installed modules on the weapon in the player's hands.
    virtual void ShowInGame(Uid weaponUid) = 0;
};
