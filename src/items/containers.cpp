/*
 * Builds container entities and their slots, and answers questions about what lies where. A
 * container keeps no list of its contents here: an item names its container by `Uid` and its cell
 * by index, and contents are found by looking items up by container. Moving an item therefore
 * means changing these two components on the item. `FreeCell` works out the free cells from the
 * indexes, and `SetCapacity` uses it to find new places for items whose cell is cut off.
 */
#include "items/containers.h"

#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/systems/uid_generator.h"
#include "world/game_extensions.h"

using ContainerItemExtensions::IsGone;

namespace ContainerExtensions {

namespace {

// The caller chooses the `Uid`: a new one for a container that stands alone, or that of the object
// or item that the container belongs to. Lookups from an item to its contents depend on that
// shared value.
ContainerEntity& Create(ContainerContext& context, Uid uid) {
    ContainerEntity& container = context.CreateEntity();
    container.AddUid(uid);
    return container;
}

} // namespace

ContainerEntity& CreateInventory(ContainerContext& context, Uid owner, const ContainerSettings& settings) {
    ContainerEntity& container = Create(context, UidGenerator::Next());
    container.AddCapacity(settings.startCapacity);
    container.AddContainerSettings(settings);
    container.AddOwner(owner);
    container.AddName("inventory");
    container.isInventory(true);
    return container;
}

ContainerEntity& CreateInbox(ContainerContext& context, Uid owner) {
    ContainerEntity& container = Create(context, UidGenerator::Next());
    // The component has to exist even at zero, because `SetCapacity` reads it and adds one cell
    // for each item that finds no other place.
    container.AddCapacity(0);
    container.AddContainerSettings({});
    container.AddOwner(owner);
    container.AddName("inbox");
    container.isInbox(true);
    return container;
}

// Gets no capacity, so `FreeCell` returns -1 for the equipment unless a capacity is added
// elsewhere.
ContainerEntity& CreateEquipment(ContainerContext& context, Uid owner) {
    ContainerEntity& container = Create(context, UidGenerator::Next());
    container.AddOwner(owner);
    container.isEquipment(true);
    container.AddName("equipment");
    return container;
}

ContainerEntity& CreateWeaponModuleContainer(ContainerContext& context, Uid weaponUid, int capacity) {
    ContainerEntity& container = Create(context, weaponUid);
    container.AddCapacity(capacity);
    return container;
}

ContainerEntity& CreateRestorableContainer(ContainerContext& context, Uid uid) { return Create(context, uid); }

ContainerEntity& CreateDropContainer(ContainerContext& context, Uid uid) {
    ContainerEntity& container = Create(context, uid);
    container.isDropContainer(true);
    return container;
}

ContainerEntity& CreateBackpack(ContainerContext& context, Uid itemUid) {
    ContainerEntity& container = Create(context, itemUid);
    container.isBackpack(true);
    return container;
}

// The main container already uses its own `Uid`, so this one gets a new one and is tied to the
// main container through its owner. `TryGetInnerContainer` relies on that link and on the inner
// flag.
ContainerEntity& CreateInnerContainer(ContainerContext& context, Uid mainContainerUid, int capacity) {
    ContainerEntity& container = CreateDropContainer(context, UidGenerator::Next());
    container.isInnerContainer(true);
    container.AddCapacity(capacity);
    container.AddContainerSettings({.startCapacity = capacity});
    container.AddOwner(mainContainerUid);
    return container;
}

ContainerEntity& CreateChest(ContainerContext& context, Uid mainUid, EObjectType objectType,
                             std::optional<Uid> ownerUid) {
    ContainerEntity& container = Create(context, mainUid);
    container.AddObjectType(objectType);
    // Without an owner the component is left out altogether, so `hasOwner` tells the two cases
    // apart.
    if (ownerUid) container.AddOwner(*ownerUid);
    container.isChest(true);
    return container;
}

bool IsInventory(const ContainerContext& context, Uid uid) {
    const ContainerEntity* inventory = context.inventoryEntity();
    return inventory && inventory->uid() == uid;
}

bool IsInventoryOrInbox(const ContainerContext& context, Uid uid) {
    const ContainerEntity* inbox = context.inboxEntity();
    return IsInventory(context, uid) || (inbox && inbox->uid() == uid);
}

bool IsInventoryOrInbox(const ContainerContext& context, const ContainerEntity& container) {
    return IsInventoryOrInbox(context, container.uid());
}

// Marks the cells that are in use and takes the first unmarked one. With capacity 4 and items at
// 0, 1 and 3, the result is 2.
int FreeCell(const ContainerItemContext& items, const ContainerEntity& container) {
    // A container without capacity, or with a negative one, gets an empty list and so ends in -1.
    std::vector<bool> taken(container.hasCapacity() ? std::max(container.capacity(), 0) : 0);
    // The cast turns a negative index into a huge number, so a single comparison rejects indexes
    // on both sides of the range. Emptied stacks do not block their cell.
    for (const ContainerItemEntity* item : items.GetEntitiesWithInContainer(container.uid()))
        if (item->hasIndex() && static_cast<size_t>(item->index()) < taken.size() && !IsGone(*item))
            taken[item->index()] = true;
    auto free = std::ranges::find(taken, false);
    return free == taken.end() ? -1 : static_cast<int>(free - taken.begin());
}

void SetCapacity(ContainerContext& context, ContainerItemContext& items, ContainerEntity& container, int capacity) {
    // Has to come before the moves: `FreeCell` reads the capacity from the container, and with the
    // old value it could hand out a cell that is being removed.
    container.ReplaceCapacity(capacity);
    const ContainerItemEntity* worn = EcsEquipmentUtils::WornBackpack(context, items);
    ContainerEntity *inbox = context.inboxEntity(), *backpack = worn ? context.GetEntityWithUid(worn->uid()) : nullptr,
                    *ownCells = container.isEquipment() ? nullptr : &container; // equipment slots are for one type
    // Moving an item changes the very component that this lookup goes by, so the loop runs over
    // the result of `GetEntities()` and not over the lookup itself.
    for (ContainerItemEntity* item : items.GetEntitiesWithInContainer(container.uid()).GetEntities()) {
        // After a cut from 6 cells to 4, the items at 4 and 5 go on from here. When the container
        // grows, items within the old range stay where they are.
        if (!item->hasIndex() || item->index() < capacity || IsGone(*item)) continue;
        auto move = [&](const ContainerEntity* to) {
            // The container of a backpack shares the backpack's `Uid`, so this comparison keeps a
            // backpack from being put into itself. A missing container counts as full.
            int cell = to && to->uid() != item->uid() ? FreeCell(items, *to) : -1;
            if (cell < 0) return false;
            item->ReplaceIndex(cell);
            item->ReplaceInContainer(to->uid());
            return true;
        };
        // Stops at the first container with room, so an item leaves its own container only when
        // that is full. Items from the equipment start with the inventory.
        bool hasRoom = move(ownCells) || move(context.inventoryEntity()) || move(backpack);
        if (hasRoom || !inbox) continue;
        // The inbox grows first so that the move that follows finds a cell. With 2 cells, both
        // taken, it grows to 3 and the item goes to cell 2.
        inbox->ReplaceCapacity(inbox->capacity() + 1);
        move(inbox);
    }
}

// The enemy check comes before the one for the inner part, so an inner container whose owner has
// an enemy type is reported as `Enemy`.
ItemToContainerSource GetAddItemSource(const GameContext& game, const ContainerEntity& container) {
    if (!container.isDropContainer()) return ItemToContainerSource::OtherContainer;
    const GameEntity* owner = OwnerOf(game, container);
    if (owner && owner->hasEnemyType()) return ItemToContainerSource::Enemy;
    return container.isInnerContainer() ? ItemToContainerSource::InnerContainer : ItemToContainerSource::DropContainer;
}

bool IsOfEnemy(const GameEntity& thing) {
    // Takes the context from the entity, which spares callers a parameter. The cast relies on a
    // `GameEntity` living in a `GameContext`.
    auto& game = static_cast<const GameContext&>(thing.ItsContext());
    const GameEntity* owner = OwnerOf(game, thing);
    return owner && owner->hasEnemyType();
}

bool IsKnownToBeEmpty(const GameEntity& thing, const ContainerContext& containers, const ContainerItemContext& items) {
    if (!thing.isDropContainer() || !(thing.isInspected() || IsOfEnemy(thing))) return false;
    const ContainerEntity* inner = TryGetInnerContainer(containers, thing.uid());
    // Counts entities and not pieces, so an emptied stack that can still be looked up counts as
    // content.
    return items.GetEntitiesWithInContainer(thing.uid()).Count() == 0 &&
           (!inner || items.GetEntitiesWithInContainer(inner->uid()).Count() == 0);
}

ContainerEntity* TryGetInnerContainer(const ContainerContext& context, Uid mainContainerUid) {
    for (ContainerEntity* owned : context.GetEntitiesWithOwner(mainContainerUid))
        if (owned->isInnerContainer()) return owned;
    return nullptr;
}

} // namespace ContainerExtensions

namespace ContainerItemExtensions {

namespace {

ContainerItemEntity& CreateSlot(ContainerItemContext& context, Uid inContainerUid) {
    ContainerItemEntity& slot = context.CreateEntity();
    slot.AddUid(UidGenerator::Next());
    slot.AddInContainer(inContainerUid);
    return slot;
}

} // namespace

// An item without a count is not gone. Slots that `CreateRestorableSlot` makes start at count 0,
// and without the last check `FreeCell` would give their cells away.
bool IsGone(const ContainerItemEntity& item) {
    return item.hasCount() && item.count() == 0 && !item.isNonDestroyable();
}

bool IsWornOut(const ContainerItemEntity& item) { return item.hasDurability() && item.durability() <= 0; }

ContainerItemEntity* FindStack(const ContainerItemContext& context, Uid container, EObjectType type) {
    for (ContainerItemEntity* item : context.GetEntitiesWithInContainer(container)) {
        // Stricter than `IsGone`: a permanent slot with count 0 is skipped as well. An item
        // without a count passes as not empty.
        bool isEmpty = item->hasCount() && item->count() < 1;
        if (item->hasObjectType() && item->objectType() == type && !isEmpty && !IsWornOut(*item)) return item;
    }
    return nullptr;
}

ContainerItemEntity& CreateRestorableSlot(ContainerItemContext& context, Uid inContainerUid, int index,
                                          const ItemVo& item) {
    ContainerItemEntity& slot = CreateSlot(context, inContainerUid);
    slot.AddIndex(index);
    // The count is what has been put in so far, and the capacity is what is needed. For an item
    // with `Count` 5 the slot starts at 0 of 5.
    slot.AddCount(0);
    slot.AddCapacity(item.Count);
    slot.AddObjectType(item.Type);
    InitRestorableSlot(slot);
    return slot;
}

void InitRestorableSlot(ContainerItemEntity& item) {
    item.isRestorableSlot(true);
    item.isNonDestroyable(true);
}

ContainerItemEntity& CreateStationSlot(ContainerItemContext& context, Uid stationUid) {
    // Index, count, capacity and type are not set here, so code that reads them must add them
    // first or check for them.
    ContainerItemEntity& slot = CreateSlot(context, stationUid);
    InitStationSlot(slot);
    return slot;
}

ContainerItemEntity& CreateBlueprintSlot(ContainerItemContext& context, Uid stationUid) {
    ContainerItemEntity& slot = CreateStationSlot(context, stationUid);
    slot.isBlueprintSlot(true);
    slot.isNonSerializable(true);
    return slot;
}

void InitStationSlot(ContainerItemEntity& item) {
    item.isOutcomeSlot(true);
    item.isNonDestroyable(true);
}

} // namespace ContainerItemExtensions

namespace EcsEquipmentUtils {

ContainerItemEntity* FindEquippedItem(const ContainerContext& container, const ContainerItemContext& containerItem,
                                      EEquipmentType equipmentType) {
    if (const ContainerEntity* equipment = container.equipmentEntity())
        for (ContainerItemEntity* item : containerItem.GetEntitiesWithInContainer(equipment->uid()))
            if (item->hasEquippable() && item->equippable() == equipmentType && !item->isDestroyed()) return item;
    return nullptr;
}

ContainerItemEntity* WornBackpack(const ContainerContext& container, const ContainerItemContext& containerItem) {
    return FindEquippedItem(container, containerItem, EEquipmentType::Backpack);
}

std::vector<ContainerItemEntity*> CarriedItems(const ContainerContext& container,
                                               const ContainerItemContext& containerItem) {
    // The pointers are gathered into a separate list, so a caller can move items while going
    // through it. The order matters to callers that prefer the inventory over the backpack.
    // Emptied and worn out items are included.
    std::vector<ContainerItemEntity*> items;
    auto add = [&](Uid from) {
        for (ContainerItemEntity* item : containerItem.GetEntitiesWithInContainer(from)) items.push_back(item);
    };
    if (const ContainerEntity* inventory = container.inventoryEntity()) add(inventory->uid());
    if (const ContainerItemEntity* backpack = WornBackpack(container, containerItem)) add(backpack->uid());
    return items;
}

} // namespace EcsEquipmentUtils
