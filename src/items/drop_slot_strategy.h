// Decides what happens to a stack that is dropped on a slot. The window of the slot sends its strategy with the
// command.
#pragma once

#include "engine/interface.h"
#include "model/records/keys.h"
#include "model/uid.h"

class ContainerActionContext;
class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class GameContext;
class ILocationViewHolder;
class SignalBus;
class SignalContext;

struct IDropSlotStrategy : Interface {
    /// `itemUid` is the stack in the slot, or empty.
    virtual void MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid, int slotIndex) = 0;
};

/// A stack that has moved stays selected, from the next frame on.
class AContainerDropStrategy : public IDropSlotStrategy {
protected:
    explicit AContainerDropStrategy(ContainerActionContext& containerAction) : containerAction_(containerAction) {}

    void MoveItemToEmptySlot(ContainerItemEntity& item, Uid containerUid, int slotIndex);
    /// Moves as many items as the target stack has room for.
    void Merge(ContainerItemEntity& source, ContainerItemEntity& destination);
    void SwapSlots(ContainerItemEntity& source, ContainerItemEntity& destination);

    ContainerActionContext& containerAction_;
};

class ContainerDropSlotStrategy final : public AContainerDropStrategy {
public:
    ContainerDropSlotStrategy(ContainerContext& container, ContainerItemContext& containerItem, GameContext& game,
                              ContainerActionContext& containerAction, SignalContext& signal,
                              ILocationViewHolder& location)
        : AContainerDropStrategy(containerAction), container_(container), containerItem_(containerItem), game_(game),
          signal_(signal), location_(location) {}
    void MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid, int slotIndex) override;

private:
    /// Items from another container first fill up the stacks that are already here.
    void FillStacks(ContainerItemEntity& item, Uid containerUid);
    void SendAddItemSignal(const ContainerItemEntity& item, Uid containerUid);

    ContainerContext& container_;
    ContainerItemContext& containerItem_;
    GameContext& game_;
    SignalContext& signal_;
    ILocationViewHolder& location_;
};

/// Puts on one piece of the stack. The other pieces go back.
class EquipmentDropStrategy final : public AContainerDropStrategy {
public:
    EquipmentDropStrategy(ContainerActionContext& containerAction, ContainerItemContext& containerItem,
                          EEquipmentType equipmentTypeSlot, SignalBus& bus)
        : AContainerDropStrategy(containerAction), containerItem_(containerItem), equipmentTypeSlot_(equipmentTypeSlot),
          bus_(bus) {}
    void MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid, int slotIndex) override;

private:
    ContainerItemContext& containerItem_;
    EEquipmentType equipmentTypeSlot_;
    SignalBus& bus_;
};
