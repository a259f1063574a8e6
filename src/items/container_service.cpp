/*
 * Counts items, answers where they fit, and starts the adding, removing and moving of stacks.
 * Adding and asking for missing slots go through the same processor chain, so an answer follows
 * the rules of the real addition. Removing and moving leave the stacks untouched and create
 * command entities, which refer to stacks and containers by uid. Whatever concerns the player
 * covers the inventory first and the worn backpack second. The service keeps no state of its own,
 * so each answer reflects the contexts at the time of the call.
 */
#include "items/container_service.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "items/add_item_chain.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/components/items.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/records/item_commands.h"
#include "model/records/object_type.h"

namespace {

bool IsOf(const ContainerItemEntity& item, EObjectType type) {
    return item.hasObjectType() && item.objectType() == type;
}

// A stack without a count holds nothing. Members of the class must write `::CountOf`, because
// their own `CountOf` hides this function.
int CountOf(const ContainerItemEntity& item) { return item.hasCount() ? item.count() : 0; }

// Sums are built in 64 bits, as many stacks together can exceed an `int`. A larger sum becomes the
// largest `int` instead of wrapping round to a negative count.
int Clamped(int64_t count) { return static_cast<int>(std::min<int64_t>(count, std::numeric_limits<int>::max())); }

} // namespace

std::optional<Uid> ContainerService::Backpack() const {
    // A worn backpack is an item and a container at once: the uid of its item also finds the
    // stacks inside it.
    const ContainerItemEntity* backpack = EcsEquipmentUtils::WornBackpack(container_, containerItem_);
    return backpack ? std::optional(backpack->uid()) : std::nullopt;
}

// The order decides what is used up first. A missing inventory or backpack is left out, so the
// list can be empty.
std::vector<Uid> ContainerService::CarriedIn() const {
    std::vector<Uid> containers;
    if (const ContainerEntity* inventory = container_.inventoryEntity()) containers.push_back(inventory->uid());
    if (auto backpack = Backpack()) containers.push_back(*backpack);
    return containers;
}

AddItemResponse ContainerService::AddItem(EObjectType objectType, int count, int capacity, Uid containerUid,
                                          std::optional<int> slotIndex, const ContainerItemEntity* moved) {
    AddItemResponse response;
    AddItemRequest request{.ObjectType = objectType,
                           .Count = count,
                           .Capacity = capacity,
                           .ContainerUid = containerUid,
                           .SpecificSlotIndex = slotIndex,
                           .Moved = moved};
    chains_.Create()->DoProcess(std::move(request), response);
    return response;
}

ContainerItemEntity* ContainerService::GetFirstItemByTypeFromContainer(EObjectType objectType, Uid containerUid) {
    using ContainerItemExtensions::FindStack;
    if (ContainerItemEntity* item = FindStack(containerItem_, containerUid, objectType)) return item;
    if (!ContainerExtensions::IsInventory(container_, containerUid)) return nullptr;
    auto backpack = Backpack();
    return backpack ? FindStack(containerItem_, *backpack, objectType) : nullptr;
}

// Only plans, and changes nothing. For 17 items from stacks of 10, 0 and 5 it returns 5 and 10.
// The 2 that are missing are not reported, so callers subtract what they get.
std::vector<std::pair<ContainerItemEntity*, int>> ContainerService::StacksFor(EObjectType objectType, int count,
                                                                              Uid containerUid) const {
    std::vector<ContainerItemEntity*> stacks;
    for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(containerUid))
        if (IsOf(*item, objectType)) stacks.push_back(item);
    std::ranges::stable_sort(stacks, {}, [](const ContainerItemEntity* item) { return ::CountOf(*item); });
    std::vector<std::pair<ContainerItemEntity*, int>> taken;
    for (ContainerItemEntity* item : stacks) { // the smallest stacks first, because that frees slots
        int removed = std::min(::CountOf(*item), count);
        // Skips stacks that are used up but still exist, and the remaining stacks once `count` has
        // reached 0.
        if (removed < 1) continue;
        taken.emplace_back(item, removed);
        count -= removed;
    }
    return taken;
}

int ContainerService::Remove(EObjectType objectType, int countToRemove, Uid containerUid,
                             ItemFromContainerSource fromSource) {
    for (auto [item, removed] : StacksFor(objectType, countToRemove, containerUid)) {
        // The stack keeps its count until the command is carried out, so a count taken right after
        // this call still includes these items.
        containerAction_.CreateEntity().AddRemoveItemFromContainer(item->uid(), removed, containerUid, fromSource);
        countToRemove -= removed;
    }
    return countToRemove;
}

void ContainerService::RemoveItem(EObjectType objectType, int countToRemove, Uid containerUid,
                                  ItemFromContainerSource fromSource) {
    Remove(objectType, countToRemove, containerUid, fromSource);
}

int ContainerService::GetFreeSlotIndex(Uid containerUid) {
    const ContainerEntity* container = container_.GetEntityWithUid(containerUid);
    // An unknown container gives the same −1 as a full one.
    return container ? ContainerExtensions::FreeCell(containerItem_, *container) : -1;
}

int ContainerService::MissingSlots(EObjectType objectType, int count, Uid containerUid,
                                   std::vector<const ContainerItemEntity*> leaving) const {
    if (objectType == EObjectType::Coin) return 0;
    AddItemResponse response;
    // `IsQuestion` keeps the chain from adding anything, and the slots of the stacks in `Leaving`
    // count as free.
    AddItemRequest request{.ObjectType = objectType,
                           .Count = count,
                           .Capacity = objects_.GetObject(objectType).maxItemCountInSlot,
                           .ContainerUid = containerUid,
                           .IsQuestion = true,
                           .Leaving = std::move(leaving)};
    chains_.Create()->DoProcess(std::move(request), response);
    // The chain can refuse without naming a number of slots. Such a refusal counts as 1, because
    // `CanAddItem` takes 0 to mean that everything fits.
    return response.Success ? 0 : std::max(response.MissingSlots, 1);
}

int ContainerService::GetMissingSlots(EObjectType objectType, int count, Uid containerUid) {
    return MissingSlots(objectType, count, containerUid, {});
}

// Takes from the containers in the same order as `RemoveItemFromPlayer`, to predict which stacks
// the payment uses up. With 5 and 10 in the inventory and 4 in the backpack, a price of 17 empties
// the first two. The third keeps 2 items and so its slot.
std::vector<const ContainerItemEntity*> ContainerService::EmptiedBy(const std::vector<ItemVo>& spent) const {
    std::vector<const ContainerItemEntity*> emptied;
    for (const ItemVo& item : spent) {
        int left = item.Count;
        for (Uid container : CarriedIn())
            for (auto [stack, removed] : StacksFor(item.Type, left, container)) {
                left -= removed;
                if (removed == stack->count()) emptied.push_back(stack);
            }
        // A payment that cannot be made in full frees no slots, so one missing item voids the
        // whole list.
        if (left > 0) return {};
    }
    return emptied;
}

int ContainerService::GetMissingSlotsOfPlayer(EObjectType objectType, int count, const std::vector<ItemVo>& spent) {
    EEquipmentType equipmentType = objects_.GetObject(objectType).equipmentType;
    if (equipmentType != EEquipmentType::None &&
        !EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, equipmentType))
        return 0;
    const ContainerEntity* inventory = container_.inventoryEntity();
    return MissingSlots(objectType, count, inventory ? inventory->uid() : Uid::Empty(), EmptiedBy(spent));
}

// Unlike `OfferSlots`, this changes the capacity at once and checks no upper limit. A container
// without a capacity grows from 0; an unknown one gives 0.
int ContainerService::AddNewSlots(Uid containerUid, int addNewSlots) {
    ContainerEntity* container = container_.GetEntityWithUid(containerUid);
    if (!container) return 0;
    container->ReplaceCapacity((container->hasCapacity() ? container->capacity() : 0) + addNewSlots);
    return container->capacity();
}

int64_t ContainerService::CountOf(EObjectType objectType, Uid containerUid) const {
    int64_t count = 0;
    for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(containerUid))
        if (IsOf(*item, objectType)) count += ::CountOf(*item);
    return count;
}

int ContainerService::GetCurrentItemCountInContainerByType(EObjectType objectType, Uid containerUid) {
    return Clamped(CountOf(objectType, containerUid));
}

void ContainerService::Move(const ContainerItemEntity& item, Uid target, ItemToContainerSource source,
                            std::function<void()> successAction, int multiplier) {
    containerAction_.CreateEntity().AddMoveItemToAnotherContainer(
        {.SourceUid = item.uid(),
         .SourceContainerUid = item.hasInContainer() ? item.inContainer().Uid : Uid::Empty(),
         .TargetContainerUid = target,
         .Source = source,
         .Multiplier = multiplier,
         .SuccessAction = std::move(successAction)});
}

void ContainerService::MoveItemToAnotherContainer(Uid itemUid, Uid targetContainerUid, ItemToContainerSource source,
                                                  std::function<void()> successAction) {
    // Without the item no command is created, so `successAction` does not run.
    if (const ContainerItemEntity* item = containerItem_.GetEntityWithUid(itemUid))
        Move(*item, targetContainerUid, source, std::move(successAction), 1);
    else Log::Error("[ContainerService] Item is null");
}

void ContainerService::MoveItemsFromOneContainerToAnother(Uid sourceContainerUid, Uid targetContainerUid,
                                                          ItemToContainerSource source,
                                                          std::function<void()> successAction, int multiplier) {
    // `successAction` is copied for each stack. Moving it would leave nothing dependable for the
    // second one.
    for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(sourceContainerUid))
        Move(*item, targetContainerUid, source, successAction, multiplier);
}

void ContainerService::RemoveItemFromPlayer(EObjectType objectType, int countToRemove,
                                            ItemFromContainerSource fromSource) {
    // Each container has to supply what the one before lacked: of 17 items with 15 in the
    // inventory, 2 are left for the backpack.
    for (Uid container : CarriedIn()) countToRemove = Remove(objectType, countToRemove, container, fromSource);
}

int ContainerService::GetCurrentPlayerCountByType(EObjectType objectType) {
    int64_t count = 0;
    for (Uid container : CarriedIn()) count += CountOf(objectType, container);
    // Clamped only after the last container, since two sums that each fit into an `int` may not
    // fit together.
    return Clamped(count);
}

void ContainerService::RemoveItemsFromPlayer(const std::vector<ItemVo>& items, ItemFromContainerSource fromSource) {
    for (const ItemVo& item : items) RemoveItemFromPlayer(item.Type, item.Count, fromSource);
}

bool ContainerService::OfferSlots(int count, std::function<void()> next) {
    const ContainerEntity* inventory = container_.inventoryEntity();
    if (!inventory || !inventory->hasContainerSettings()) return false;
    const ContainerSettings& settings = inventory->containerSettings();
    // The limit is counted from the starting capacity, so earlier growth uses it up. With a start
    // of 4 and 3 extra slots, an inventory that has grown to 6 can get 1 more.
    if (inventory->capacity() + count > settings.startCapacity + settings.maxExpandSlots) return false;
    containerAction_.CreateEntity().AddExpandContainer(inventory->uid(), count, std::move(next));
    return true;
}

REGISTER_MATCH_SERVICE(ContainerService)
