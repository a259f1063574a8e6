/*
 * Places a number of pieces of one type into a container by passing an AddItemRequest through a
 * fixed line of processors. The first ones rebuild the list of occupied and free slots in the
 * request, then the check writes its verdict into the response. Only after that are existing
 * stacks filled and new ones created, so a request that fails or only asks has changed no stack. A
 * request for the inventory may be turned to the worn backpack, in which case the line runs again
 * from its start. The pieces of one request are not split between the two containers.
 */
#include "items/add_item_chain.h"

#include "engine/container/named_services.h"
#include "items/container_item_factory.h"
#include "items/containers.h"
#include "model/container.h"
#include "model/container_item.h"

namespace {

using ContainerItemExtensions::IsGone;
using IAddItemProcessor = IProcessor<AddItemRequest, AddItemResponse>;

/// Whether items of that type can be added to this stack.
bool IsStackOf(const ContainerItemEntity& item, EObjectType type) {
    return item.hasObjectType() && item.objectType() == type && item.hasCapacity() && item.hasCount() && !IsGone(item);
}

/// Returns how many more items of that type the stacks can take.
int64_t RoomInStacks(const auto& items, EObjectType type) {
    // Summed in 64 bits, so that many large stacks cannot overflow it. A stack above its capacity
    // counts negative: 12 pieces at a capacity of 10 give -2, which matches what
    // UpdateExistedItemProcessor does with it.
    int64_t room = 0;
    for (const ContainerItemEntity* item : items)
        if (IsStackOf(*item, type)) room += int64_t{item->capacity()} - item->count();
    return room;
}

// Lists the stacks that occupy the container, lowest index first, which is also the order in which
// they are filled later. The moving stack and those used up by the payment are left out, so their
// slots count as free and nothing is added to them.
class ItemsInContainerSortedByIndexProcessor final : public IAddItemProcessor {
public:
    explicit ItemsInContainerSortedByIndexProcessor(ContainerItemContext& containerItem)
        : containerItem_(containerItem) {}

    void DoProcess(AddItemRequest request, AddItemResponse& response, IAddItemProcessorChain& chain) override {
        auto& items = request.AllItemsInContainerSortedByIndex;
        // The request may already carry the list of the inventory when the chain runs again for
        // the backpack.
        items.clear();
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(request.ContainerUid))
            if (item->hasIndex() && !IsGone(*item) && item != request.Moved &&
                !std::ranges::count(request.Leaving, item))
                items.push_back(item);
        std::ranges::stable_sort(items, {}, [](const ContainerItemEntity* item) { return item->index(); });
        chain.DoProcess(std::move(request), response);
    }

private:
    ContainerItemContext& containerItem_;
};

// Finds the slots where new stacks may go. It relies on the list of occupying stacks being up to
// date for the same container.
class EmptySlotsProcessor final : public IAddItemProcessor {
public:
    explicit EmptySlotsProcessor(ContainerContext& container) : container_(container) {}

    void DoProcess(AddItemRequest request, AddItemResponse& response, IAddItemProcessorChain& chain) override {
        const ContainerEntity* container = container_.GetEntityWithUid(request.ContainerUid);
        auto isFree = [&](int slot) {
            return std::ranges::none_of(request.AllItemsInContainerSortedByIndex,
                                        [&](auto* item) { return item->index() == slot; });
        };
        request.EmptySlots.clear();
        if (!container) {
            // nothing fits
        } else if (request.SpecificSlotIndex && isFree(*request.SpecificSlotIndex)) {
            // A free chosen slot is the only one offered, so pieces that need a second new stack
            // do not fit, even if other slots are free.
            request.EmptySlots = {*request.SpecificSlotIndex};
        } else if (container->hasCapacity() && !(request.SpecificSlotIndex && container->isEquipment())) {
            // If the chosen slot has just been taken, any other is used. In the equipment, each slot is for one type.
            for (int slot = 0; slot < container->capacity(); slot++)
                if (isFree(slot)) request.EmptySlots.push_back(slot);
        }
        chain.DoProcess(std::move(request), response);
    }

private:
    ContainerContext& container_;
};

// Decides whether everything fits, before any stack is changed. Existing stacks are counted first,
// and only the rest needs slots.
class CanAddItemProcessor final : public IAddItemProcessor {
public:
    void DoProcess(AddItemRequest request, AddItemResponse& response, IAddItemProcessorChain& chain) override {
        int64_t left = request.Count - RoomInStacks(request.AllItemsInContainerSortedByIndex, request.ObjectType);
        // Rounds up to whole stacks. With 25 pieces, room for 4 in stacks and a capacity of 10, 21
        // are left, which need (21 + 9) / 10 = 3 slots; with 2 empty slots, 1 is missing. The
        // lower bound of 1 keeps a capacity of 0 from dividing by zero, and such a request is
        // refused below.
        int64_t stack = std::max(request.Capacity, 1), slots = (std::max<int64_t>(left, 0) + stack - 1) / stack,
                missing = std::max<int64_t>(slots - std::ssize(request.EmptySlots), 0);
        response.Success = request.Count >= 0 && request.Capacity > 0 && missing == 0;
        // Set on success too, so it means something only when Success is false.
        response.Error = AddItemResponse::ErrorType::NoFreeSlots;
        response.MissingSlots = static_cast<int>(missing);
        chain.DoProcess(std::move(request), response);
    }
};

/// Items that do not all fit into the inventory go to the worn backpack. So do items that have room in a stack there
/// and would need a new slot in the inventory.
class AddItemToBackpackProcessor final : public IAddItemProcessor {
public:
    AddItemToBackpackProcessor(ContainerItemContext& containerItem, ContainerContext& container)
        : containerItem_(containerItem), container_(container) {}

    void DoProcess(AddItemRequest request, AddItemResponse& response, IAddItemProcessorChain& chain) override {
        const ContainerItemEntity* backpack = BackpackFor(request);
        // The verdict for the inventory stands unless the backpack has a better place. A question
        // ends here, ahead of the processors that change stacks.
        if (response.Success && !(backpack && HasItsStack(request, backpack->uid()))) {
            if (!request.IsQuestion) chain.DoProcess(std::move(request), response);
            return;
        }
        // Without a backpack to try, the failed verdict is the answer.
        if (!backpack) return;
        int missing = response.MissingSlots;
        request.ContainerUid = backpack->uid();
        request.SpecificSlotIndex.reset(); // any slot, as the index was for the inventory
        // Starts again at the first processor, as stacks, slots and verdict all have to be worked
        // out for the backpack. On that second pass BackpackFor returns null, so there is no
        // third.
        chain.Reset();
        chain.DoProcess(std::move(request), response);
        if (!response.Success) response.MissingSlots = missing; // of the inventory, as a backpack cannot grow
    }

private:
    /// Returns the backpack that the items may go to. Null if the items come out of it, or if the backpack itself
    /// moves.
    const ContainerItemEntity* BackpackFor(const AddItemRequest& request) const {
        // Only requests for the inventory are diverted, which also ends the repetition once
        // ContainerUid is that of the backpack.
        if (!ContainerExtensions::IsInventory(container_, request.ContainerUid)) return nullptr;
        const ContainerItemEntity *backpack = EcsEquipmentUtils::WornBackpack(container_, containerItem_),
                                  *moved = request.Moved;
        bool isIn = backpack && moved && moved->hasInContainer() && moved->inContainer().Uid == backpack->uid();
        return isIn || moved == backpack ? nullptr : backpack;
    }
    bool HasItsStack(const AddItemRequest& request, Uid backpack) const {
        // A chosen slot is respected, so it rules the diversion out. Otherwise all pieces must fit
        // into stacks there: for 5 pieces, with room for 3 in the inventory's stacks and 8 in the
        // backpack's, all 5 go to the backpack.
        return request.Count > 0 && !request.SpecificSlotIndex &&
               RoomInStacks(request.AllItemsInContainerSortedByIndex, request.ObjectType) < request.Count &&
               RoomInStacks(containerItem_.GetEntitiesWithInContainer(backpack), request.ObjectType) >= request.Count;
    }

    ContainerItemContext& containerItem_;
    ContainerContext& container_;
};

// Tops up stacks of the type in index order, even when a slot was chosen. What remains in Count is
// left for new stacks.
class UpdateExistedItemProcessor final : public IAddItemProcessor {
public:
    void DoProcess(AddItemRequest request, AddItemResponse& response, IAddItemProcessorChain& chain) override {
        for (ContainerItemEntity* item : request.AllItemsInContainerSortedByIndex) {
            if (request.Count == 0) break;
            if (!IsStackOf(*item, request.ObjectType)) continue;
            int count = item->count();
            // For a stack of 12 with a capacity of 10 this is -2: the stack is cut to 10 and Count
            // grows by 2, so no piece is lost.
            int added = std::min(request.Count, item->capacity() - count); // negative if the stack is too large
            item->ReplaceCount(count + added);
            request.Count -= added;
            response.CreateOrUpdateItemUid = item->uid();
        }
        chain.DoProcess(std::move(request), response);
    }
};

// Puts the rest into the free slots, one stack for each. The check has already made sure that
// there are enough: 21 pieces at 10 to a stack become 10, 10 and 1.
class CreateNewItemProcessor final : public IAddItemProcessor {
public:
    explicit CreateNewItemProcessor(IContainerItemFactory& items) : items_(items) {}

    void DoProcess(AddItemRequest request, AddItemResponse& response, IAddItemProcessorChain& chain) override {
        for (int slot : request.EmptySlots) {
            if (request.Count == 0) break;
            int count = std::min(request.Count, request.Capacity);
            ContainerItemEntity& item = items_.Create(request.ObjectType);
            item.AddCount(count);
            item.AddInContainer(request.ContainerUid);
            item.AddIndex(slot);
            // Overrides the capacity that the factory took from the settings, since the request
            // may have its own limit.
            item.ReplaceCapacity(request.Capacity);
            request.Count -= count;
            // The response ends up naming the last stack touched, so a new stack takes precedence
            // over a topped-up one.
            response.CreateOrUpdateItemUid = item.uid();
        }
        chain.DoProcess(std::move(request), response);
    }

private:
    IContainerItemFactory& items_;
};

} // namespace

// The order matters: slots are derived from the stack list, the check needs both, and the backpack
// step must see the verdict before anything is changed.
std::unique_ptr<IAddItemProcessorChain> AddItemProcessorChainFactory::Create() {
    auto chain = std::make_unique<ProcessorChain<AddItemRequest, AddItemResponse>>();
    chain->AddProcessor(std::make_shared<ItemsInContainerSortedByIndexProcessor>(containerItem_))
        .AddProcessor(std::make_shared<EmptySlotsProcessor>(container_))
        .AddProcessor(std::make_shared<CanAddItemProcessor>())
        .AddProcessor(std::make_shared<AddItemToBackpackProcessor>(containerItem_, container_))
        .AddProcessor(std::make_shared<UpdateExistedItemProcessor>())
        .AddProcessor(std::make_shared<CreateNewItemProcessor>(items_));
    return chain;
}

REGISTER_MATCH_SERVICE(AddItemProcessorChainFactory)
