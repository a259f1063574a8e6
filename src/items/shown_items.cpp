// Tells windows what happened to items.
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/screen/item_windows.h"
#include "model/signal.h"
#include "model/signals/hint_texts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "services/ads/ads_service.h"
#include "services/purchases/revenue_targeting.h"
#include "world/hunters.h"

namespace {

using M = SignalMatcher;

// --- items are added and removed ---

/// Updates the panels once, however many items moved.
template <auto* Signal>
class AItemsChangedSystem : public ACommandSystem<Signal> {
protected:
    // Runs after the CarryOut calls of a batch, so the panels are refreshed when the handlers have
    // already heard about the items. Subclasses supply CarryOut alone, and final keeps them from
    // replacing this refresh.
    void OnAllExecuted() final {
        for (auto* panel : crafts_) panel->UpdateView();
        for (auto* panel : containers_) panel->InitTakeButtons();
    }

private:
    std::vector<ICraftStartViewController*> crafts_ = Need();
    std::vector<ITakeButtonsViewController*> containers_ = Need();
};

struct SignalAddItemInContainerSystem final : AItemsChangedSystem<M::SignalAddItemInContainer> {
    void CarryOut(SignalEntity& signal) override {
        const SignalAddItemInContainer& added = signal.signalAddItemInContainer();
        // The bus hears of the items before the handlers do. The flag passed on here covers the
        // inventory and the inbox together, whereas removal reports the inventory alone.
        bus_.Fire(added);
        for (auto* handler : handlers_)
            handler->HandleAddingItems(added.ObjectType, added.AddedCount, added.IsInventoryOrInbox);
    }

    SignalBus& bus_ = Need();
    std::vector<IItemAddHandler*> handlers_ = Need();
};
REGISTER_GAME_SYSTEM(SignalAddItemInContainerSystem)

struct SignalRemoveItemFromContainerSystem final : AItemsChangedSystem<M::SignalRemoveItemFromContainer> {
    void CarryOut(SignalEntity& signal) override {
        const SignalRemoveItemFromContainer& removed = signal.signalRemoveItemFromContainer();
        bus_.Fire(removed);
        for (auto* handler : handlers_)
            handler->HandleRemovingItems(removed.ObjectType, removed.RemovedCount, removed.IsInventory);
    }

    SignalBus& bus_ = Need();
    std::vector<IItemRemoveHandler*> handlers_ = Need();
};
REGISTER_GAME_SYSTEM(SignalRemoveItemFromContainerSystem)

struct SignalSplitItemInContainerSystem final : ACommandSystem<M::SignalSplitItemInContainer> {
    // Splits go straight to the bus. This system does not derive from AItemsChangedSystem, so a
    // split by itself refreshes no panels here.
    void CarryOut(SignalEntity& signal) override { bus_.Fire(signal.signalSplitItemInContainer()); }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalSplitItemInContainerSystem)

/// If the inventory is full, tells the player about the chest aboard. Offers one more slot too, unless an enemy is
/// near. Makes this offer once for each size of the inventory.
struct SignalFailAddItemInContainerSystem final : ACommandSystem<M::SignalFailAddItemToContainer> {
    void CarryOut(SignalEntity& signal) override {
        const SignalFailAddItemToContainer& failed = signal.signalFailAddItemToContainer();
        bus_.Fire(failed);
        // Null stands both for a failure in some other container and for a missing inventory, so
        // the checks below need only this pointer. The bus has had the signal by then in either
        // case.
        ContainerEntity* inventory = failed.IsInventory ? container_.inventoryEntity() : nullptr;
        if (inventory && HasChestAboard()) bus_.Fire(SignalDisplayLog{"Your train has a chest", true});
        // The chest message comes before this check, so it can appear near an enemy and again at
        // the same capacity. Leaving here keeps offeredAt_ as it was, so an offer held back by
        // danger can still be made later.
        if (!inventory || hunters_.AreWithin(TooNearToRead)) return;
        const ContainerSettings& settings = inventory->containerSettings();
        // With 10 starting slots and 5 extra ones, the offers stop at a capacity of 15.
        if (inventory->capacity() >= settings.startCapacity + settings.maxExpandSlots) return;
        // Stores the present capacity and compares it with the one before. Starting from -1, a
        // failure at 10 slots goes on to the offer, a second one at 10 stops here, and one at 11
        // after an expansion offers again.
        if (std::exchange(offeredAt_, inventory->capacity()) == inventory->capacity()) return;

        // Chosen once, so that the hint names the same payment that its action will use.
        CompleteActionSourceType payment = PaymentFor(revenue_, videos_);
        const HintTexts& texts = HintTexts::GetTexts(EHintType::InventoryExpand);
        SignalDisplayHint hint{
            .Message = texts.Message, .ButtonText = texts.ButtonText, .Type = EHintType::InventoryExpand};
        hint.CompleteActionSourceType = payment;
        hint.CoinPrice = settings.priceForExpandOneSlot;
        hint.IapSourceType = EIapSourceType::ExpandContainer;
        // The action may run after this call has ended, so it keeps the inventory's uid and not
        // its pointer. The context is held by reference and has to outlive the hint.
        hint.ExecuteAction = [&actions = containerAction_, uid = inventory->uid(), payment] {
            actions.CreateEntity().AddCompleteExpandContainer(uid, 1, payment, 0, {});
        };
        bus_.Fire(hint);
    }

    /// Chests on the train belong to the player, and all others to their location.
    bool HasChestAboard() const {
        // Without a player there is no owner to search by, so the answer is no. One chest that is
        // not destroyed is enough to end the search.
        const GameEntity* player = game_.playerEntity();
        if (!player) return false;
        for (const ContainerEntity* own : container_.GetEntitiesWithOwner(player->uid()))
            if (own->isChest() && !own->isDestroyed()) return true;
        return false;
    }

    SignalBus& bus_ = Need();
    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IRevenueTargetingHolder& revenue_ = Need();
    IRewardVideoService& videos_ = Need();
    Hunters hunters_;
    int offeredAt_ = -1; // the capacity at the last offer
};
REGISTER_GAME_SYSTEM(SignalFailAddItemInContainerSystem)

struct SignalCompleteContainerExpandSystem final : ACommandSystem<M::SignalCompleteContainerExpand> {
    void CarryOut(SignalEntity& signal) override { bus_.Fire(signal.signalCompleteContainerExpand()); }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalCompleteContainerExpandSystem)

} // namespace
