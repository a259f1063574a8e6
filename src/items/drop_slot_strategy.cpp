/*
 * Carries out the drop of a stack on a slot as a move, a merge or a swap, by changing the
 * container, index and count of the item entities. The container strategy first tops up stacks of
 * the same type when a stack arrives from elsewhere, and puts what is left into the empty slot.
 * The equipment strategy accepts one equipment type and announces the item once it has been put
 * on. The shared steps of the base class also create the command that selects the resulting stack.
 */
#include "items/drop_slot_strategy.h"

#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/item_signals.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/signal.h"

void AContainerDropStrategy::MoveItemToEmptySlot(ContainerItemEntity& item, Uid containerUid, int slotIndex) {
    item.ReplaceInContainer(containerUid);
    item.ReplaceIndex(slotIndex);
    item.isSelectedItem(false);
    Log::Info("[AContainerDropStrategy] -> MoveItemToEmptySlot, replace slot index: {0}", slotIndex);
    ContainerActionExtensions::CreateSelectSlot(containerAction_, item.uid());
}

// With 7 in the source and 8 of 10 in the destination, the total is 15: the destination gets 10
// and the source keeps 5. A source that ends at 0 is not destroyed here.
void AContainerDropStrategy::Merge(ContainerItemEntity& source, ContainerItemEntity& destination) {
    // The sum is taken in 64 bits, as two large `int` counts could overflow. `moved` is the new
    // count of the destination, not the number of pieces that change place.
    int64_t total = int64_t{source.count()} + destination.count();
    int moved = static_cast<int>(std::min<int64_t>(total, destination.capacity()));
    destination.ReplaceCount(moved);
    source.ReplaceCount(static_cast<int>(total - moved));
    ContainerActionExtensions::CreateSelectSlot(containerAction_, destination.uid());
}

void AContainerDropStrategy::SwapSlots(ContainerItemEntity& source, ContainerItemEntity& destination) {
    // Both places are read before anything is written, because each replacement overwrites a value
    // that the other item still needs.
    Uid sourceContainer = source.inContainer().Uid, destinationContainer = destination.inContainer().Uid;
    int sourceIndex = source.index(), destinationIndex = destination.index();
    source.ReplaceInContainer(destinationContainer);
    destination.ReplaceInContainer(sourceContainer);
    source.ReplaceIndex(destinationIndex);
    destination.ReplaceIndex(sourceIndex);
    Log::Info("[AContainerDropStrategy] -> SwapSlots, source slot index: {0}, destination index: {1}", sourceIndex,
              destinationIndex);
    ContainerActionExtensions::CreateSelectSlot(containerAction_, source.uid());
}

void ContainerDropSlotStrategy::MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid,
                                               int slotIndex) {
    if (itemUid == Uid::Empty()) {
        // Has to come first: the signal reads the item's count and its old container, and both may
        // change in the next two lines.
        SendAddItemSignal(selectedItem, containerUid);
        // Within one container this step is skipped. Otherwise a stack dragged to an empty slot
        // would flow into its neighbours, and the loop would also meet the stack itself.
        if (selectedItem.inContainer().Uid != containerUid) FillStacks(selectedItem, containerUid);
        // If the other stacks took everything, nothing is left to place. Of 5 pieces with room for
        // 3 in those stacks, 2 go to the slot.
        if (selectedItem.count() > 0) MoveItemToEmptySlot(selectedItem, containerUid, slotIndex);
        return;
    }
    ContainerItemEntity* target = containerItem_.GetEntityWithUid(itemUid);
    if (!target) return;
    // Worn items can only be swapped for items of the same equipment type.
    if (selectedItem.isEquipped() &&
        !(selectedItem.hasEquippable() && target->hasEquippable() && selectedItem.equippable() == target->equippable()))
        return;
    // Also taken when the target is full. The counts then stay as they are, and only the selection
    // goes to the target.
    if (selectedItem.objectType() == target->objectType()) return Merge(selectedItem, *target);
    // Nothing can be put into an inbox or a loot container. So an item from there is not swapped, but goes to another
    // slot.
    const ContainerEntity *from = container_.GetEntityWithUid(selectedItem.inContainer().Uid),
                          *to = container_.GetEntityWithUid(containerUid);
    if (!from || !(from->isInbox() || from->isDropContainer())) return SwapSlots(selectedItem, *target);
    int free = to ? ContainerExtensions::FreeCell(containerItem_, *to) : -1;
    // The empty `Uid` leads straight into the branch for empty slots, so this calls itself once at
    // most, and the signal and the topping up apply here too. Without a free cell nothing changes.
    if (free >= 0) MoveItemToSlot(selectedItem, containerUid, Uid::Empty(), free);
}

void ContainerDropSlotStrategy::FillStacks(ContainerItemEntity& item, Uid containerUid) {
    // With 7 pieces and stacks of 8 and 9 out of 10, the first takes 2, the second takes 1, and 4
    // remain in `item`. Emptied stacks are passed over, so that pieces do not end up in a stack
    // that no longer counts.
    for (ContainerItemEntity* stack : containerItem_.GetEntitiesWithInContainer(containerUid).GetEntities())
        if (item.count() > 0 && stack->hasObjectType() && stack->objectType() == item.objectType() &&
            stack->count() < stack->capacity() && !ContainerItemExtensions::IsGone(*stack))
            Merge(item, *stack);
}

void ContainerDropSlotStrategy::SendAddItemSignal(const ContainerItemEntity& item, Uid containerUid) {
    const ContainerEntity *from = container_.GetEntityWithUid(item.inContainer().Uid),
                          *to = container_.GetEntityWithUid(containerUid);
    if (!to) return;
    // Stays unset when the old container has no entity, so the signal carries no source in that
    // case.
    std::optional<ItemToContainerSource> source;
    if (from) source = ContainerExtensions::GetAddItemSource(game_, *from);
    signal_.CreateEntity().AddSignalAddItemInContainer(
        ItemsAdded(item.objectType(), item.count(), source, container_, item.inContainer().Uid, *to, location_));
}

/// Whether both items have the same durability and quality, so that swapping them changes nothing.
static bool AreAlike(const ContainerItemEntity& one, const ContainerItemEntity& other) {
    auto state = [](const ContainerItemEntity& item) {
        // A missing value counts as 0, so an item without quality equals one with quality 0.
        return std::tuple(item.hasDurability() ? item.durability() : 0,
                          item.hasMaxDurability() ? item.maxDurability() : 0, item.hasQuality() ? item.quality() : 0);
    };
    return state(one) == state(other);
}

void EquipmentDropStrategy::MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid,
                                           int slotIndex) {
    if (!selectedItem.hasEquippable() || selectedItem.equippable() != equipmentTypeSlot_) return;
    if (itemUid == Uid::Empty()) {
        // Read before the move, which overwrites the index and the container. From a stack of 3 in
        // cell 4, one piece is put on and a command returns 2 to cell 4 of the old container.
        int others = selectedItem.count() - 1, index = selectedItem.index();
        Uid from = selectedItem.inContainer().Uid;
        selectedItem.ReplaceCount(1);
        MoveItemToEmptySlot(selectedItem, containerUid, slotIndex);
        if (others > 0)
            ContainerActionExtensions::CreateAddItemInContainer(containerAction_,
                                                                {.ObjectType = selectedItem.objectType(),
                                                                 .Count = others,
                                                                 .ContainerUid = from,
                                                                 .Source = ItemToContainerSource::OtherContainer,
                                                                 .SlotIndex = index});
        Log::Info("[AContainerDropStrategy] -> PutItemToEmptySlot, replace slot index: {0}", slotIndex);
    } else {
        ContainerItemEntity* worn = containerItem_.GetEntityWithUid(itemUid);
        // Swapping two equal items would change nothing for the player, so it ends here without
        // the signal.
        if (!worn || (worn->objectType() == selectedItem.objectType() && AreAlike(*worn, selectedItem))) return;
        SwapSlots(selectedItem, *worn);
    }
    // Reached only after the item has been put on, as each refusal above returns early.
    bus_.Fire(SignalEquipItem{selectedItem.objectType(), equipmentTypeSlot_});
}
