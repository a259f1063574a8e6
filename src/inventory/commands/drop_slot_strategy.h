#pragma once

#include "model/uid.h"

class ContainerItemEntity;

/// What a slot does with a stack that is dropped on it.
class IDropSlotStrategy {
public:
    virtual ~IDropSlotStrategy() = default;
    /// `itemUid` is the stack in the slot, or empty.
    virtual void MoveItemToSlot(ContainerItemEntity& selectedItem, Uid containerUid, Uid itemUid, int slotIndex) = 0;
};
