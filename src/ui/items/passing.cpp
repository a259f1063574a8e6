/*
 * Works out from the container that holds a stack where one tap should send it, then queues an
 * action entity for the move. WayOf alone picks the direction and Pass acts on it, while
 * PutAwayKnown skips that choice and sends a list of carried stacks to the open chest. Nothing is
 * moved directly here: a failed move comes back through FailAction, which shows an alert or offers
 * slots and tries again.
 */
#include "ui/items/passing.h"

#include "engine/container/named_services.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/item_signals.h"
#include "model/signals/prompts.h"

REGISTER_MATCH_SERVICE(StackPassing)

EPassing StackPassing::WayOf(const ContainerItemEntity& item) const {
    const ContainerEntity* container =
        item.hasInContainer() ? contexts_.containers.GetEntityWithUid(item.inContainer().Uid) : nullptr;
    if (!container || container->isLocked()) return EPassing::None;
    if (container->isDropContainer() || container->isChest()) return EPassing::Take;
    if (container == contexts_.containers.equipmentEntity()) return EPassing::TakeOff;
    const ContainerItemEntity* worn = EcsEquipmentUtils::WornBackpack(contexts_.containers, contexts_.items);
    // A worn backpack shares its Uid with the container inside it, so this comparison finds stacks
    // in the worn backpack, but not those in another one.
    bool isCarried = container->isInventory() || (worn && worn->uid() == container->uid());
    // PutIn is returned only with a chest open, and Pass relies on that when it dereferences
    // OpenChest().
    return isCarried && chest_->OpenChest() ? EPassing::PutIn : EPassing::None;
}

void StackPassing::Pass(const ContainerItemEntity& item) {
    switch (WayOf(item)) {
    case EPassing::None: return;
    case EPassing::Take: return Move(item.uid(), contexts_.containers.inventoryEntity()->uid());
    case EPassing::PutIn: return Move(item.uid(), *chest_->OpenChest());
    case EPassing::TakeOff: return TakeOff(item.uid());
    }
}

std::vector<const ContainerItemEntity*> StackPassing::KnownToChest() const {
    auto chest = chest_->OpenChest();
    if (!chest) return {};
    std::vector<const ContainerItemEntity*> known;
    for (const ContainerItemEntity* item : EcsEquipmentUtils::CarriedItems(contexts_.containers, contexts_.items))
        if (!item->isConsumable() && ContainerItemExtensions::FindStack(contexts_.items, *chest, item->objectType()))
            known.push_back(item);
    return known;
}

void StackPassing::PutAwayKnown() {
    // Each queued move gets its own copy of this callback, so the flag is shared through a
    // pointer. If five moves fail, the first flips it and alerts, and the other four stay silent.
    // The next call starts with a new flag.
    auto tellOnce = [this, isTold = std::make_shared<bool>(false)] {
        if (!std::exchange(*isTold, true)) ShowAlert(bus_, "The chest is full");
    };
    for (const ContainerItemEntity* item : KnownToChest()) Move(*item, *chest_->OpenChest(), tellOnce);
}

void StackPassing::Move(Uid uid, Uid target) {
    // Looked up by Uid again because a retry after OfferSlots runs later, when the stack may be
    // gone.
    const ContainerItemEntity* item = contexts_.items.GetEntityWithUid(uid);
    if (!item) return;
    auto offerRoom = [this, uid, target, type = item->objectType(), count = item->count()] {
        // Slots are offered for the inventory alone; any other target gets the alert.
        if (target != contexts_.containers.inventoryEntity()->uid()) return ShowAlert(bus_, "The chest is full");
        int missing = containers_.GetMissingSlots(type, count, target);
        if (!containers_.OfferSlots(missing, [this, uid, target] { Move(uid, target); }))
            ShowAlert(bus_, "Inventory is full");
    };
    Move(*item, target, offerRoom);
}

void StackPassing::Move(const ContainerItemEntity& item, Uid target, std::function<void()> onNoRoom) {
    const ContainerEntity* from =
        item.hasInContainer() ? contexts_.containers.GetEntityWithUid(item.inContainer().Uid) : nullptr;
    if (!from) return;
    contexts_.actions.CreateEntity().AddMoveItemToAnotherContainer(
        {.SourceUid = item.uid(),
         .SourceContainerUid = from->uid(),
         .TargetContainerUid = target,
         .Source = ContainerExtensions::GetAddItemSource(contexts_.game, *from),
         .FailAction = std::move(onNoRoom)});
}

/// Works like dragging the item to the inventory or the backpack.
void StackPassing::TakeOff(Uid uid) {
    ContainerItemEntity* item = contexts_.items.GetEntityWithUid(uid);
    if (!item) return;
    Uid inventory = contexts_.containers.inventoryEntity()->uid(), target = inventory;
    int slot = containers_.GetFreeSlotIndex(inventory);
    const ContainerItemEntity* backpack = EcsEquipmentUtils::WornBackpack(contexts_.containers, contexts_.items);
    // The backpack is tried only when the inventory is full, and not for the backpack itself,
    // which cannot go into its own container.
    if (slot < 0 && backpack && backpack != item) {
        target = backpack->uid();
        slot = containers_.GetFreeSlotIndex(target);
    }
    if (slot < 0)
        return contexts_.actions.CreateEntity().AddExpandContainer(inventory, 1, [this, uid] { TakeOff(uid); });
    item->isTemp(true);
    // The drop below is not told which item moves, so this selection has to be queued before it.
    ContainerActionExtensions::CreateSelectSlot(contexts_.actions, uid);
    ContainerActionExtensions::CreateDropContainerSlot(
        contexts_.actions, target, Uid(), slot,
        std::make_shared<ContainerDropSlotStrategy>(contexts_.containers, contexts_.items, contexts_.game,
                                                    contexts_.actions, contexts_.signal, contexts_.location));
}
