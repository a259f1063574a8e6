// Making containers, and finding them and what they hold.
#pragma once

#include "model/records/container_sources.h"
#include "model/records/items.h"
#include "model/uid.h"

class ContainerContext;
class ContainerEntity;
class ContainerItemContext;
class ContainerItemEntity;
class GameContext;
class GameEntity;

/// Who belongs to a thing in the world or to an item has its `Uid`: chest, loot container, backpack, modules of a
/// weapon.
namespace ContainerExtensions {

ContainerEntity& CreateInventory(ContainerContext& context, Uid owner, const ContainerSettings& settings);
/// Without slots: it grows with what comes in.
ContainerEntity& CreateInbox(ContainerContext& context, Uid owner);
ContainerEntity& CreateEquipment(ContainerContext& context, Uid owner);
ContainerEntity& CreateWeaponModuleContainer(ContainerContext& context, Uid weaponUid, int capacity);
ContainerEntity& CreateRestorableContainer(ContainerContext& context, Uid uid);
ContainerEntity& CreateDropContainer(ContainerContext& context, Uid uid);
ContainerEntity& CreateBackpack(ContainerContext& context, Uid itemUid);
ContainerEntity& CreateInnerContainer(ContainerContext& context, Uid mainContainerUid, int capacity);
ContainerEntity& CreateChest(ContainerContext& context, Uid mainUid, EObjectType objectType,
                             std::optional<Uid> ownerUid);

bool IsInventoryOrInbox(const ContainerContext& context, Uid uid);
bool IsInventoryOrInbox(const ContainerContext& context, const ContainerEntity& container);
bool IsInventory(const ContainerContext& context, Uid uid);
/// The first cell without a stack; -1 if there is none.
int FreeCell(const ContainerItemContext& items, const ContainerEntity& container);
/// A container that shrinks leaves nothing where it cannot be reached. What lay in a cell that is gone moves to a free
/// one, there or with the player, and else to his inbox.
void SetCapacity(ContainerContext& context, ContainerItemContext& items, ContainerEntity& container, int capacity);
/// What is said of items that are taken out of the container.
ItemToContainerSource GetAddItemSource(const GameContext& game, const ContainerEntity& container);
/// What the dead leave behind.
bool IsOfEnemy(const GameEntity& thing);
/// Nobody needs to look into the loot container: the player has seen that nothing is left, or it is a dead one's.
bool IsKnownToBeEmpty(const GameEntity& thing, const ContainerContext& containers, const ContainerItemContext& items);
/// The locked part of a loot container; null if it has none.
ContainerEntity* TryGetInnerContainer(const ContainerContext& context, Uid mainContainerUid);

} // namespace ContainerExtensions

namespace ContainerItemExtensions {

/// What was emptied can be read until the end of the frame, but takes no cell and is not filled again.
bool IsGone(const ContainerItemEntity& item);
/// The first stack of that kind in the container that is not used up or worn out; null if there is none.
ContainerItemEntity* FindStack(const ContainerItemContext& context, Uid container, EObjectType type);

/// Slots of stations and of what is broken stay when they are empty.
ContainerItemEntity& CreateRestorableSlot(ContainerItemContext& context, Uid inContainerUid, int index,
                                          const ItemVo& item);
void InitRestorableSlot(ContainerItemEntity& item);
ContainerItemEntity& CreateStationSlot(ContainerItemContext& context, Uid stationUid);
ContainerItemEntity& CreateBlueprintSlot(ContainerItemContext& context, Uid stationUid);
void InitStationSlot(ContainerItemEntity& item);

} // namespace ContainerItemExtensions

namespace EcsEquipmentUtils {

/// What the player wears of that type, which is what lies in his equipment; null if nothing. The container of a
/// backpack has the same `Uid`.
ContainerItemEntity* FindEquippedItem(const ContainerContext& container, const ContainerItemContext& containerItem,
                                      EEquipmentType equipmentType);
/// The backpack that he wears.
ContainerItemEntity* WornBackpack(const ContainerContext& container, const ContainerItemContext& containerItem);
/// All that the player carries: in his inventory, then in the backpack that he wears.
std::vector<ContainerItemEntity*> CarriedItems(const ContainerContext& container,
                                               const ContainerItemContext& containerItem);

} // namespace EcsEquipmentUtils
