// Commands that change what containers hold. They are carried out later in the frame.
#pragma once

#include "engine/math/math.h"
#include "model/records/item_commands.h"
#include "model/records/items.h"

class ContainerActionContext;
class ContainerActionEntity;
class ContainerContext;
struct IDropSlotStrategy;

namespace ContainerActionExtensions {

ContainerActionEntity& CreateAddItemInContainer(ContainerActionContext& context, AddItemToContainerData data);

/// Gives items to the player. If the container has no room, they wait in the inbox.
void Give(ContainerActionContext& context, const ContainerContext& containers, AddItemToContainerData gift);
/// Gives items to the player: in the inventory or the worn backpack, or else in the inbox.
void GiveToPlayer(ContainerActionContext& context, const ContainerContext& containers, const ItemVo& item,
                  ItemToContainerSource source);

ContainerActionEntity& CreateSelectSlot(ContainerActionContext& context, Uid itemUid);
ContainerActionEntity& CreateUnselectSlot(ContainerActionContext& context, Uid itemUid);
/// `position` is that of the finger on the screen.
ContainerActionEntity& CreateDragSlot(ContainerActionContext& context, Uid uid, const Vector3& position);
/// Drops the selected stack that is being dragged. `itemUid` is the stack in the target slot, or empty.
ContainerActionEntity& CreateDropContainerSlot(ContainerActionContext& context, Uid containerUid, Uid itemUid,
                                               int slotIndex, std::shared_ptr<IDropSlotStrategy> strategy);
ContainerActionEntity& CreateEndDragContainerSlot(ContainerActionContext& context);

ContainerActionEntity& ChangeItemDurability(ContainerActionContext& context, Uid uid, float delta);
ContainerActionEntity& RestoreItemDurability(ContainerActionContext& context, Uid uid);
/// Adds one star.
ContainerActionEntity& ImproveItem(ContainerActionContext& context, Uid uid);

} // namespace ContainerActionExtensions
