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
#include "model/screen/equipment_windows.h"
#include "model/systems/command_system.h"
#include "world/camera_holders.h"

namespace {

/// The stack under the finger; null if there is none.
ContainerItemEntity* DraggedItem(ContainerItemContext& containerItem) {
    for (ContainerItemEntity* item : containerItem.GetGroup(
             ContainerItemMatcher::AllOf(ContainerItemMatcher::SelectedItem(), ContainerItemMatcher::Temp())
                 .NoneOf(ContainerItemMatcher::Destroyed())))
        return item;
    return nullptr;
}

class SelectSlotSystem final : public ACommandSystem<ContainerActionMatcher::SelectSlot> {
public:
    SelectSlotSystem(ContainerActionContext& containerAction, ContainerItemContext& containerItem)
        : ACommandSystem(containerAction), containerItem_(containerItem),
          selected_(containerItem.GetGroup(ContainerItemMatcher::AllOf(ContainerItemMatcher::SelectedItem())
                                               .NoneOf(ContainerItemMatcher::Destroyed()))) {}

protected:
    void CarryOut(ContainerActionEntity& command) override {
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(command.selectSlot().ItemUid);
        if (!item || !item->hasInContainer()) return;
        for (ContainerItemEntity* other : selected_.GetEntities()) other->isSelectedItem(false);
        item->isSelectedItem(true);
    }

private:
    ContainerItemContext& containerItem_;
    Group<ContainerItemEntity> selected_;
};

class UnselectSlotSystem final : public ACommandSystem<ContainerActionMatcher::UnselectSlot> {
public:
    UnselectSlotSystem(ContainerActionContext& containerAction, ContainerItemContext& containerItem)
        : ACommandSystem(containerAction), containerItem_(containerItem) {}

protected:
    void CarryOut(ContainerActionEntity& command) override {
        if (ContainerItemEntity* item = containerItem_.GetEntityWithUid(command.unselectSlot().ItemUid))
            item->isSelectedItem(false);
    }

private:
    ContainerItemContext& containerItem_;
};

class SelectItemInContainerSystem final : public ACommandSystem<ContainerActionMatcher::SelectItemInContainer> {
public:
    SelectItemInContainerSystem(ContainerActionContext& containerAction, IContainerService& containers)
        : ACommandSystem(containerAction), containerAction_(containerAction), containers_(containers) {}

protected:
    void CarryOut(ContainerActionEntity& command) override {
        auto& [type, containerUid] = command.selectItemInContainer();
        if (ContainerItemEntity* item = containers_.GetFirstItemByTypeFromContainer(type, containerUid))
            ContainerActionExtensions::CreateSelectSlot(containerAction_, item->uid().Value);
    }

private:
    ContainerActionContext& containerAction_;
    IContainerService& containers_;
};

class DragSlotSystem final : public ACommandSystem<ContainerActionMatcher::DragSlot> {
public:
    DragSlotSystem(ContainerActionContext& containerAction, ContainerItemContext& containerItem, ICanvasHolder& canvas,
                   IDragSlotHandler& picture)
        : ACommandSystem(containerAction), containerItem_(containerItem), canvas_(canvas), picture_(picture) {}

protected:
    void CarryOut(ContainerActionEntity& command) override {
        auto& [uid, position] = command.dragSlot();
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(uid);
        if (!item) return;
        item->isTemp(true);
        picture_.DrawSlot(*item, canvas_.GetPositionFromScreenPosition({position.x, position.y}));
    }

private:
    ContainerItemContext& containerItem_;
    ICanvasHolder& canvas_;
    IDragSlotHandler& picture_;
};

class EndDragSlotSystem final : public ACommandSystem<ContainerActionMatcher::EndDragSlot> {
public:
    EndDragSlotSystem(ContainerActionContext& containerAction, IDragSlotHandler& picture)
        : ACommandSystem(containerAction), picture_(picture) {}

protected:
    void CarryOut(ContainerActionEntity&) override { picture_.HideSlot(); }

private:
    IDragSlotHandler& picture_;
};

/// Runs before the drop. A backpack moves only if none loses what it holds.
class DropSlotToBackpackSystem final : public AReactiveSystemWithPool<ContainerActionEntity> {
public:
    DropSlotToBackpackSystem(ContainerActionContext& containerAction, ContainerContext& container,
                             ContainerItemContext& containerItem, IBackpackViewController& backpackView)
        : AReactiveSystemWithPool(containerAction), container_(container), containerItem_(containerItem),
          backpackView_(backpackView) {}

protected:
    Trigger GetTrigger() const override { return ContainerActionMatcher::DropSlot().Added(); }
    bool Filter(const ContainerActionEntity& command) const override {
        return command.hasDropSlot() && !command.isDestroyed();
    }
    void Execute(std::span<ContainerActionEntity* const> commands) override {
        const ContainerItemEntity* dragged = DraggedItem(containerItem_);
        if (!dragged || !dragged->isBackpack()) return;
        for (ContainerActionEntity* command : commands)
            if (command->dropSlot().ItemUid != dragged->uid().Value &&
                !CanMove(*dragged, command->dropSlot().ContainerUid))
                command->isDestroyed(true);
    }

private:
    bool CanMove(const ContainerItemEntity& backpack, Uid target) {
        Uid uid = backpack.uid().Value;
        if (!container_.GetEntityWithUid(uid))
            throw std::logic_error("[DropSlotSystem] Backpack item without backpack");
        if (target == uid) return false;
        if (const ContainerEntity* equipment = container_.equipmentEntity();
            equipment && equipment->uid().Value == target)
            for (const ContainerItemEntity* worn : containerItem_.GetEntitiesWithInContainer(target))
                if (worn->isBackpack()) uid = worn->uid().Value; // it makes room for the other
        if (containerItem_.GetEntitiesWithInContainer(uid).Count() == 0) return true;
        backpackView_.BlinkNonEmptySlots();
        return false;
    }

    ContainerContext& container_;
    ContainerItemContext& containerItem_;
    IBackpackViewController& backpackView_;
};

class DropSlotSystem final : public ACommandSystem<ContainerActionMatcher::DropSlot> {
public:
    DropSlotSystem(ContainerActionContext& containerAction, ContainerItemContext& containerItem,
                   AttributeContext& attribute, AttributeActionContext& attributeAction)
        : ACommandSystem(containerAction), containerItem_(containerItem), attribute_(attribute),
          attributeAction_(attributeAction) {}

protected:
    void CarryOut(ContainerActionEntity& command) override {
        auto& [containerUid, itemUid, slotIndex, strategy] = command.dropSlot();
        ContainerItemEntity* dragged = DraggedItem(containerItem_);
        if (!dragged || dragged->uid().Value == itemUid) return;
        if (dragged->objectType().Value == EObjectType::Coin) {
            GainCoins(attributeAction_, attribute_, dragged->count().Value, "DropSlot");
            dragged->ReplaceCount(0);
            return;
        }
        dragged->isTemp(false);
        strategy->MoveItemToSlot(*dragged, containerUid,
                                 itemUid == Uid::Empty() ? StackIn(containerUid, slotIndex, *dragged) : itemUid,
                                 slotIndex);
    }

private:
    /// Something may have come into the slot since the player saw it empty.
    Uid StackIn(Uid containerUid, int slotIndex, const ContainerItemEntity& dragged) const {
        for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(containerUid))
            if (item != &dragged && item->hasIndex() && item->index().Value == slotIndex) return item->uid().Value;
        return Uid::Empty();
    }

    ContainerItemContext& containerItem_;
    AttributeContext& attribute_;
    AttributeActionContext& attributeAction_;
};

} // namespace

REGISTER_GAME_SYSTEM(SelectSlotSystem)
REGISTER_GAME_SYSTEM(UnselectSlotSystem)
REGISTER_GAME_SYSTEM(SelectItemInContainerSystem)
REGISTER_GAME_SYSTEM(DragSlotSystem)
REGISTER_GAME_SYSTEM(EndDragSlotSystem)
REGISTER_GAME_SYSTEM(DropSlotToBackpackSystem)
REGISTER_GAME_SYSTEM(DropSlotSystem)
