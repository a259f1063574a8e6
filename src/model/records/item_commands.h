// What the commands that move items say.
#pragma once

#include "model/records/container_sources.h"
#include "model/records/keys.h"
#include "model/uid.h"

struct AddItemToContainerData {
    EObjectType ObjectType{};
    int Count = 0;
    Uid ContainerUid;
    Uid FromContainerUid; // empty when the items come from nowhere
    std::optional<ItemToContainerSource> Source;
    std::function<void(Uid)> SuccessAction; // told the stack that was made or topped up last
    std::function<void()> FailAction;
    std::optional<int> MaxItemCountInSlot; // in place of the stack size of the kind
    std::optional<int> SlotIndex;          // the slot to fill
};

/// Moves a whole stack.
struct MoveItemToAnotherContainerData {
    Uid SourceUid, SourceContainerUid, TargetContainerUid;
    std::optional<ItemToContainerSource> Source;
    int Multiplier = 1;
    std::function<void()> SuccessAction, FailAction;
};
