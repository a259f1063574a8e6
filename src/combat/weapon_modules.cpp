/*
 * Works out a weapon's values from its type, its stars and its modules, and installs, buys and
 * removes those modules. An installed module is a container item whose container is the weapon's
 * uid, so ModulesOf serves the values, the slot rules and the look alike. AddModule, InstallModule
 * and PayAndUninstall all lead to Refit, which recalculates the weapon and then updates its view
 * in the game. Where something is paid, the change itself is a callback given to the transaction
 * service. Loaded items are recalculated by a system at the start, and a gained star recalculates
 * its item at once.
 */
#include "combat/weapon_modules.h"

#include "combat/weapons_workbench_stage.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "items/upkeep.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/weapon_vo.h"
#include "model/systems/command_system.h"
#include "model/systems/location_initialize_system.h"
#include "world/linkable.h"

namespace {

/// Returns the installed modules, without those that are just being removed.
std::vector<ContainerItemEntity*> ModulesOf(const ContainerItemContext& containerItem, Uid weapon) {
    std::vector<ContainerItemEntity*> modules;
    // An item without a count is taken as installed; only a count below 1 marks it as going away.
    // The type check lets callers read weaponModuleType() on the results without testing again.
    for (ContainerItemEntity* item : containerItem.GetEntitiesWithInContainer(weapon))
        if (item->hasWeaponModuleType() && !(item->hasCount() && item->count() < 1)) modules.push_back(item);
    return modules;
}

// A postAction may be empty, and calling an empty std::function throws std::bad_function_call.
void CallBack(const std::function<void()>& action) {
    if (action) action();
}

/// The effects of stars and modules on weapons are not saved, so they are calculated again.
struct InitializeQualitySystem final : ILocationInitializeSystem {
    void Initialize() override {
        for (ContainerItemEntity* item : loaded_.GetEntities()) {
            weapons_.Recalculate(item->uid());
            item->isLoaded(false); // from now on it is like any other item
        }
    }

    ContainerItemContext& containerItem_ = Need();
    Group<ContainerItemEntity> loaded_ = containerItem_.GetGroup(
        ContainerItemMatcher::AllOf(ContainerItemMatcher::Loaded()).NoneOf(ContainerItemMatcher::Destroyed()));
    IWeaponRecalculateService& weapons_ = Need();
};
REGISTER_GAME_SYSTEM(InitializeQualitySystem)

struct ChangeItemQualitySystem final : ACommandSystem<ContainerActionMatcher::IncreaseItemQuality> {
    void CarryOut(ContainerActionEntity& command) override {
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(command.increaseItemQuality().ItemUid);
        if (!item || !item->hasQuality() || !item->hasObjectType()) return;
        int quality = item->quality() + 1;
        // The maximum itself can be reached: with a MaxQuality of 3, an item goes from 2 to 3, but
        // the next command computes 4 and changes nothing.
        if (quality > improvements_.GetImprovementSettings(item->objectType()).MaxQuality()) return;
        item->ReplaceQuality(quality);
        // A game entity with the same uid keeps its own copy of the quality, so both have to be
        // set.
        if (GameEntity* inHand = game_.GetEntityWithUid(item->uid())) inHand->ReplaceQuality(quality);
        // This has to come after ReplaceQuality, because the star bonus is applied from the item
        // as it is at that moment.
        weapons_.Recalculate(item->uid());
    }

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
    IImprovementService& improvements_ = Need();
    IWeaponRecalculateService& weapons_ = Need();
};
REGISTER_GAME_SYSTEM(ChangeItemQualitySystem)

struct WeaponsWorkbenchStageCreateSystem final : IInitializeSystem {
    void Initialize() override {
        // The entity only names the prefab and sets the instantiate flag; the stage itself is not
        // built here.
        GameEntity& stage = game_.CreateEntity();
        stage.AddPrefab("WeaponsWorkbenchStage");
        stage.isInstantiate(true);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(WeaponsWorkbenchStageCreateSystem)

} // namespace

// --- the values of a weapon ---

void WeaponRecalculateService::Recalculate(Uid weaponUid) {
    ContainerItemEntity* item = containerItem_.GetEntityWithUid(weaponUid);
    if (!item || !item->hasWeapon() || !item->hasObjectType()) return;
    EObjectType type = item->objectType();
    // Starting again from the table row keeps repeated calls from adding up. With a base damage of
    // 10 and a module that gives 2, each call ends at 12; without this line the second would give
    // 14.
    item->ReplaceWeapon(weapons_.Get(type));
    // A type whose settings give no durability above 0 gets no new maximum here.
    if (int durability = objects_.GetObject(type).durability; durability > 0) item->ReplaceMaxDurability(durability);
    bonuses_.ApplyBonusByQuality(*item);
    modules_.ApplyEffects(*item);
    // This comes last because stars and modules both move the maximum. If a module worth 20 is
    // removed from a weapon with a base of 100, an item at 115 is now above its maximum and has to
    // come down.
    if (item->hasDurability() && item->hasMaxDurability() && item->durability() > item->maxDurability())
        ContainerActionExtensions::ChangeItemDurability(containerAction_, weaponUid, 0); // limits it to the new maximum
}

void WeaponModuleEffectService::ApplyEffects(ContainerItemEntity& entity) {
    if (!entity.hasWeapon()) return;
    for (const ContainerItemEntity* item : ModulesOf(containerItem_, entity.uid())) {
        const WeaponModuleVo* module = modules_.Get(item->weaponModuleType());
        // A module type without a settings row adds nothing, and the other modules still count.
        if (!module) continue;
        for (const WeaponModuleEffect& effect : module->effects) {
            // The maximum durability is a component of the item and not a part of WeaponVo, so it
            // is changed here. Each other effect is stored at once, so the next one builds on it:
            // a minimum damage of 10 with effects of 2 and 3 becomes 12, then 15.
            if (effect.effectType != EWeaponModuleEffect::Durability)
                entity.ReplaceWeapon(ApplyEffectToWeapon(entity.weapon(), effect));
            else if (entity.hasMaxDurability()) entity.ReplaceMaxDurability(entity.maxDurability() + effect.delta);
        }
    }
}

// Works on its own copy, so the caller's weapon stays as it was and must be replaced by the
// result. A negative delta lowers the value.
WeaponVo WeaponModuleEffectService::ApplyEffectToWeapon(WeaponVo weaponVo, const WeaponModuleEffect& effect) const {
    switch (effect.effectType) {
    case EWeaponModuleEffect::AttackDistance: weaponVo.maxAttackDistance += effect.delta; break;
    case EWeaponModuleEffect::MinDamage: weaponVo.damage.min += effect.delta; break;
    case EWeaponModuleEffect::MaxDamage: weaponVo.damage.max += effect.delta; break;
    case EWeaponModuleEffect::CriticalDamageChance: weaponVo.criticalStrikeProbability += effect.delta; break;
    // These leave the weapon unchanged without an error. Durability does arrive here, since
    // CalcMaxWeapon and CalcNewWeapon pass on effects of all types and leave durability to their
    // sister methods.
    case EWeaponModuleEffect::Durability:
    case EWeaponModuleEffect::Noise: break;
    default: Log::Error("[WeaponModuleEffectService] {0} not handled", effect.effectType);
    }
    return weaponVo;
}

// --- the best values ---

std::vector<WeaponModuleEffect> WeaponCharacteristicsService::GoodEffects(EObjectType objectType) const {
    std::vector<WeaponModuleEffect> effects;
    // Asking Has first matters because Get logs an error for a type without a row, and here such a
    // type simply has no effects.
    if (!availableModules_.Has(objectType)) return effects;
    // Effects are judged one by one, not per module. A module with 5 more maximum damage and 2
    // less attack distance adds just the 5, so the drawbacks never lower the best values.
    for (EWeaponModuleType type : availableModules_.Get(objectType))
        if (const WeaponModuleVo* module = modules_.Get(type))
            for (const WeaponModuleEffect& effect : module->effects)
                if (effect.delta > 0) effects.push_back(effect);
    return effects;
}

int WeaponCharacteristicsService::CalcMaxDurability(EObjectType objectType) {
    // Each delta is rounded by itself before it is added, so two deltas of 0.4 add 0 and not 1. In
    // the default rounding mode halves go to the even number: 2.5 becomes 2 and 3.5 becomes 4.
    auto rounded = [](float delta) { return static_cast<int>(std::nearbyint(delta)); };
    int durability = objects_.GetObject(objectType).durability;
    // A null result means that the type has no improvement settings, and then only modules add to
    // the base. For example, a base of 100, a star of 10.4 and a module of 20 give 130.
    if (const ImprovementSettings* settings = improvements_.TryGetImprovementSettings(objectType))
        for (auto& star : settings->improvements)
            if (star.improvementBonusType == EImprovementBonus::Durability) durability += rounded(star.delta);
    for (const WeaponModuleEffect& effect : GoodEffects(objectType))
        if (effect.effectType == EWeaponModuleEffect::Durability) durability += rounded(effect.delta);
    return durability;
}

WeaponVo WeaponCharacteristicsService::CalcMaxWeapon(EObjectType objectType) {
    WeaponVo weapon = weapons_.Get(objectType);
    // All stars are applied in the order of the settings, whatever quality a real item has, and
    // the good module effects follow.
    if (const ImprovementSettings* settings = improvements_.TryGetImprovementSettings(objectType))
        for (auto& star : settings->improvements) weapon = bonuses_.ApplyBonusToWeapon(weapon, star);
    for (const WeaponModuleEffect& effect : GoodEffects(objectType))
        weapon = effects_.ApplyEffectToWeapon(weapon, effect);
    return weapon;
}

// Unlike CalcMaxDurability this counts negative deltas too and does not round, so it shows what
// this one module really does: 100 with a delta of -7.5 gives 92.5.
float WeaponCharacteristicsService::CalcNewDurability(float entityDurability, const WeaponModuleVo& moduleVo) const {
    for (const WeaponModuleEffect& effect : moduleVo.effects)
        if (effect.effectType == EWeaponModuleEffect::Durability) entityDurability += effect.delta;
    return entityDurability;
}

WeaponVo WeaponCharacteristicsService::CalcNewWeapon(const WeaponVo& weaponVo, const WeaponModuleVo& moduleVo) const {
    WeaponVo weapon = weaponVo;
    // Drawbacks are included here. The result builds on the values passed in, so effects already
    // contained in weaponVo stay in it.
    for (const WeaponModuleEffect& effect : moduleVo.effects) weapon = effects_.ApplyEffectToWeapon(weapon, effect);
    return weapon;
}

// --- installing modules ---

bool WeaponModuleService::AddModule(EWeaponModuleType moduleType, Uid weaponUid,
                                    const std::function<void()>& postAction) {
    const WeaponModuleVo* module = modules_.Get(moduleType);
    // The new item goes straight into the container with the weapon's uid, which is what makes it
    // installed. If that fails, neither the weapon nor postAction is touched, and the caller gets
    // false.
    if (!module || !containers_.AddItem(module->objectType, 1, 1, weaponUid, {}).Success) return false;
    // Refit runs before the callback, so postAction already finds the new values.
    Refit(weaponUid);
    CallBack(postAction);
    return true;
}

// Call this after the module's container has changed, since both steps read the installed modules
// from there. A weapon without a view in the game is still recalculated; ShowInGame just returns.
void WeaponModuleService::Refit(Uid weaponUid) {
    weapons_.Recalculate(weaponUid);
    stage_.ShowInGame(weaponUid);
}

void WeaponModuleService::CraftAndInstall(EWeaponModuleType moduleType, Uid weaponUid,
                                          std::function<void()> postAction) {
    const WeaponModuleReceipt* receipt = receipts_.GetReceipt(moduleType);
    // The slot is checked before the transaction starts, so a full weapon does not use up the
    // ingredients.
    if (!receipt || containers_.GetFreeSlotIndex(weaponUid) < 0) return;
    // The lambda copies its arguments, so it stays valid even if it is run after this method has
    // returned.
    transactions_.TransactItems(receipt->income, [=, this] { AddModule(moduleType, weaponUid, postAction); });
}

void WeaponModuleService::BuyAndInstall(EWeaponModuleType moduleType, Uid weaponUid, std::function<void()> postAction) {
    // The lambda returns the result of AddModule, so the transaction learns whether the module was
    // really added.
    if (const WeaponModuleReceipt* receipt = receipts_.GetReceipt(moduleType))
        transactions_.TransactCoinsByItems(
            receipt->income, [=, this] { return AddModule(moduleType, weaponUid, postAction); },
            EIapSourceType::BuyWeaponModule);
}

void WeaponModuleService::InstallModule(Uid moduleUid, Uid weaponUid, std::function<void()> postAction) {
    ContainerItemEntity* module = containerItem_.GetEntityWithUid(moduleUid);
    if (!module || !module->hasWeaponModuleType()) return;
    const WeaponModuleVo* settings = modules_.Get(module->weaponModuleType());
    // A module without settings is treated as one that may be installed only once.
    bool isMultiple = settings && settings->moduleSlot == EWeaponModuleSlot::MultipleAllowed;
    int slot = containers_.GetFreeSlotIndex(weaponUid);
    // This refuses a full weapon and a second module of the same type. A different type that needs
    // the same moduleSlot is not noticed here; GetModuleInTheWay finds it, and the caller has to
    // ask.
    if (slot < 0 || (!isMultiple && GetInstalledModule(module->weaponModuleType(), weaponUid))) return;
    // The same item moves instead of a new one being made. Its old index belongs to the container
    // it leaves, so index and container have to change together, and both before Refit.
    module->ReplaceIndex(slot);
    module->ReplaceInContainer(weaponUid);
    Refit(weaponUid);
    CallBack(postAction);
}

void WeaponModuleService::UninstallModule(Uid moduleUid, std::function<void()> postAction) {
    const ContainerItemEntity* module = containerItem_.GetEntityWithUid(moduleUid);
    const ContainerEntity* inventory = container_.inventoryEntity();
    if (!module || !inventory) return;
    // Captures the uid and not the entity, because paying may have to wait for more room, and the
    // item is looked up again then.
    auto pay = [=, this] { PayAndUninstall(moduleUid, postAction); };
    // Room is checked before any coins are taken. If there is none, paying becomes the callback of
    // a request to expand the inventory.
    if (containers_.CanAddItem(module->objectType(), module->count(), inventory->uid())) pay();
    else containerAction_.CreateEntity().AddExpandContainer(inventory->uid(), 1, pay);
}

void WeaponModuleService::PayAndUninstall(Uid moduleUid, std::function<void()> postAction) {
    auto move = [=, this] {
        // The module is looked up again once the payment runs this. If it is gone or in no
        // container, false is returned and nothing moves.
        const ContainerItemEntity* module = containerItem_.GetEntityWithUid(moduleUid);
        if (!module || !module->hasInContainer()) return false;
        // The weapon's uid is read before the move, because afterwards the module's container is
        // the inventory and no longer leads to the weapon.
        auto moved = [this, weaponUid = module->inContainer().Uid] { Refit(weaponUid); };
        containers_.MoveItemToAnotherContainer(moduleUid, container_.inventoryEntity()->uid(),
                                               ItemToContainerSource::ModuleUninstall, moved);
        CallBack(postAction);
        return true;
    };
    transactions_.TransactCoins(prices_.UninstallWeaponModuleCost(), move, EIapSourceType::UninstallWeaponModule);
}

ContainerItemEntity* WeaponModuleService::GetInstalledModule(EWeaponModuleType moduleType, Uid weaponUid) const {
    // With several modules of the same type, the first one found is returned.
    for (ContainerItemEntity* module : ModulesOf(containerItem_, weaponUid))
        if (module->weaponModuleType() == moduleType) return module;
    return nullptr;
}

std::vector<ContainerItemEntity*> WeaponModuleService::GetAllPlayerWeapons() const {
    std::vector<ContainerItemEntity*> weapons = EcsEquipmentUtils::CarriedItems(container_, containerItem_);
    if (ContainerItemEntity* worn =
            EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, EEquipmentType::Weapon))
        weapons.push_back(worn);
    // Carried items can be anything, so this keeps just weapons whose type has a row of available
    // modules. The worn weapon has to pass the same test.
    std::erase_if(weapons, [&](const ContainerItemEntity* item) {
        return !item->hasWeapon() || !item->hasObjectType() || !availableModules_.Has(item->objectType());
    });
    return weapons;
}

std::vector<ContainerItemEntity*> WeaponModuleService::GetWeaponAndPlayerModules(EWeaponModuleType moduleType,
                                                                                 Uid weaponUid) const {
    std::vector<ContainerItemEntity*> modules = ModulesOf(containerItem_, weaponUid),
                                      carried = EcsEquipmentUtils::CarriedItems(container_, containerItem_);
    // Installed modules have to stay in front. Appending the carried ones and then filtering keeps
    // that order, as std::erase_if does not rearrange what remains.
    modules.insert(modules.end(), carried.begin(), carried.end());
    std::erase_if(modules, [&](const ContainerItemEntity* item) {
        return !item->hasWeaponModuleType() || item->weaponModuleType() != moduleType;
    });
    return modules;
}

std::vector<EWeaponModuleType> WeaponModuleService::GetWeaponAvailableModules(Uid weaponUid) const {
    const ContainerItemEntity* item = containerItem_.GetEntityWithUid(weaponUid);
    // A type without a row gives an empty list too, so an empty result does not prove that the
    // item is missing.
    if (item && item->hasObjectType()) return availableModules_.Get(item->objectType());
    Log::Error("[WeaponModuleService] Not a weapon {0}", item ? ToText(*item) : ToText(weaponUid));
    return {};
}

const ContainerItemEntity* WeaponModuleService::GetModuleInTheWay(EWeaponModuleType moduleType, Uid weaponUid) const {
    const WeaponModuleVo* wanted = modules_.Get(moduleType);
    // Modules of the slot MultipleAllowed block nothing and are blocked by nothing, so the search
    // is skipped.
    if (!wanted || wanted->moduleSlot == EWeaponModuleSlot::MultipleAllowed) return nullptr;
    for (const ContainerItemEntity* item : ModulesOf(containerItem_, weaponUid)) {
        const WeaponModuleVo* installed = modules_.Get(item->weaponModuleType());
        // The slots are compared and not the types, so two different modules for one slot exclude
        // each other, and so do two of the same type.
        if (installed && installed->moduleSlot == wanted->moduleSlot) return item;
    }
    return nullptr;
}

bool WeaponModuleService::CanInstallModule(EWeaponModuleType moduleType, Uid weaponUid) const {
    // Slot index 0 is a valid free slot; a negative index means full. Receipt and price are not
    // part of this answer.
    return modules_.Get(moduleType) && containers_.GetFreeSlotIndex(weaponUid) >= 0 &&
           !GetModuleInTheWay(moduleType, weaponUid);
}

// --- showing modules ---

namespace {

struct WeaponsWorkbenchStageService final : Implements<IWeaponsWorkbenchStageService> {
    // These calls go straight on to the stage in the holder, so it must hold one by then.
    void EnableStage() override { stage_.Value()->Enable(); }
    void DisableStage() override { stage_.Value()->Disable(); }
    void RotateWeapon(const Vector2& dragDelta) override { stage_.Value()->RotateWeapon(dragDelta); }
    void ResetWeaponRotation() override { stage_.Value()->ResetWeaponRotation(); }
    void ShowInWeaponsWorkbench(Uid weaponUid, std::optional<EWeaponModuleType> previewModuleType) override {
        if (const ContainerItemEntity* weapon = containerItem_.GetEntityWithUid(weaponUid);
            weapon && weapon->hasObjectType())
            stage_.Value()->Configure(weapon->objectType(), InstalledModules(weaponUid), previewModuleType);
    }
    void ShowInGame(Uid weaponUid) override {
        // The view belongs to the entity in the game context, while the modules are read from the
        // container items; the shared uid joins the two.
        const GameEntity* weapon = game_.GetEntityWithUid(weaponUid);
        ILinkable* view = weapon && weapon->hasLink() ? weapon->link().View.Get() : nullptr;
        Transform* transform = view ? view->LinkTransform() : nullptr;
        // A weapon that is not shown in the game is a normal case, because Refit calls this for
        // whichever weapon was changed.
        if (!transform) return;
        if (auto* attachments = transform->GetObject().Get<IWeaponAttachments>())
            attachments->Configure(InstalledModules(weaponUid), {});
    }

    std::vector<EWeaponModuleType> InstalledModules(Uid weaponUid) const {
        std::vector<EWeaponModuleType> types;
        for (const ContainerItemEntity* module : ModulesOf(containerItem_, weaponUid))
            types.push_back(module->weaponModuleType());
        return types;
    }

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
    IWeaponsWorkbenchStageHolder& stage_ = Need();
};
REGISTER_MATCH_SERVICE(WeaponsWorkbenchStageService)

} // namespace

REGISTER_MATCH_SERVICE(WeaponCharacteristicsService)
REGISTER_MATCH_SERVICE(WeaponModuleEffectService)
REGISTER_MATCH_SERVICE(WeaponModuleService)
REGISTER_MATCH_SERVICE(WeaponRecalculateService)
