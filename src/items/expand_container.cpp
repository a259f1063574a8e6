// Adds slots to containers for coins or an advertisement, and spends keys.
#include "engine/data/text.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/execute_action_service.h"
#include "items/item_signals.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"

namespace {

// Checks a request for slots, limits it to what the container may still gain and hands the price
// to the payment service. No slot is added here: the callback given to that service creates a
// CompleteExpandContainer command, which the next system carries out.
struct ExpandContainerSystem final : ACommandSystem<ContainerActionMatcher::ExpandContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& expansion = command.expandContainer();
        int wanted = expansion.AddNewSlots;
        const ContainerEntity* container = container_.GetEntityWithUid(expansion.ContainerUid);
        if (!container || !container->hasContainerSettings() || !container->hasCapacity()) return;
        const ContainerSettings& settings = container->containerSettings();
        int most = settings.startCapacity + settings.maxExpandSlots;
        // With a start capacity of 20, at most 10 extra slots and a capacity of 27, a wish for 5
        // becomes 3, because 30 - 27 = 3. The inner max keeps the upper bound from going below
        // zero when the capacity already exceeds the limit, since std::clamp is undefined for
        // reversed bounds.
        int slots = std::clamp(wanted, 0, std::max(most - container->capacity(), 0));
        if (slots == 0) {
            bool wantsOnlyRoom = expansion.ExecuteAction != nullptr; // the player asked for an item, not for slots
            return ShowAlert(bus_, wantsOnlyRoom
                                       ? "Inventory is full"
                                       : Format("Cannot add {0} slots. \nThis container  can contain at most {1} slots",
                                                wanted, most));
        }

        // The price follows the limited number: if 5 were wanted and 3 fit, 3 are charged.
        int price = slots * settings.priceForExpandOneSlot;
        // The callback holds copies of the values, so it reads neither the command nor these
        // locals when it runs. It also keeps this, so the system must outlive it.
        auto complete = [this, uid = expansion.ContainerUid, slots, price,
                         executeAction = expansion.ExecuteAction](CompleteActionSourceType sourceType) {
            // The container may have gone between the offer and the payment, so it is looked up
            // again.
            if (!container_.GetEntityWithUid(uid)) return false;
            containerAction_.CreateEntity().AddCompleteExpandContainer(uid, slots, sourceType, price, executeAction);
            return true;
        };
        payment_.Execute("Do you want to add slots to your inventory?", price,
                         container->isInventory() ? "InventoryExpand" : "", complete, EIapSourceType::ExpandContainer);
    }

    ContainerActionContext& containerAction_ = Need();
    ContainerContext& container_ = Need();
    IExecuteActionService& payment_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(ExpandContainerSystem)

struct CompleteExpandContainerSystem final : ACommandSystem<ContainerActionMatcher::CompleteExpandContainer> {
    void CarryOut(ContainerActionEntity& command) override {
        auto& [containerUid, slots, sourceType, price, executeAction] = command.completeExpandContainer();
        if (!container_.GetEntityWithUid(containerUid)) return;
        int total = containers_.AddNewSlots(containerUid, slots);
        // Runs after the slots were added, so that an action which was waiting for room can use
        // them.
        if (executeAction) executeAction();
        // The price is reported for coins only; any other source gives 0.
        signal_.CreateEntity().AddSignalCompleteContainerExpand(
            {containerUid, slots, total, ContainerExtensions::IsInventory(container_, containerUid), sourceType,
             sourceType == CompleteActionSourceType::Coins ? price : 0});
    }

    ContainerContext& container_ = Need();
    SignalContext& signal_ = Need();
    IContainerService& containers_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteExpandContainerSystem)

/// The caller has made sure that there are enough keys.
struct SubtractKeysSystem final : ACommandSystem<ContainerActionMatcher::SubtractKeys> {
    void CarryOut(ContainerActionEntity& command) override {
        // Keys are items of the player like others, so they go through the general removal and not
        // through a counter.
        containers_.RemoveItemFromPlayer(EObjectType::DropContainerKey, command.subtractKeys(),
                                         ItemFromContainerSource::Use);
    }

    IContainerService& containers_ = Need();
};
REGISTER_GAME_SYSTEM(SubtractKeysSystem)

} // namespace
