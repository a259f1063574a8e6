// Parts that weapons are fitted with, and what weapons become by them. They lie in a container with the weapon's `Uid`.
#pragma once

#include "combat/weapon_module_settings.h"
#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/weapon_vo.h"
#include "model/uid.h"

class ContainerActionContext;
class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class GameContext;
class IContainerService;
class IImprovementBase;
class IImprovementBonusService;
class IObjectsSettingBase;
class ITransactionBase;
class ITransactionService;
class IWeaponBase;
class IWeaponModuleEffectService;
class IWeaponsWorkbenchStageHolder;

class IWeaponRecalculateService {
public:
    virtual ~IWeaponRecalculateService() = default;
    /// From the numbers of its kind, its stars and its modules. What is no weapon is left alone.
    virtual void Recalculate(Uid weaponUid) = 0;
};

class WeaponRecalculateService final : public Implements<IWeaponRecalculateService> {
public:
    WeaponRecalculateService(ContainerItemContext& containerItem, IWeaponBase& weapons, IObjectsSettingBase& objects,
                             IImprovementBonusService& bonuses, IWeaponModuleEffectService& modules)
        : containerItem_(containerItem), weapons_(weapons), objects_(objects), bonuses_(bonuses), modules_(modules) {}
    void Recalculate(Uid weaponUid) override;

private:
    ContainerItemContext& containerItem_;
    IWeaponBase& weapons_;
    IObjectsSettingBase& objects_;
    IImprovementBonusService& bonuses_;
    IWeaponModuleEffectService& modules_;
};

class IWeaponModuleEffectService {
public:
    virtual ~IWeaponModuleEffectService() = default;
    virtual void ApplyEffects(ContainerItemEntity& entity) = 0;
    virtual WeaponVo ApplyEffectToWeapon(WeaponVo weaponVo, const WeaponModuleEffect& effect) const = 0;
};

class WeaponModuleEffectService final : public Implements<IWeaponModuleEffectService> {
public:
    WeaponModuleEffectService(ContainerItemContext& containerItem, IWeaponModuleBase& modules)
        : containerItem_(containerItem), modules_(modules) {}
    void ApplyEffects(ContainerItemEntity& entity) override;
    WeaponVo ApplyEffectToWeapon(WeaponVo weaponVo, const WeaponModuleEffect& effect) const override;

private:
    ContainerItemContext& containerItem_;
    IWeaponModuleBase& modules_;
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

class WeaponCharacteristicsService final : public Implements<IWeaponCharacteristicsService> {
public:
    WeaponCharacteristicsService(IWeaponBase& weapons, IObjectsSettingBase& objects, IImprovementBase& improvements,
                                 IImprovementBonusService& bonuses, IWeaponAvailableModuleBase& availableModules,
                                 IWeaponModuleBase& modules, IWeaponModuleEffectService& effects)
        : weapons_(weapons), objects_(objects), improvements_(improvements), bonuses_(bonuses),
          availableModules_(availableModules), modules_(modules), effects_(effects) {}
    int CalcMaxDurability(EObjectType objectType) override;
    WeaponVo CalcMaxWeapon(EObjectType objectType) override;
    float CalcNewDurability(float entityDurability, const WeaponModuleVo& moduleVo) const override;
    WeaponVo CalcNewWeapon(const WeaponVo& weaponVo, const WeaponModuleVo& moduleVo) const override;

private:
    /// Of every module that the kind can take.
    std::vector<WeaponModuleEffect> GoodEffects(EObjectType objectType) const;

    IWeaponBase& weapons_;
    IObjectsSettingBase& objects_;
    IImprovementBase& improvements_;
    IImprovementBonusService& bonuses_;
    IWeaponAvailableModuleBase& availableModules_;
    IWeaponModuleBase& modules_;
    IWeaponModuleEffectService& effects_;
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
    virtual std::vector<ContainerItemEntity*> GetWeaponAndPlayerModules(EWeaponModuleType moduleType,
                                                                        Uid weaponUid) const = 0;
    virtual std::vector<EWeaponModuleType> GetWeaponAvailableModules(Uid weaponUid) const = 0;
    virtual bool CanInstallModule(EWeaponModuleType moduleType, Uid weaponUid) const = 0;
};

class WeaponModuleService final : public Implements<IWeaponModuleService> {
public:
    WeaponModuleService(ContainerContext& container, ContainerItemContext& containerItem,
                        ContainerActionContext& containerAction, IContainerService& containers,
                        ITransactionService& transactions, ITransactionBase& prices, IWeaponModuleBase& modules,
                        IWeaponAvailableModuleBase& availableModules, IWeaponModuleReceiptBase& receipts,
                        IWeaponRecalculateService& weapons)
        : container_(container), containerItem_(containerItem), containerAction_(containerAction),
          containers_(containers), transactions_(transactions), prices_(prices), modules_(modules),
          availableModules_(availableModules), receipts_(receipts), weapons_(weapons) {}

    void CraftAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) override;
    void BuyAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) override;
    void InstallModule(Uid moduleUid, Uid weaponUid, std::function<void()> postAction) override;
    void UninstallModule(Uid moduleUid, std::function<void()> postAction) override;
    ContainerItemEntity* GetInstalledModule(EWeaponModuleType moduleType, Uid weaponUid) const override;
    std::vector<ContainerItemEntity*> GetAllPlayerWeapons() const override;
    std::vector<ContainerItemEntity*> GetWeaponAndPlayerModules(EWeaponModuleType moduleType,
                                                                Uid weaponUid) const override;
    std::vector<EWeaponModuleType> GetWeaponAvailableModules(Uid weaponUid) const override;
    bool CanInstallModule(EWeaponModuleType moduleType, Uid weaponUid) const override;

private:
    /// In the inventory and the worn backpack.
    std::vector<ContainerItemEntity*> Carried() const;
    bool AddModule(EWeaponModuleType moduleType, Uid weaponUid, const std::function<void()>& postAction);
    void PayAndUninstall(Uid moduleUid, std::function<void()> postAction);

    ContainerContext& container_;
    ContainerItemContext& containerItem_;
    ContainerActionContext& containerAction_;
    IContainerService& containers_;
    ITransactionService& transactions_;
    ITransactionBase& prices_;
    IWeaponModuleBase& modules_;
    IWeaponAvailableModuleBase& availableModules_;
    IWeaponModuleReceiptBase& receipts_;
    IWeaponRecalculateService& weapons_;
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

class WeaponsWorkbenchStageService final : public Implements<IWeaponsWorkbenchStageService> {
public:
    WeaponsWorkbenchStageService(ContainerItemContext& containerItem, GameContext& game,
                                 IWeaponsWorkbenchStageHolder& stage)
        : containerItem_(containerItem), game_(game), stage_(stage) {}
    void EnableStage() override;
    void DisableStage() override;
    void RotateWeapon(const Vector2& dragDelta) override;
    void ResetWeaponRotation() override;
    void ShowInWeaponsWorkbench(Uid weaponUid, std::optional<EWeaponModuleType> previewModuleType) override;
    void ShowInGame(Uid weaponUid) override;

private:
    std::vector<EWeaponModuleType> InstalledModules(Uid weaponUid) const;

    ContainerItemContext& containerItem_;
    GameContext& game_;
    IWeaponsWorkbenchStageHolder& stage_;
};
