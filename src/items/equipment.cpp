// What the player wears and holds. Everything in the equipment is worn. `EquipItem` puts an item into the player's
// hands, one frame later.
#include "engine/data/text.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/container_settings.h"
#include "items/containers.h"
#include "items/drop_slot_strategy.h"
#include "model/action.h"
#include "model/components/items.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/signals/hint_texts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "model/tables/tables.h"

namespace {

using Items = std::span<ContainerItemEntity* const>;

/// Creates the container of a backpack, which has the same `Uid` as the backpack, and sets its size.
struct InitializeBackpackSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    // Reacts to the backpack flag and not to wearing, so a backpack that lies in another container
    // gets its own container too.
    Trigger GetTrigger() const override { return ContainerItemMatcher::Backpack().Added(); }
    void Execute(Items items) override {
        for (const ContainerItemEntity* item : items) {
            Uid uid = item->uid();
            ContainerEntity* container = container_.GetEntityWithUid(uid);
            // A container that already exists is kept, because its contents are tied to it by
            // `Uid`.
            if (!container) container = &ContainerExtensions::CreateBackpack(container_, uid);
            // Runs for existing containers as well, so a changed table takes effect. If a backpack
            // had 8 cells and the table now says 6, the items in cells 6 and 7 are moved.
            ContainerExtensions::SetCapacity(container_, containerItem_, *container, CapacityOf(item->objectType()));
        }
    }

    /// A backpack that is no longer in its table has no slots, and its contents go to the player.
    int CapacityOf(EObjectType backpack) const {
        try {
            return backpacks_.Get(backpack).capacity;
        } catch (const TableError& miss) {
            Log::Exception(miss);
            // With capacity 0, `SetCapacity` treats each index from 0 up as cut off and looks for
            // another place for the item.
            return 0;
        }
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IBackpackBase& backpacks_ = Need();
};
REGISTER_GAME_SYSTEM(InitializeBackpackSystem)

/// The only system that sets whether an item is worn, wherever the item comes from or goes to.
struct EquipItemIntoEquipmentSlotSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    // The drop strategies and `SetCapacity` move items by replacing this component, so their moves
    // arrive here without a call of their own.
    Trigger GetTrigger() const override { return ContainerItemMatcher::InContainer().Added(); }
    void Execute(Items items) override {
        const ContainerEntity* equipment = container_.equipmentEntity();
        for (ContainerItemEntity* item : items) {
            bool isWorn = equipment && item->inContainer().Uid == equipment->uid();
            // Written for both outcomes: an item that leaves the equipment loses the flag here,
            // which in turn sets off the report that it was taken off.
            item->isEquipped(isWorn);
            // Asks for the item to be taken in hand. `EquipItemSystem` decides whether its type
            // can be held, so clothing may pass through here too.
            if (isWorn) action_.CreateEntity().AddEquipItem(item->uid());
        }
    }

    ContainerContext& container_ = Need();
    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(EquipItemIntoEquipmentSlotSystem)

// --- signals ---

struct EquippedAddedContainerItemSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override {
        // The signal reads the object type, so an entity without one must not get through.
        return ContainerItemMatcher::Equipped().Added().If(ContainerItemMatcher::Equippable(),
                                                           ContainerItemMatcher::ObjectType());
    }
    void Execute(Items items) override {
        for (const ContainerItemEntity* item : items)
            signal_.CreateEntity().AddSignalItemEquipped({item->uid(), item->objectType(), item->isBackpack()});
    }

    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(EquippedAddedContainerItemSystem)

void TellUnequipped(SignalContext& signal, Items items) {
    // Reads the object type without a check. Both systems that call this make sure that it is
    // there.
    for (const ContainerItemEntity* item : items)
        signal.CreateEntity().AddSignalItemUnequipped({item->objectType(), item->isBackpack()});
}

// Covers items that are taken off by being moved, when `EquipItemIntoEquipmentSlotSystem` clears
// the flag.
struct EquippedRemovedContainerItemSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override {
        return ContainerItemMatcher::Equipped().Removed().If(ContainerItemMatcher::ObjectType());
    }
    void Execute(Items items) override { TellUnequipped(signal_, items); }

    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(EquippedRemovedContainerItemSystem)

/// Reports items that are destroyed while they are worn, as their `Equipped` flag is never removed.
struct UnequipDestroyedItemSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override { return ContainerItemMatcher::Destroyed().Added(); }
    // Time passes between the trigger and the run, so the state is checked again here, including
    // the destroyed flag itself.
    bool Filter(const ContainerItemEntity& item) const override {
        return item.isEquipped() && item.hasObjectType() && item.isDestroyed();
    }
    void Execute(Items items) override { TellUnequipped(signal_, items); }

    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(UnequipDestroyedItemSystem)

// --- in the player's hands ---

class ARemoveEquippedItemOrToolFromHandsSystem : public AReactiveSystemWithPool<ContainerItemEntity> {
protected:
    void Execute(Items items) final {
        for (const ContainerItemEntity* item : items) {
            // Reads the owner without a check, so the filter of each derived system has to demand
            // one. `EquipItemSystem` sets the owner when an item is equipped.
            GameEntity* owner = game_.GetEntityWithUid(item->owner().Uid);
            // The hands are emptied only if they still hold this item. If another has taken its
            // place in the meantime, that one stays.
            if (owner && owner->hasItemInHands() && owner->itemInHands().ItemUid == item->uid())
                owner->RemoveItemInHands();
        }
    }

private:
    GameContext& game_ = Need();
};

/// The player can only hold worn items, and tools from the inventory.
struct RemoveEquippedItemFromHandsByDisarmSystem final : ARemoveEquippedItemOrToolFromHandsSystem {
    Trigger GetTrigger() const override { return ContainerItemMatcher::InContainer().Added(); }
    bool Filter(const ContainerItemEntity& item) const override {
        if (!item.hasOwner() || !item.hasInContainer() || item.isDestroyed()) return false;
        // A container that does not exist holds nothing, so without equipment and inventory an
        // item may not stay in hand.
        auto liesIn = [&](const ContainerEntity* container) {
            return container && container->uid() == item.inContainer().Uid;
        };
        // A weapon moved from the equipment to the inventory passes the filter and leaves the
        // hands. A tool moved within the inventory does not, but one moved to a chest does.
        return !liesIn(container_.equipmentEntity()) && !(item.isTool() && liesIn(container_.inventoryEntity()));
    }

    ContainerContext& container_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveEquippedItemFromHandsByDisarmSystem)

struct RemoveEquippedItemOrToolFromHandsByDestroySystem final : ARemoveEquippedItemOrToolFromHandsSystem {
    Trigger GetTrigger() const override { return ContainerItemMatcher::Destroyed().Added(); }
    bool Filter(const ContainerItemEntity& item) const override {
        // Tools need not be worn to be held, so the worn flag is asked only of equippable items.
        return ((item.hasEquippable() && item.isEquipped()) || item.isTool()) && item.hasOwner() && item.isDestroyed();
    }
};
REGISTER_GAME_SYSTEM(RemoveEquippedItemOrToolFromHandsByDestroySystem)

/// The item in hand gets the values of its stack in the equipment.
struct WeaponItemToGameSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override {
        return ContainerItemMatcher::Weapon().Added().If(ContainerItemMatcher::Uid());
    }
    void Execute(Items items) override {
        for (const ContainerItemEntity* item : items) {
            // The object in the world has the same `Uid` as its item. An item that is not out in
            // the world has none, and is skipped.
            GameEntity* inHand = game_.GetEntityWithUid(item->uid());
            if (!inHand) continue;
            inHand->ReplaceWeapon(item->weapon());
            if (item->hasMaxDurability()) inHand->ReplaceMaxDurability(item->maxDurability());
        }
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(WeaponItemToGameSystem)

/// When the item in hand is used up, another of its type takes its place, or the player is offered one. A player who
/// carries a weapon is never left with bare hands.
struct EquipNewItemAfterDestroyOldSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override { return ContainerItemMatcher::Count().Added(); }
    bool Filter(const ContainerItemEntity& item) const override {
        bool isWhole = item.hasDurability() && item.durability() > 0; // it was put into a chest or thrown away
        // An item without durability counts as used up as soon as its count is 0. One with
        // durability must also have none left.
        return (item.hasEquippable() || item.isTool()) && item.hasInContainer() && item.hasCount() &&
               item.count() == 0 && !isWhole && !item.isDestroyed();
    }
    void Execute(Items items) override {
        const GameEntity* player = game_.playerEntity();
        // Restricts the replacement to what the player holds. The old item still has its container
        // and index at this point, and `Replace` uses them as the place for the next one.
        for (const ContainerItemEntity* item : items)
            if (item->hasObjectType() && player && player->hasItemInHands() &&
                player->itemInHands().ItemUid == item->uid())
                Replace(*item);
    }

    void Replace(const ContainerItemEntity& old) {
        // Another item of the same type is taken without asking. Only if there is none does the
        // offer appear, and meanwhile a different weapon steps in for a used up weapon. A used up
        // tool is not replaced by a weapon.
        ContainerItemEntity* other = FindOther(old);
        if (!other) {
            Offer(old);
            other = old.hasWeapon() ? FindWeapon() : nullptr;
        }
        if (!other) return;
        // The empty `Uid` treats the old item's slot as free, although the used up item may still
        // be there. The strategy puts on one piece and returns the others, and the move then leads
        // to an `EquipItem` command. A tool needs no slot, so its command is created directly.
        if (other->hasEquippable())
            EquipmentDropStrategy(containerAction_, containerItem_, other->equippable(), bus_)
                .MoveItemToSlot(*other, old.inContainer().Uid, Uid::Empty(), old.index());
        else action_.CreateEntity().AddEquipItem(other->uid());
    }

    ContainerItemEntity* FindOther(const ContainerItemEntity& old) const {
        // Searches the inventory and not the worn backpack, unlike `FindWeapon`.
        const ContainerEntity* inventory = container_.inventoryEntity();
        return inventory ? containers_.GetFirstItemByTypeFromContainer(old.objectType(), inventory->uid()) : nullptr;
    }

    /// Grenades are only taken in hand when the player chooses them.
    ContainerItemEntity* FindWeapon() const {
        ContainerItemEntity* first = nullptr;
        for (ContainerItemEntity* item : EcsEquipmentUtils::CarriedItems(container_, containerItem_)) {
            if (!item->hasWeapon() || item->weapon().attackType == EWeaponAttackType::Throwable) continue;
            // The weapon has to be equippable, because `Replace` reads its equipment type to fill
            // the slot.
            if (!item->hasEquippable() || ContainerItemExtensions::IsWornOut(*item)) continue;
            // Indexes can only be compared within one container. The inventory comes first in the
            // list, so a weapon found there beats those in the backpack. With inventory weapons in
            // cells 5 and 2 and one in backpack cell 0, the one in inventory cell 2 is chosen.
            bool isSameContainer = first && item->inContainer().Uid == first->inContainer().Uid;
            if (!first || (isSameContainer && item->index() < first->index())) first = item;
        }
        return first;
    }

    /// Offers an item with a quarter of the old one's durability.
    void Offer(const ContainerItemEntity& old) {
        EObjectType type = old.objectType();
        const HintTexts& texts = HintTexts::GetTexts(EHintType::EquipWeapon);
        std::optional<float> durability;
        // A maximum of 80 gives 20. Without a maximum the value stays unset, and `Give` leaves the
        // new item's durability alone.
        if (old.hasMaxDurability()) durability = old.maxDurability() * 0.25f;
        // Copies the values because the old item may be destroyed by the time the player accepts.
        // It also keeps `this`, so the system has to outlive the hint.
        auto accept = [this, type, durability, container = old.inContainer().Uid, slot = old.index()] {
            Give(type, durability, container, slot);
        };
        // Nothing is handed out yet: the hint carries `accept`, and the item is created only when
        // that is run.
        bus_.Fire(SignalDisplayHint{.Message = Format(texts.Message, type),
                                    .ButtonText = texts.ButtonText,
                                    .Type = EHintType::EquipWeapon,
                                    .CompleteActionSourceType = CompleteActionSourceType::Ads,
                                    .ExecuteAction = accept,
                                    .ObjectType = type});
    }

    /// Gives the player the new item. If another item is now worn in that slot, the two are swapped. If there is no
    /// room, the new item waits in the inbox.
    void Give(EObjectType type, std::optional<float> durability, Uid container, int slot) {
        Uid equipment = container_.equipmentEntity()->uid(), inventory = container_.inventoryEntity()->uid();
        // Looked up at the time of acceptance. `Replace` may have put another weapon into the slot
        // since the offer was made.
        const ContainerItemEntity* worn = container == equipment ? FindIn(equipment, slot) : nullptr;
        AddItemToContainerData data{.ObjectType = type, .Count = 1, .Source = ItemToContainerSource::Hint};
        bool canHold = true;
        // A free equipment slot takes the new item directly. If the slot is filled, or the old
        // item was a tool outside the equipment, the item goes through the inventory, or to the
        // inbox when there is no room.
        if (container == equipment && !worn) {
            data.ContainerUid = equipment;
            data.SlotIndex = slot;
        } else {
            canHold = containers_.CanAddItem(type, 1, inventory);
            data.ContainerUid = canHold ? inventory : container_.inboxEntity()->uid();
        }
        // Runs after the item has been created, so it keeps the worn item's `Uid` and not the
        // pointer, which may no longer be valid by then.
        data.SuccessAction = [=, this, other = worn ? worn->uid() : Uid::Empty()](Uid uid) {
            ContainerItemEntity* item = containerItem_.GetEntityWithUid(uid);
            // Comes before the return below, so an item that waits in the inbox has the reduced
            // durability too.
            if (item && durability) item->ReplaceDurability(*durability);
            if (!item || !canHold) return;
            // The new item lies in the inventory here, so the swap sends the worn one to the cell
            // that the new one leaves.
            if (other != Uid::Empty())
                EquipmentDropStrategy(containerAction_, containerItem_, item->equippable(), bus_)
                    .MoveItemToSlot(*item, equipment, other, slot);
            // Needed for tools, which stay in the inventory and so get no command from being worn.
            // If a worn weapon gets a second command, `EquipItemSystem` sees that it is already
            // held.
            action_.CreateEntity().AddEquipItem(uid);
        };
        ContainerActionExtensions::CreateAddItemInContainer(containerAction_, std::move(data));
    }

    ContainerItemEntity* FindIn(Uid container, int slot) const {
        // Reads the index without a check, so each item in the container must have one.
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(container))
            if (item->index() == slot) return item;
        return nullptr;
    }

    ContainerItemContext& containerItem_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IContainerService& containers_ = Need();
    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(EquipNewItemAfterDestroyOldSystem)

/// Puts weapons and tools into the player's hands.
struct EquipItemSystem final : ACommandSystem<ActionMatcher::EquipItem> {
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.equipItem().ItemUid;
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(uid);
        GameEntity* player = game_.playerEntity();
        // The item may have disappeared since the command was created. The command then has no
        // effect.
        if (!item || !player) return;
        EEquipmentType type = item->hasEquippable() ? item->equippable() : EEquipmentType::None;
        bool isHeld = player->hasItemInHands() && player->itemInHands().ItemUid == uid;
        // Other equipment gets an owner and a signal below, but does not go into the hands. An
        // item that is already held is not set again, so nothing that reacts to the change is set
        // off.
        if (!isHeld && (type == EEquipmentType::Weapon || item->isTool())) player->ReplaceItemInHands(uid);
        // The systems that empty the hands find the player through this owner, so it is set even
        // if the item was already held.
        item->ReplaceOwner(player->uid());
        bus_.Fire(SignalEquipItem{item->objectType(), type});
    }

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(EquipItemSystem)

} // namespace
