/*
 * Turns calls into command entities in the container action context, one entity for each command.
 * The functions change no container themselves; they return the new entity or, for gifts, arrange
 * a second command in case the first one fails.
 */
#include "items/container_actions.h"

#include "model/components/item_commands.h"
#include "model/container.h"
#include "model/container_action.h"

namespace ContainerActionExtensions {

namespace {

// Creates the entity and lets the caller attach the component that makes it a particular command.
// Callers may capture by reference, as `addCommand` runs before this returns.
ContainerActionEntity& Create(ContainerActionContext& context, auto addCommand) {
    ContainerActionEntity& command = context.CreateEntity();
    addCommand(command);
    return command;
}

} // namespace

ContainerActionEntity& CreateAddItemInContainer(ContainerActionContext& context, AddItemToContainerData data) {
    return Create(context, [&](auto& command) { command.AddAddItemToContainer(std::move(data)); });
}

// Works through the failure callback: the first command goes to the wanted container, and only its
// failure creates the one for the inbox. The inbox entity must exist already, even if the gift
// fits elsewhere.
void Give(ContainerActionContext& context, const ContainerContext& containers, AddItemToContainerData gift) {
    // Copied before FailAction is replaced, so the second command keeps the caller's own
    // callbacks. The caller's FailAction therefore runs only if the inbox fails too.
    AddItemToContainerData later = gift;
    later.ContainerUid = containers.inboxEntity()->uid();
    // Runs when the command is carried out, long after this function has returned. So `later` is
    // captured by value, while the context is captured by reference and has to outlive the
    // command.
    gift.FailAction = [&context, later] { CreateAddItemInContainer(context, later); };
    CreateAddItemInContainer(context, std::move(gift));
}

void GiveToPlayer(ContainerActionContext& context, const ContainerContext& containers, const ItemVo& item,
                  ItemToContainerSource source) {
    // Aims at the inventory, whose entity must exist. No slot is chosen, which leaves the backpack
    // open as a place.
    Give(context, containers,
         {.ObjectType = item.Type,
          .Count = item.Count,
          .ContainerUid = containers.inventoryEntity()->uid(),
          .Source = source});
}

ContainerActionEntity& CreateSelectSlot(ContainerActionContext& context, Uid itemUid) {
    return Create(context, [&](auto& command) { command.AddSelectSlot(itemUid); });
}

ContainerActionEntity& CreateUnselectSlot(ContainerActionContext& context, Uid itemUid) {
    return Create(context, [&](auto& command) { command.AddUnselectSlot(itemUid); });
}

ContainerActionEntity& CreateDragSlot(ContainerActionContext& context, Uid uid, const Vector3& position) {
    return Create(context, [&](auto& command) { command.AddDragSlot(uid, position); });
}

ContainerActionEntity& CreateDropContainerSlot(ContainerActionContext& context, Uid containerUid, Uid itemUid,
                                               int slotIndex, std::shared_ptr<IDropSlotStrategy> strategy) {
    return Create(context,
                  [&](auto& command) { command.AddDropSlot(containerUid, itemUid, slotIndex, std::move(strategy)); });
}

ContainerActionEntity& CreateEndDragContainerSlot(ContainerActionContext& context) {
    return Create(context, [](auto& command) { command.isEndDragSlot(true); });
}

ContainerActionEntity& ChangeItemDurability(ContainerActionContext& context, Uid uid, float delta) {
    return Create(context, [&](auto& command) { command.AddChangeItemDurability(uid, delta); });
}

ContainerActionEntity& RestoreItemDurability(ContainerActionContext& context, Uid uid) {
    return Create(context, [&](auto& command) { command.AddRestoreItemDurability(uid); });
}

ContainerActionEntity& ImproveItem(ContainerActionContext& context, Uid uid) {
    return Create(context, [&](auto& command) { command.AddIncreaseItemQuality(uid); });
}

} // namespace ContainerActionExtensions
