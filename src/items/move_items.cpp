// Moves, reduces, splits and removes stacks.
#include "engine/log/log.h"
#include "items/container_item_factory.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/item_signals.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/item_commands.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"

namespace {

// Adds the stack to the target first and empties the source only once that has worked, so a full
// target costs the player nothing. The source is then handed to RemoveItemFromContainerSystem by a
// command, and DestroyItemInContainerSystem clears it away.
struct MoveItemToAnotherContainerSystem final : ACommandSystem<ContainerActionMatcher::MoveItemToAnotherContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        const MoveItemToAnotherContainerData& data = command.moveItemToAnotherContainer().Data;
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(data.SourceUid);
        const ContainerEntity* target = container_.GetEntityWithUid(data.TargetContainerUid);
        // A stale command ends here without a call to FailAction. The count test also catches a
        // stack that an earlier command has already emptied.
        if (!item || !target || !item->hasObjectType() || !item->hasCount() || item->count() < 1) return;

        EObjectType type = item->objectType();
        int count = item->count();
        // With a Multiplier of 2, a stack of 5 arrives as 10, while the source still loses only
        // its 5.
        int amount = type == EObjectType::Note ? count : count * data.Multiplier; // notes are never doubled
        // Coins for the inventory are credited through GainCoins and never become a stack there.
        // Coins bound for another container take the other branch like any item.
        if (type == EObjectType::Coin && target->isInventory()) {
            item->ReplaceCount(0);
            GainCoins(attributeAction_, attribute_, amount, "MoveToInventory", NameOfSource(data.Source));
        } else {
            AddItemResponse response = containers_.AddItem(type, amount, objects_.GetObject(type).maxItemCountInSlot,
                                                           data.TargetContainerUid, {}, item);
            // Nothing has been taken from the source yet, so there is nothing to undo.
            if (!response.Success) {
                if (data.FailAction) data.FailAction();
                return;
            }
            // State is copied only if the stack found at the target is exactly the one that moved.
            // If 3 pieces join a stack of 4, the count is 7 and the older stack keeps its own
            // state; a multiplied amount is new goods and fails the first test.
            if (ContainerItemEntity* moved = containerItem_.GetEntityWithUid(response.CreateOrUpdateItemUid))
                if (amount == count && moved->count() == count) KeepState(*item, *moved);
            item->ReplaceCount(0); // at once, so that another command cannot move the same stack again
            command.isSuccess(true);
            signal_.CreateEntity().AddSignalAddItemInContainer(
                ItemsAdded(type, amount, data.Source, container_, data.SourceContainerUid, *target, location_));
            if (data.SuccessAction) data.SuccessAction();
        }
        // The source already stands at 0, and the removal clamps 0 - 5 to 0 again. The command
        // still matters, because its signal reports the 5 pieces that left, which is why count was
        // read before the stack was emptied.
        containerAction_.CreateEntity().AddRemoveItemFromContainer(data.SourceUid, count, data.SourceContainerUid,
                                                                   std::nullopt);
    }

    /// Keeps the wear, stars, modules and contents of a stack that moves as a whole.
    void KeepState(const ContainerItemEntity& from, ContainerItemEntity& to) {
        // Components that the source lacks are skipped, so the target keeps whatever it was
        // created with.
        if (from.hasDurability()) to.ReplaceDurability(from.durability());
        if (from.hasMaxDurability()) to.ReplaceMaxDurability(from.maxDurability());
        if (from.hasQuality()) to.ReplaceQuality(from.quality());
        if (from.hasWeapon()) to.ReplaceWeapon(from.weapon());
        // Things inside an item are filed under that item's uid. They must change to the new uid
        // here, since DestroyItemInContainerSystem later destroys the container that bears the old
        // one.
        for (ContainerItemEntity* inside : containerItem_.GetEntitiesWithInContainer(from.uid()).GetEntities())
            inside->ReplaceInContainer(to.uid());
    }

    ContainerActionContext& containerAction_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    SignalContext& signal_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(MoveItemToAnotherContainerSystem)

/// An emptied stack can still be read by the systems between this one and `DestroyItemInContainerSystem`.
struct RemoveItemFromContainerSystem final : ACommandSystem<ContainerActionMatcher::RemoveItemFromContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& removal = command.removeItemFromContainer();
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(removal.ItemUid);
        if (!item || !item->hasObjectType()) return;
        // An item without a count is treated as 0 and still gets a count written below. That write
        // is what wakes DestroyItemInContainerSystem.
        int count = item->hasCount() ? item->count() : 0;
        // Removing 5 from a stack of 3 leaves 0, not -2. The filter of
        // DestroyItemInContainerSystem compares with exactly 0, so a negative count would keep the
        // stack alive.
        item->ReplaceCount(std::max(count - removal.RemovedCount, 0));
        signal_.CreateEntity().AddSignalRemoveItemFromContainer(
            {item->objectType(), removal.ItemUid, removal.RemovedCount, removal.ContainerUid,
             ContainerExtensions::IsInventory(container_, removal.ContainerUid), removal.Source});
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveItemFromContainerSystem)

struct DestroyItemInContainerSystem final : AEachReactiveSystem<ContainerItemEntity> {
    Trigger GetTrigger() const override { return ContainerItemMatcher::Count().Added(); }
    // Lets through only emptied items that still lie in a container. Items marked isNonDestroyable
    // stay in their place with a count of 0, and an item already marked as destroyed is not
    // handled twice.
    bool Filter(const ContainerItemEntity& item) const override {
        return item.hasInContainer() && (!item.hasCount() || item.count() == 0) && !item.isNonDestroyable() &&
               !item.isDestroyed();
    }
    void ExecuteOne(ContainerItemEntity& item) override {
        // Taken out of the container as well as marked, so that a lookup by container no longer
        // returns the item.
        item.RemoveInContainer();
        item.isDestroyed(true);
        // Destroys the container of a backpack, or of a weapon's modules, too.
        if (ContainerEntity* own = container_.GetEntityWithUid(item.uid())) own->isDestroyed(true);
    }

    ContainerContext& container_ = Need();
};
REGISTER_GAME_SYSTEM(DestroyItemInContainerSystem)

struct SplitItemInContainerSystem final : ACommandSystem<ContainerActionMatcher::SplitItemInContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& [itemUid, containerUid] = command.splitItemInContainer();
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(itemUid);
        if (!item || !item->hasObjectType() || !item->hasCount()) return;
        // The slot is sought before anything changes, so a full container leaves the stack whole.
        // A negative index means that no slot is free.
        int slot = containers_.GetFreeSlotIndex(containerUid);
        if (slot < 0) return ShowAlert(bus_, "No free space");

        // The old stack keeps the odd piece: 5 becomes 3 and 2. Subtracting the half, rather than
        // halving twice, keeps the sum right.
        int count = item->count(), half = count / 2;
        EObjectType type = item->objectType();
        item->ReplaceCount(count - half);
        ContainerItemEntity& other = items_.Create(type);
        other.AddCount(half);
        other.AddIndex(slot);
        other.AddInContainer(containerUid);
        // The new stack takes over the source's capacity in place of any value set by the factory.
        if (item->hasCapacity()) other.ReplaceCapacity(item->capacity());
        Log::Info("[SplitItemInContainerSystem] replace index to {0} for item {1}", slot, type);
        signal_.CreateEntity().AddSignalSplitItemInContainer({itemUid, containerUid, true});
    }

    ContainerItemContext& containerItem_ = Need();
    SignalContext& signal_ = Need();
    IContainerService& containers_ = Need();
    IContainerItemFactory& items_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SplitItemInContainerSystem)

} // namespace
