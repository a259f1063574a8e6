/*
 * Keeps the slots of a panel in step with one container and turns presses, drags and drops on them
 * into commands. Open subscribes to the container and its items, fills the slots and then attaches
 * the pointer handlers; CloseContainer undoes all of it. Results come back as item and capacity
 * events, which relink or resize the slots, while a slot's own signals update the shared
 * selection.
 */
#include "ui/items/container_panel.h"

#include "engine/log/log.h"
#include "items/container_actions.h"
#include "model/screen/item_windows.h"

REGISTER_COMPONENT(LinkableContainerItems)
REGISTER_COMPONENT(StaticLinkableContainerItems)

void AContainerPanel::Open(Uid containerUid, std::function<void()> onSelect, std::function<void()> onUnselect) {
    // Runs even when the new container does not exist, so the previous one never stays on show.
    CloseContainer();
    container_ = contexts_.containers.GetEntityWithUid(containerUid);
    if (!container_) return;
    onSelect_ = std::move(onSelect);
    onUnselect_ = std::move(onUnselect);
    listening_ += container_->Listen(*this);
    listening_ += container_->OnDestroy([this](Entity&) { container_ = nullptr; });
    ears_ = &contexts_.items.CreateEntity();
    listening_ += ears_->Listen(*this);
    // Must precede the linking, because LinkEntityToSlot skips items whose index has no slot yet.
    Resize(*container_);
    for (ContainerItemEntity* item : contexts_.items.GetEntitiesWithInContainer(containerUid)) LinkEntityToSlot(*item);
    SubscribeSlots();
}

void AContainerPanel::CloseContainer() {
    // Both subscription lists go first, so the unlinking below reaches no handler and onUnselect_
    // is not called on closing.
    listening_.Clear();
    slots_.Clear();
    if (ears_) std::exchange(ears_, nullptr)->isDestroyed(true);
    if (Slot* slot = std::exchange(selected_, nullptr))
        ContainerActionExtensions::CreateUnselectSlot(contexts_.actions, slot->EntityUid());
    // Only an open container gets this far, so a repeated close sends no second end of drag.
    if (std::exchange(container_, nullptr)) {
        for (Slot* slot : Slots()) slot->Unlink();
        ContainerActionExtensions::CreateEndDragContainerSlot(contexts_.actions); // hides the dragged stack
    }
}

AContainerPanel::Slot* AContainerPanel::GetSlot(Uid item) const {
    for (Slot* slot : Slots())
        if (slot->EntityUid() == item) return slot;
    return nullptr;
}

void AContainerPanel::LinkEntityToSlot(ContainerItemEntity& item) {
    // Clears the old cell first, or a moved stack would show twice. If A in cell 0 and B in cell 1
    // swap, A's event empties 0 and replaces B in 1; B's event then finds no old cell and fills 0.
    if (Slot* before = GetSlot(item.uid())) before->Unlink();
    auto slots = Slots();
    size_t index = item.index();
    Log::Info("[ALinkableContainerViewController] LinkEntityToSlot, slot index: -> {0}, slots: {1}", index,
              slots.size());
    if (index >= slots.size()) return; // the item has no cell, as the container has shrunk, and stays hidden
    slots[index]->Unlink();
    slots[index]->Link(item);
}

void AContainerPanel::OnInContainer(ContainerItemEntity& item, Uid containerUid) {
    // Events arrive for items of other containers too, so a stack that now lies elsewhere counts
    // as removed from here.
    if (container_ && container_->uid() == containerUid) LinkEntityToSlot(item);
    else AContainerPanel::OnInContainerRemoved(item);
}
void AContainerPanel::OnInContainerRemoved(ContainerItemEntity& item) {
    if (!item.hasUid()) return;
    if (Slot* slot = GetSlot(item.uid())) slot->Unlink();
    // No signal announces stacks that join others.
    if (auto* buttons = dynamic_cast<ITakeButtonsViewController*>(this)) buttons->InitTakeButtons();
}
void AContainerPanel::OnCapacity(ContainerEntity& container, int) {
    Resize(container);
    // New slots need handlers, and CanDragAndDrop may answer differently now: in an expandable
    // panel that grows from 10 to 11, cell 10 becomes draggable.
    SubscribeSlots();
}

void AContainerPanel::SubscribeSlots() {
    slots_.Clear();
    int index = 0;
    for (Slot* slot : Slots()) {
        slots_ += slot->Pointer().down.Add([this, slot](PointerEvent&) {
            ForgetDrag();
            SelectSlot(*slot);
        });
        slots_ += slot->selected.Add([this](Slot& chosen) {
            // Set before the callback, so that ItemSlot() already returns the new choice inside
            // it.
            selected_ = &chosen;
            if (onSelect_) onSelect_();
        });
        slots_ += slot->deselected.Add([this](Slot& left) {
            if (selected_ != &left) return; // a slot that was not selected has become empty
            selected_ = nullptr;
            if (onUnselect_) onUnselect_();
        });
        if (CanDragAndDrop(index)) {
            slots_ += slot->Pointer().drag.Add([this, slot](PointerEvent& event) { DragSlot(*slot, event); });
            slots_ += slot->Pointer().endDrag.Add(
                [this](PointerEvent&) { ContainerActionExtensions::CreateEndDragContainerSlot(contexts_.actions); });
            slots_ += slot->Pointer().drop.Add([this, slot, index](PointerEvent& event) {
                if (event.dragged && !event.dragged->GetInParent<Slot>()) return; // only stacks can be dropped here
                DropSlot(index, *slot);
            });
        }
        index++;
    }
}

/// Ends a drag that stopped outside all slots. Otherwise the next drag would move that stack, even if it began
/// elsewhere.
void AContainerPanel::ForgetDrag() {
    // The group is not limited to this panel's container, so a stack left over from a drag in
    // another one is released too.
    for (ContainerItemEntity* item : contexts_.items.GetGroup(ContainerItemMatcher::Temp()).GetEntities())
        item->isTemp(false);
}

void AContainerPanel::SelectSlot(Slot& slot) {
    // Only asks for the selection; selected_ changes when the slot fires its signal.
    ContainerActionExtensions::CreateSelectSlot(contexts_.actions, slot.EntityUid());
}

void AContainerPanel::DragSlot(Slot& slot, const PointerEvent& event) {
    // An empty slot has the default Uid and nothing to drag.
    if (slot.EntityUid() != Uid())
        ContainerActionExtensions::CreateDragSlot(contexts_.actions, slot.EntityUid(),
                                                  {event.position.x, event.position.y, 0});
}

void AContainerPanel::DropSlot(int index, Slot& slot) {
    auto strategy = std::make_shared<ContainerDropSlotStrategy>(
        contexts_.containers, contexts_.items, contexts_.game, contexts_.actions, contexts_.signal, contexts_.location);
    // The Uid passed is that of the stack already in the target cell, not of the dragged one.
    ContainerActionExtensions::CreateDropContainerSlot(contexts_.actions, container_->uid(), slot.EntityUid(), index,
                                                       strategy);
}
