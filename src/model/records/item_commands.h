// The data of commands that move items.
#pragma once

#include "model/records/container_sources.h"
#include "model/records/keys.h"
#include "model/uid.h"

struct AddItemToContainerData {
    EObjectType ObjectType{};
    int Count = 0;
    Uid ContainerUid;
    Uid FromContainerUid; // empty if the items are new
    std::optional<ItemToContainerSource> Source;
    std::function<void(Uid)> SuccessAction; // gets the last stack that was created or filled
    std::function<void()> FailAction;
    std::optional<int> MaxItemCountInSlot; // replaces the usual stack size
    std::optional<int> SlotIndex;          // the slot to fill
};

/// Moves a whole stack.
struct MoveItemToAnotherContainerData {
    Uid SourceUid, SourceContainerUid, TargetContainerUid;
    std::optional<ItemToContainerSource> Source;
    int Multiplier = 1;
    std::function<void()> SuccessAction, FailAction;
};
