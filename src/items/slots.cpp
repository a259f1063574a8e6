// The player selects a stack, drags it and drops it on a slot.
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/drop_slot_strategy.h"
#include "items/item_signals.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/screen/equipment_windows.h"
#include "model/systems/command_system.h"
#include "world/camera_holders.h"

namespace {

/// Returns the stack under the finger, or null.
ContainerItemEntity* DraggedItem(ContainerItemContext& containerItem) {
    // The loop serves to fetch the first match. SelectSlotSystem sets SelectedItem and
    // DragSlotSystem sets Temp, so a stack that is merely selected is not found.
    for (ContainerItemEntity* item : containerItem.GetGroup(
             ContainerItemMatcher::AllOf(ContainerItemMatcher::SelectedItem(), ContainerItemMatcher::Temp())
                 .NoneOf(ContainerItemMatcher::Destroyed())))
        return item;
    return nullptr;
}

struct SelectSlotSystem final : ACommandSystem<ContainerActionMatcher::SelectSlot> {
    void CarryOut(ContainerActionEntity& command) override {
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(command.selectSlot().ItemUid);
        // Leaves before the old selection is cleared, so an unknown uid or an item outside any
        // container changes nothing.
        if (!item || !item->hasInContainer()) return;
        // Clearing comes first: the chosen item may itself be selected already, and the opposite
        // order would leave nothing selected.
        for (ContainerItemEntity* other : selected_.GetEntities()) other->isSelectedItem(false);
        item->isSelectedItem(true);
    }

    ContainerItemContext& containerItem_ = Need();
    Group<ContainerItemEntity> selected_ = containerItem_.GetGroup(
        ContainerItemMatcher::AllOf(ContainerItemMatcher::SelectedItem()).NoneOf(ContainerItemMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(SelectSlotSystem)

struct UnselectSlotSystem final : ACommandSystem<ContainerActionMatcher::UnselectSlot> {
    void CarryOut(ContainerActionEntity& command) override {
        if (ContainerItemEntity* item = containerItem_.GetEntityWithUid(command.unselectSlot().ItemUid))
            item->isSelectedItem(false);
    }

    ContainerItemContext& containerItem_ = Need();
};
REGISTER_GAME_SYSTEM(UnselectSlotSystem)

struct SelectItemInContainerSystem final : ACommandSystem<ContainerActionMatcher::SelectItemInContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& [type, containerUid] = command.selectItemInContainer();
        // Turns a type into one item and leaves the marking to SelectSlotSystem, which keeps the
        // selection single. If no such item is found, the old selection stays.
        if (ContainerItemEntity* item = containers_.GetFirstItemByTypeFromContainer(type, containerUid))
            ContainerActionExtensions::CreateSelectSlot(containerAction_, item->uid());
    }

    ContainerActionContext& containerAction_ = Need();
    IContainerService& containers_ = Need();
};
REGISTER_GAME_SYSTEM(SelectItemInContainerSystem)

struct DragSlotSystem final : ACommandSystem<ContainerActionMatcher::DragSlot> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& [uid, position] = command.dragSlot();
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(uid);
        if (!item) return;
        // DraggedItem finds a stack by this mark together with the selection, so a drop needs both
        // commands before it.
        item->isTemp(true);
        picture_.DrawSlot(*item, canvas_.GetPositionFromScreenPosition({position.x, position.y}));
    }

    ContainerItemContext& containerItem_ = Need();
    ICanvasHolder& canvas_ = Need();
    IDragSlotHandler& picture_ = Need();
};
REGISTER_GAME_SYSTEM(DragSlotSystem)

struct EndDragSlotSystem final : ACommandSystem<ContainerActionMatcher::EndDragSlot> {
    void CarryOut(ContainerActionEntity&) override { picture_.HideSlot(); }

    IDragSlotHandler& picture_ = Need();
};
REGISTER_GAME_SYSTEM(EndDragSlotSystem)

/// Runs before the drop, and cancels it if a backpack would leave its slot with something inside.
struct DropSlotToBackpackSystem final : AReactiveSystemWithPool<ContainerActionEntity> {
    Trigger GetTrigger() const override { return ContainerActionMatcher::DropSlot().Added(); }
    void Execute(std::span<ContainerActionEntity* const> commands) override {
        const ContainerItemEntity* dragged = DraggedItem(containerItem_);
        if (!dragged || !dragged->isBackpack()) return;
        // A drop on the backpack's own stack skips the check, because DropSlotSystem ignores such
        // a drop anyway and the slots would blink for nothing.
        for (ContainerActionEntity* command : commands)
            if (command->dropSlot().ItemUid != dragged->uid() && !CanMove(*dragged, command->dropSlot().ContainerUid))
                command->isDestroyed(true);
    }

    bool CanMove(const ContainerItemEntity& backpack, Uid target) {
        // A backpack exists twice under one uid: as an item in a slot and as the container of its
        // contents. An item without that container is an error and throws.
        Uid uid = backpack.uid();
        if (!container_.GetEntityWithUid(uid))
            throw std::logic_error("[DropSlotSystem] Backpack item without backpack");
        // A backpack cannot hold itself. This refusal comes before the contents are counted, so
        // the slots do not blink.
        if (target == uid) return false;
        // If backpack B is dropped on the equipment while A is worn, the contents of A are
        // counted. A filled B can therefore replace an empty A.
        if (const ContainerEntity* equipment = container_.equipmentEntity(); equipment && equipment->uid() == target)
            if (const ContainerItemEntity* worn = EcsEquipmentUtils::WornBackpack(container_, containerItem_))
                uid = worn->uid(); // only the worn backpack has to be empty, because it is taken off
        if (containerItem_.GetEntitiesWithInContainer(uid).Count() == 0) return true;
        backpackView_.BlinkNonEmptySlots();
        return false;
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IBackpackViewController& backpackView_ = Need();
};
REGISTER_GAME_SYSTEM(DropSlotToBackpackSystem)

class DropSlotSystem final : public ACommandSystem<ContainerActionMatcher::DropSlot> {
protected:
    void CarryOut(ContainerActionEntity& command) override {
        auto& [containerUid, itemUid, slotIndex, strategy] = command.dropSlot();
        ContainerItemEntity* dragged = DraggedItem(containerItem_);
        if (!dragged || dragged->uid() == itemUid || dragged->count() < 1) return; // another finger may have taken it
        // Coins go to the balance before the container and slot are looked at, so even a locked
        // slot accepts them. The count is credited first and then set to 0, so that a second drop
        // command finds nothing left to credit.
        if (dragged->objectType() == EObjectType::Coin) {
            GainCoins(attributeAction_, attribute_, dragged->count(), "DropSlot");
            dragged->ReplaceCount(0);
            return;
        }
        // Has to follow the DraggedItem call, which needs the mark, and to precede the slot check,
        // so that a stack refused by a locked slot no longer counts as dragged.
        dragged->isTemp(false);
        const ContainerEntity* container = container_.GetEntityWithUid(containerUid);
        // Slots count from 0, so a capacity of 3 allows 0, 1 and 2. Containers without a capacity
        // have no such limit.
        if (container && container->hasCapacity() && slotIndex >= container->capacity()) return; // the slot is locked
        // The command carries the uid that was seen when it was made, and that stack may be gone
        // by now. In that case StackIn looks again, so that the strategy does not take a filled
        // slot for a free one.
        const ContainerItemEntity* seen = containerItem_.GetEntityWithUid(itemUid);
        bool isThere = seen && !ContainerItemExtensions::IsGone(*seen);
        strategy->MoveItemToSlot(*dragged, containerUid, isThere ? itemUid : StackIn(containerUid, slotIndex, *dragged),
                                 slotIndex);
    }

private:
    /// Returns the stack that is in the slot now, if the player saw the slot empty or with a stack that is gone.
    Uid StackIn(Uid containerUid, int slotIndex, const ContainerItemEntity& dragged) const {
        // Skips the dragged stack, which may still have this index and would otherwise be paired
        // with itself. An empty result means that the slot is free.
        for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(containerUid))
            if (item != &dragged && item->hasIndex() && item->index() == slotIndex &&
                !ContainerItemExtensions::IsGone(*item))
                return item->uid();
        return Uid::Empty();
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
};
REGISTER_GAME_SYSTEM(DropSlotSystem)

} // namespace
