/*
 * Builds carried items from the settings of their type and finds existing ones for the player.
 * Creation gives an entity its identity first and then derives the remaining components from
 * several settings tables, so a type gains abilities by being listed there. Initialization is kept
 * apart from creation and mostly replaces components, which lets it run on an entity that already
 * has some. The search only reads, and goes through the places in a fixed order.
 */
#include "items/container_item_factory.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/systems/uid_generator.h"

// Groups not listed are refused, so a new group must be added here before ContainerItemFactory can
// create its items.
bool CanBeCarried(ObjectGroupType group) {
    switch (group) {
    case ObjectGroupType::Item:
    case ObjectGroupType::Resource:
    case ObjectGroupType::Consumable:
    case ObjectGroupType::Structure:
    case ObjectGroupType::Station:
    case ObjectGroupType::Tool: return true;
    default: return false;
    }
}

ContainerItemEntity& ContainerItemFactory::Create(EObjectType objectType) {
    const ObjectSettingVo& settings = objects_.GetObject(objectType);
    // Checked before the entity exists, so a refused type leaves no half-built item behind.
    if (!CanBeCarried(settings.objectGroup))
        throw std::logic_error(Format("[ContainerItemFactory] {0} cannot be carried", objectType));

    ContainerItemEntity& item = containerItem_.CreateEntity();
    // The uid must come before InitializeEntity, which reads it to create the container for
    // modules.
    item.AddUid(UidGenerator::Next());
    item.AddObjectType(objectType);
    InitializeEntity(item, settings);
    // Current durability is set only for new items. InitializeEntity sets just the maximum, so an
    // item that is already worn keeps its wear.
    if (settings.durability > 0) item.AddDurability(settings.durability);
    return item;
}

void ContainerItemFactory::InitializeEntity(ContainerItemEntity& entity, const ObjectSettingVo& settings) {
    InitializeByGroup(entity, settings);
    if (settings.equipmentType != EEquipmentType::None) {
        entity.ReplaceEquippable(settings.equipmentType);
        entity.isBackpack(settings.equipmentType == EEquipmentType::Backpack);
    }
    if (settings.durability > 0) entity.ReplaceMaxDurability(settings.durability);
    if (weapons_.Has(settings.type)) entity.ReplaceWeapon(weapons_.Get(settings.type));
    // The modules of a weapon lie in a container with the weapon's own uid, with one slot for each
    // module type it takes: three types give a capacity of 3. An existing container is kept, as a
    // second one would share its uid.
    if (Uid uid = entity.uid(); availableModules_.Has(settings.type) && !container_.GetEntityWithUid(uid))
        ContainerExtensions::CreateWeaponModuleContainer(container_, uid,
                                                         static_cast<int>(availableModules_.Get(settings.type).size()));
    if (auto moduleType = modules_.GetModuleType(settings.type)) entity.ReplaceWeaponModuleType(*moduleType);
    // Items that can be improved start with no stars; a quality already present is kept.
    if (!entity.hasQuality() && improvements_.HasImprovementSettings(settings.type)) entity.AddQuality(0);
    entity.ReplaceCapacity(settings.maxItemCountInSlot);
}

void ContainerItemFactory::InitializeByGroup(ContainerItemEntity& entity, const ObjectSettingVo& settings) {
    switch (settings.objectGroup) {
    case ObjectGroupType::Resource: entity.isResource(true); break;
    case ObjectGroupType::Consumable:
        // A consumable without an entry in the settings stays without the flag. Effects that are
        // zero or negative get no component, so the presence of one means that the item gives
        // something.
        if (const ConsumableObjectVo* gives = consumables_.GetConsumableNullable(settings.type)) {
            entity.isConsumable(true);
            if (gives->health > 0) entity.ReplaceHealth(gives->health);
            if (gives->hunger > 0) entity.ReplaceHunger(gives->hunger);
            if (gives->thirst > 0) entity.ReplaceThirst(gives->thirst);
            if (gives->stamina > 0) entity.ReplaceStamina(gives->stamina);
        }
        break;
    case ObjectGroupType::Structure: entity.isFurniture(true); break;
    case ObjectGroupType::Station:
        // A station is placed like other furniture, so it carries both marks.
        entity.isFurniture(true);
        entity.ReplaceStation(stations_.GetStationSetting(settings.type).stationType);
        break;
    case ObjectGroupType::Tool: entity.isTool(true); break;
    default: break;
    }
}

// Returns the first stack found: from the inventory, then the worn backpack, then the stations.
// Null if none of them has the type.
ContainerItemEntity* ContainerItemService::GetFirstItemFromInventoryOrChests(EObjectType objectType) {
    using ContainerItemExtensions::FindStack;
    if (const ContainerEntity* inventory = container_.inventoryEntity())
        if (ContainerItemEntity* item = FindStack(containerItem_, inventory->uid(), objectType)) return item;
    if (const auto* backpack = EcsEquipmentUtils::WornBackpack(container_, containerItem_))
        if (ContainerItemEntity* item = FindStack(containerItem_, backpack->uid(), objectType)) return item;
    // Only completed stations that are not destroyed are searched. The uid of a station is also
    // that of the container with its items.
    for (const CraftStationEntity* station : craftStation_.GetGroup(
             CraftStationMatcher::AllOf(CraftStationMatcher::Station(), CraftStationMatcher::Completed())
                 .NoneOf(CraftStationMatcher::Destroyed())))
        if (ContainerItemEntity* item = FindStack(containerItem_, station->uid(), objectType)) return item;
    return nullptr;
}

REGISTER_MATCH_SERVICE(ContainerItemFactory)
REGISTER_MATCH_SERVICE(ContainerItemService)
