// How items find their place in a container.
#pragma once

#include "engine/container/service.h"
#include "engine/data/processor_chain.h"
#include "model/records/add_item_response.h"
#include "model/records/keys.h"

class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
struct IContainerItemFactory;

struct AddItemRequest {
    EObjectType ObjectType{};
    int Count = 0;    // still to be placed
    int Capacity = 0; // the most pieces in a stack
    Uid ContainerUid;
    std::optional<int> SpecificSlotIndex;
    bool IsQuestion = false;                         // only checks; adds nothing
    std::vector<const ContainerItemEntity*> Leaving; // stacks that the payment uses up
    const ContainerItemEntity* Moved = nullptr;      // the stack that moves; null for new items
    std::vector<ContainerItemEntity*> AllItemsInContainerSortedByIndex;
    std::vector<int> EmptySlots;
};

using IAddItemProcessorChain = IProcessorChain<AddItemRequest, AddItemResponse>;

struct IAddItemProcessorChainFactory : Interface {
    /// Creates a chain for one request.
    virtual std::unique_ptr<IAddItemProcessorChain> Create() = 0;
};

class AddItemProcessorChainFactory final : public Implements<IAddItemProcessorChainFactory> {
public:
    std::unique_ptr<IAddItemProcessorChain> Create() override;

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IContainerItemFactory& items_ = Need();
};
