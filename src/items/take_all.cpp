// Moves everything in a container to the player's inventory, which can grow for it.
#include "engine/log/log.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/item_signals.h"
#include "items/object_settings.h"
#include "items/take_items_handler.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"

#include "engine/signals/signal_bus.h"
#include "model/signals/prompts.h"

namespace {

void MoveToInventory(IContainerService& containers, const ContainerContext& container, Uid from,
                     ItemToContainerSource source, int multiplier) {
    // Without an inventory nothing moves and nothing is reported. The multiplier is 1 for plain
    // taking and 2 for doubled taking.
    if (const ContainerEntity* inventory = container.inventoryEntity())
        containers.MoveItemsFromOneContainerToAnother(from, inventory->uid(), source, {}, multiplier);
}

struct TakeAllItemsFromContainerSystem final : ACommandSystem<ContainerActionMatcher::TakeAllItemsFromContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        Uid uid = command.takeAllItemsFromContainer().ContainerUid;
        const ContainerEntity* container = container_.GetEntityWithUid(uid);
        // A locked container gives nothing and creates no completing command, so no offer of more
        // slots follows either.
        if (!container || container->isLocked()) return;
        ItemToContainerSource source = ContainerExtensions::GetAddItemSource(game_, *container);
        MoveToInventory(containers_, container_, uid, source, 1);
        // An inner container ends here. Leftovers inside one are handled when its outer container
        // is completed.
        if (!container->isInnerContainer())
            containerAction_.CreateEntity().AddCompleteTakeAllItemsFromContainer(uid, source);
    }

    ContainerActionContext& containerAction_ = Need();
    ContainerContext& container_ = Need();
    GameContext& game_ = Need();
    IContainerService& containers_ = Need();
};
REGISTER_GAME_SYSTEM(TakeAllItemsFromContainerSystem)

/// For players who have watched an advertisement.
struct TakeDoubleItemsFromContainerSystem final : ACommandSystem<ContainerActionMatcher::TakeDoubleItemsFromContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        Uid uid = command.takeDoubleItemsFromContainer().ContainerUid;
        const ContainerEntity* container = container_.GetEntityWithUid(uid);
        if (!container) return;
        if (!container->isDropContainer()) return Log::Info("Cannot take double items, not a drop container");
        // The mark is set by Tell once the taking is complete, so a container whose items are
        // still waiting for room can be tried again.
        if (container->isDoubled()) return ShowAlert(bus_, "Already obtained double amount of items");
        ItemToContainerSource source = ContainerExtensions::GetAddItemSource(game_, *container);
        MoveToInventory(containers_, container_, uid, source, 2);
        // The multiplier travels with the command, so that stacks left behind for lack of room are
        // doubled too when they are taken later.
        containerAction_.CreateEntity().AddCompleteTakeDoubleItemsFromContainer(uid, source, 2);
    }

    ContainerActionContext& containerAction_ = Need();
    ContainerContext& container_ = Need();
    GameContext& game_ = Need();
    IContainerService& containers_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(TakeDoubleItemsFromContainerSystem)

/// Runs after the stacks that had room have moved.
template <auto* Command>
class ACompleteTakeItemsFromContainerSystem : public ACommandSystem<Command> {
protected:
    explicit ACompleteTakeItemsFromContainerSystem(bool isDouble) : isDouble_(isDouble) {}

    void Complete(Uid uid, ItemToContainerSource source, int multiplier) {
        ContainerEntity *container = container_.GetEntityWithUid(uid), *inventory = container_.inventoryEntity();
        if (!container || !inventory || container->isInnerContainer()) return;
        const ContainerEntity* inner = OpenInner(uid);
        // Read after the first move, so these are the stacks that found no room. A locked inner
        // container adds nothing to them.
        std::vector<ContainerItemEntity*> left = Items(uid), leftInside;
        if (inner) leftInside = Items(inner->uid());
        int needed = takeItems_.GetTotalItemsCount(left, leftInside);
        if (needed == 0) return Tell(*container);
        // Only stacks of the outer container are doubled, so the two lists are counted with
        // different multipliers and joined afterwards.
        needed += MoreSlots(left, multiplier) + MoreSlots(leftInside, 1);
        // Free slots are subtracted. If 3 stacks are left and one of them needs 1 more slot, that
        // makes 4; an inventory with 8 of 10 slots in use has 2 free, so 2 are missing.
        needed -= inventory->capacity() - static_cast<int>(Items(inventory->uid()).size());

        left.insert(left.end(), leftInside.begin(), leftInside.end());
        SignalNoRoom noRoom;
        for (const ContainerItemEntity* item : left) noRoom.Left.push_back({item->objectType(), item->count()});
        // Fired before the check for an earlier offer, so the player is told about the lack of
        // room each time. The counts are those in the container, without the multiplier.
        bus_.Fire(noRoom);
        // Stores the present capacity and stops if it is the same as at the last offer. After an
        // expansion the capacity differs, so a new offer can follow.
        if (std::exchange(offeredAt_, inventory->capacity()) == inventory->capacity()) return;

        // Runs only if the expansion takes place, perhaps much later. It therefore captures the
        // uid and looks the container up again, as a pointer could be out of date. It also
        // captures this, so the system has to outlive it.
        auto takeRest = [this, uid, source, multiplier] {
            ContainerEntity* container = container_.GetEntityWithUid(uid);
            if (!container) return;
            MoveToInventory(containers_, container_, uid, source, multiplier);
            Tell(*container);
            // Looked up again as well, because the inner container may have been locked or removed
            // since the offer. Its items are taken once, even when the outer ones are doubled.
            if (ContainerEntity* inner = OpenInner(uid)) {
                MoveToInventory(containers_, container_, inner->uid(), source, 1);
                Tell(*inner);
            }
        };
        // The estimate can be 0 or less when enough slots are free by now, but an expansion has to
        // ask for at least one.
        containerAction_.CreateEntity().AddExpandContainer(inventory->uid(), std::max(needed, 1), takeRest);
    }

private:
    /// Returns how many slots are needed besides one for each stack, as stacks that are too large have to be split.
    int MoreSlots(const std::vector<ContainerItemEntity*>& left, int multiplier) const {
        int more = 0;
        for (const ContainerItemEntity* item : left) {
            // At least 1, so that a setting of 0 does not cause a division by zero.
            int stack = std::max(objects_.GetObject(item->objectType()).maxItemCountInSlot, 1);
            // Subtracting 1 keeps a stack that fits exactly from asking for more. With a limit of
            // 20, 25 items doubled make 50, and 49 / 20 gives 2 slots besides the first; 20 items
            // give 19 / 20, which is 0.
            more += (item->count() * multiplier - 1) / stack;
        }
        return more;
    }
    ContainerEntity* OpenInner(Uid uid) const {
        // A locked inner container is treated like none at all: its items are neither counted nor
        // taken.
        ContainerEntity* inner = ContainerExtensions::TryGetInnerContainer(container_, uid);
        return inner && !inner->isLocked() ? inner : nullptr;
    }
    std::vector<ContainerItemEntity*> Items(Uid uid) const {
        std::vector<ContainerItemEntity*> items;
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(uid)) items.push_back(item);
        return items;
    }
    void Tell(ContainerEntity& container) {
        // An inner container is not marked, since its items were not doubled, but its signal still
        // says that the taking was a double one.
        if (isDouble_ && !container.isInnerContainer()) container.isDoubled(true); // cannot be doubled again
        bus_.Fire(SignalTakeAllItemsFromContainer{container.uid(), container.isDropContainer(), isDouble_});
    }

    ContainerActionContext& containerAction_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    ITakeItemsHandler& takeItems_ = Need();
    SignalBus& bus_ = Need();
    bool isDouble_;
    int offeredAt_ = -1; // the inventory's capacity at the last offer; there is only one offer for each capacity
};

struct CompleteTakeAllItemsFromContainerSystem final
    : ACompleteTakeItemsFromContainerSystem<ContainerActionMatcher::CompleteTakeAllItemsFromContainer> {
    CompleteTakeAllItemsFromContainerSystem() : ACompleteTakeItemsFromContainerSystem(false) {}

    void CarryOut(ContainerActionEntity& command) override {
        auto& [uid, source] = command.completeTakeAllItemsFromContainer();
        // Plain taking carries no multiplier in its command, so 1 is given here.
        Complete(uid, source, 1);
    }
};
REGISTER_GAME_SYSTEM(CompleteTakeAllItemsFromContainerSystem)

struct CompleteTakeDoubleItemsFromContainerSystem final
    : ACompleteTakeItemsFromContainerSystem<ContainerActionMatcher::CompleteTakeDoubleItemsFromContainer> {
    CompleteTakeDoubleItemsFromContainerSystem() : ACompleteTakeItemsFromContainerSystem(true) {}

    void CarryOut(ContainerActionEntity& command) override {
        auto& [uid, source, multiplier] = command.completeTakeDoubleItemsFromContainer();
        // The multiplier is the one that TakeDoubleItemsFromContainerSystem used for the first
        // move, so the rest is taken at the same rate.
        Complete(uid, source, multiplier);
    }
};
REGISTER_GAME_SYSTEM(CompleteTakeDoubleItemsFromContainerSystem)

} // namespace
