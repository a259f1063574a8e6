// Creates containers, and finds them and their contents.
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

/// A container has the same `Uid` as the object or item that it belongs to: a chest, a box, a backpack or a weapon.
namespace ContainerExtensions {

ContainerEntity& CreateInventory(ContainerContext& context, Uid owner, const ContainerSettings& settings);
/// Starts without slots, and grows as items come in.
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
/// Returns the first free slot, or -1.
int FreeCell(const ContainerItemContext& items, const ContainerEntity& container);
/// Changes the number of slots. Items in removed slots move to a free slot of this container or of the player, or else
/// to the inbox.
void SetCapacity(ContainerContext& context, ContainerItemContext& items, ContainerEntity& container, int capacity);
/// Returns the source that is reported for items from this container.
ItemToContainerSource GetAddItemSource(const GameContext& game, const ContainerEntity& container);
/// Whether the container is the loot of an enemy.
bool IsOfEnemy(const GameEntity& thing);
/// Whether the loot container is empty and the player can know it: they have searched the container, or it belongs to
/// an enemy.
bool IsKnownToBeEmpty(const GameEntity& thing, const ContainerContext& containers, const ContainerItemContext& items);
/// Returns the locked part of a loot container, or null.
ContainerEntity* TryGetInnerContainer(const ContainerContext& context, Uid mainContainerUid);

} // namespace ContainerExtensions

namespace ContainerItemExtensions {

/// Whether the stack has been emptied. It can be read until the end of the frame, but takes up no slot and is not
/// refilled.
bool IsGone(const ContainerItemEntity& item);
bool IsWornOut(const ContainerItemEntity& item);
/// Returns the first stack of that type in the container that is not used up or worn out, or null.
ContainerItemEntity* FindStack(const ContainerItemContext& context, Uid container, EObjectType type);

/// Slots of stations and of broken things remain when they are empty.
ContainerItemEntity& CreateRestorableSlot(ContainerItemContext& context, Uid inContainerUid, int index,
                                          const ItemVo& item);
void InitRestorableSlot(ContainerItemEntity& item);
ContainerItemEntity& CreateStationSlot(ContainerItemContext& context, Uid stationUid);
ContainerItemEntity& CreateBlueprintSlot(ContainerItemContext& context, Uid stationUid);
void InitStationSlot(ContainerItemEntity& item);

} // namespace ContainerItemExtensions

namespace EcsEquipmentUtils {

/// Returns what the player wears of that type, or null. All items in the equipment are worn. The container of a
/// backpack has the same `Uid` as the backpack.
ContainerItemEntity* FindEquippedItem(const ContainerContext& container, const ContainerItemContext& containerItem,
                                      EEquipmentType equipmentType);
ContainerItemEntity* WornBackpack(const ContainerContext& container, const ContainerItemContext& containerItem);
/// Returns everything that the player carries: the items in the inventory, then those in the worn backpack.
std::vector<ContainerItemEntity*> CarriedItems(const ContainerContext& container,
                                               const ContainerItemContext& containerItem);

} // namespace EcsEquipmentUtils
