// Starts and ends crafts, and gives their products to the player.
#include "crafting/craft_services.h"
#include "crafting/receipts.h"
#include "engine/audio/sound_player.h"
#include "engine/signals/signal_bus.h"
#include "items/container_service.h"
#include "items/item_signals.h"
#include "model/components/craft_request.h"
#include "model/components/item_commands.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "model/systems/player_actions.h"

namespace {

// Starts crafts at stations. Craft commands are shared with BlueprintCraftSystem, and the
// IsBlueprint flag decides which of the two carries a command out, so the two filters must stay
// opposites.
struct StationCraftSystem final : ACommandSystem<CraftStationActionMatcher::Craft> {
    bool Filter(const CraftStationActionEntity& command) const override {
        return ACommandSystem::Filter(command) && !command.craft().CraftRequest.IsBlueprint;
    }
    void CarryOut(CraftStationActionEntity& command) override { Craft(command.craft().CraftRequest); }

    void Craft(const CraftRequest& request) {
        // The service makes the same check, but asking first lets a busy station answer with an
        // alert instead of a failed response.
        if (!crafts_.CraftSlotIsEmpty(request.StationUid))
            return ShowAlert(bus_, "Press take button to collect previous item");
        CraftResponse response = crafts_.Craft(request);
        if (response.Success) {
            PlayerActionExtensions::CreateCraftItem(playerAction_, response.ItemType);
            // The action is optional and runs only after a successful craft, before the response
            // is announced.
            if (request.ExecuteAction) request.ExecuteAction();
            bus_.Fire(response);
        } else if (response.AllowFrictionless) {
            // The whole request is passed on, so that the same craft can be offered without its
            // ingredients.
            signal_.CreateEntity().AddSignalFrictionlessCraft(request);
        }
    }

    PlayerActionContext& playerAction_ = Need();
    SignalContext& signal_ = Need();
    IStationCraftService& crafts_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(StationCraftSystem)

void EndWork(CraftStationEntity& station) {
    // Clears the flag and the prices that InternalCraft set for the running craft. Timestamp,
    // countdown and isCompleted are left to the caller, as a finished craft and an emptied station
    // treat them differently.
    station.isInProcessing(false);
    if (station.hasCoins()) station.RemoveCoins();
    if (station.hasCoinsPerOne()) station.RemoveCoinsPerOne();
}

// Completes a craft when its countdown is removed, whether the time ran out or SpeedUpAllItems
// removed it.
struct CraftingSlotProcessOverSystem final : AEachReactiveSystem<CraftStationEntity> {
    Trigger GetTrigger() const override { return CraftStationMatcher::Countdown().Removed(); }
    bool Filter(const CraftStationEntity& station) const override {
        // isInProcessing limits this to crafts, as upgrades use the same clock. The countdown is
        // looked at again because a new one may have been set since the removal; with time left on
        // it the craft is not over.
        return station.isInProcessing() && (!station.hasCountdown() || station.countdown().CurrentTimeS <= 0) &&
               !station.isDestroyed();
    }
    void ExecuteOne(CraftStationEntity& station) override {
        EndWork(station);
        station.isCompleted(true);
        if (audio_) audio_->PlayFx("Ready");
    }

    IVzAudio* audio_ = Need();
};
REGISTER_GAME_SYSTEM(CraftingSlotProcessOverSystem)

/// Whether the product is already on its way to the player.
bool IsOnItsWay(ContainerActionContext& containerAction, Uid slotUid) {
    return std::ranges::any_of(containerAction.GetGroup(ContainerActionMatcher::CraftItemOver()).GetEntities(),
                               [&](const auto* command) {
                                   // A destroyed command can still be in the group, but it no
                                   // longer brings anything.
                                   return !command->isDestroyed() && command->craftItemOver().CraftedSlotUid == slotUid;
                               });
}

/// Crafts by hand, at once. The product needs room, now or when the ingredients are gone.
struct BlueprintCraftSystem final : ACommandSystem<CraftStationActionMatcher::Craft> {
    bool Filter(const CraftStationActionEntity& command) const override {
        return ACommandSystem::Filter(command) && command.craft().CraftRequest.IsBlueprint;
    }
    void CarryOut(CraftStationActionEntity& command) override { Craft(command.craft().CraftRequest); }

    // Checks for a waiting product, then for room, and only then lets the service use up the
    // ingredients. A request that stops at one of these checks costs the player nothing.
    void Craft(const CraftRequest& request) {
        const BlueprintReceipt* receipt = receipts_.GetReceipt(request.CraftItemType);
        if (!receipt) return;
        // The new request is dropped; only the delivery of the waiting product is tried again.
        if (IsWaiting()) return TakeSoon(); // another craft would replace the finished product
        EObjectType type = request.CraftItemType;
        // The ingredients are passed along so that the slots they will free count as room. A
        // result of 0 means the product fits.
        int count = receipt->outcome.Count, missing = containers_.GetMissingSlotsOfPlayer(type, count, receipt->income);
        if (missing != 0) {
            // Captures the request by value, as the command that carried it may be gone by then. A
            // new command is created instead of calling Craft, so every check runs again with the
            // new slots.
            auto again = [this, request] { craftStationAction_.CreateEntity().AddCraft(request); };
            if (!containers_.OfferSlots(missing, again))
                bus_.Fire(SignalCannotExpandDuringCraft{EStationType::Blueprint});
            return;
        }
        // Must be asked before the craft, which removes the ingredients. If false, the product
        // fits only thanks to their slots and has to wait until these are free.
        bool fitsNow = containers_.CanEquipItemOrAddToPlayer(type, count);
        CraftResponse response = crafts_.Craft(request);
        // Every failure leads to the offer here, whereas a station first looks at
        // AllowFrictionless.
        if (!response.Success) return void(signal_.CreateEntity().AddSignalFrictionlessCraft(request));
        PlayerActionExtensions::CreateCraftItem(playerAction_, response.ItemType);
        // TakeSoon goes through a command, so TakeCraftedItemSystem delivers the product later.
        if (fitsNow) crafts_.TakeItem();
        else TakeSoon();
        if (request.ExecuteAction) request.ExecuteAction();
        if (audio_) audio_->PlayFx("Ready");
        bus_.Fire(response);
    }
    /// Whether a finished product waits until the slots of its ingredients are free.
    bool IsWaiting() const {
        // A completed craft by hand implies an outcome slot, since InternalCraft sets the flag
        // only after filling that slot. A product already travelling does not count as waiting.
        const CraftStationEntity* hands = craftStation_.blueprintEntity();
        return hands && hands->isCompleted() && !IsOnItsWay(containerAction_, hands->outcomeSlot().SlotUid);
    }
    // Needs the blueprint entity. Both callers have it: one after IsWaiting returned true, the
    // other after a successful craft.
    void TakeSoon() { craftStationAction_.CreateEntity().AddTakeCraftedItem(craftStation_.blueprintEntity()->uid()); }

    ContainerActionContext& containerAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    CraftStationActionContext& craftStationAction_ = Need();
    PlayerActionContext& playerAction_ = Need();
    SignalContext& signal_ = Need();
    IBlueprintCraftService& crafts_ = Need();
    IBlueprintReceiptService& receipts_ = Need();
    IContainerService& containers_ = Need();
    IVzAudio* audio_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(BlueprintCraftSystem)

// --- taking products ---

struct TakeCraftedItemSystem final : ACommandSystem<CraftStationActionMatcher::TakeCraftedItem> {
    // Delivers a finished product if there is room, and otherwise offers slots first. A command
    // for a station that is gone, unfinished or has an empty slot is ignored.
    void CarryOut(CraftStationActionEntity& command) override {
        Uid uid = command.takeCraftedItem().StationUid;
        const CraftStationEntity* station = craftStation_.GetEntityWithUid(uid);
        if (!station || !station->isCompleted() || !station->hasOutcomeSlot()) return;
        const ContainerItemEntity* slot = containerItem_.GetEntityWithUid(station->outcomeSlot().SlotUid);
        if (!slot || !slot->hasObjectType()) return;
        int missing = containers_.GetMissingSlotsOfPlayer(slot->objectType(), slot->count());
        // A product made by hand goes on even without room, because DoTakeItem then tries the
        // inventory and at last the inbox.
        if (missing == 0 || slot->isBlueprintSlot()) Take(uid); // products made by hand never stay in the slot
        else if (!containers_.OfferSlots(missing, [this, uid] { Take(uid); }))
            bus_.Fire(SignalCannotExpandDuringCraft{station->station().Type});
    }

    // Also runs as the callback of the slot offer, so it takes a uid and looks the station up
    // again: the station may have gone or been emptied in the meantime.
    void Take(Uid stationUid) {
        const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
        // A product that waited for room arrives a frame later, and the button may be pressed again until then.
        if (!station || !station->isCompleted() || IsOnItsWay(containerAction_, station->outcomeSlot().SlotUid)) return;
        // The service for crafts by hand finds its single slot itself; a station's slot has to be
        // named.
        if (station->station().Type == EStationType::Blueprint) blueprintCrafts_.TakeItem();
        else crafts_.TakeItem(station->outcomeSlot().SlotUid);
    }

    CraftStationContext& craftStation_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IContainerService& containers_ = Need();
    IStationCraftService& crafts_ = Need();
    IBlueprintCraftService& blueprintCrafts_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(TakeCraftedItemSystem)

struct CraftItemOverSystem final : AReactiveSystemWithPool<ContainerActionEntity> {
    Trigger GetTrigger() const override { return ContainerActionMatcher::Success().Added(); }
    // Of all successful container actions, only those tagged by ACraftService::Move carry
    // CraftItemOver.
    bool Filter(const ContainerActionEntity& command) const override {
        return command.hasAddItemToContainer() && command.isSuccess() && command.hasCraftItemOver();
    }
    // Takes pieces off the slot only once they have arrived, so a failed delivery leaves them
    // there. If 1 of 3 pieces was put on and 2 were stored, the sum is 3 and the slot drops to 0,
    // which lets EmptiedStationSystem free the station.
    void Execute(std::span<ContainerActionEntity* const> commands) override {
        std::map<Uid, int> arrived; // sums, as one piece may have been put on and the others stored
        for (const ContainerActionEntity* command : commands)
            arrived[command->craftItemOver().CraftedSlotUid] += command->addItemToContainer().Data.Count;
        for (auto [slotUid, count] : arrived) {
            ContainerItemEntity* slot = containerItem_.GetEntityWithUid(slotUid);
            CraftStationEntity* station =
                slot && slot->hasInContainer() ? craftStation_.GetEntityWithUid(slot->inContainer().Uid) : nullptr;
            if (!station || !slot->hasObjectType() || !slot->hasCount()) continue;
            // The slot may hold less than has arrived; the limit keeps its count from going below
            // 0.
            int taken = std::min(count, slot->count());
            bus_.Fire(SignalTakeCraftedItem{station->station().Type, slot->objectType(), taken});
            // A partial delivery leaves the rest: 5 pieces less 2 are 3, and the station stays
            // completed.
            slot->ReplaceCount(slot->count() - taken);
        }
    }

    ContainerItemContext& containerItem_ = Need();
    CraftStationContext& craftStation_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(CraftItemOverSystem)

/// A station is free when its slot is empty, whoever took the last piece.
struct EmptiedStationSystem final : AEachReactiveSystem<ContainerItemEntity> {
    Trigger GetTrigger() const override {
        using M = ContainerItemMatcher;
        // Watches the count whatever changed it, and also slots that have just become outcome
        // slots, which may be empty from the start.
        return (M::Count().Added() | M::OutcomeSlot().Added()).If(M::OutcomeSlot(), M::InContainer());
    }
    void ExecuteOne(ContainerItemEntity& slot) override {
        if (slot.hasObjectType() && slot.hasCount() && slot.count() > 0) return;
        // Type and count go together, so that an empty slot has neither. Other code tests for
        // these components to tell whether there is a product.
        if (slot.hasObjectType()) slot.RemoveObjectType();
        if (slot.hasCount()) slot.RemoveCount();
        if (CraftStationEntity* station = craftStation_.GetEntityWithUid(slot.inContainer().Uid)) Free(*station);
    }

    // Makes the station ready for the next craft, which needs both isCompleted and isInProcessing
    // to be off.
    static void Free(CraftStationEntity& station) {
        station.isCompleted(false);
        if (!station.isInProcessing()) return;
        // Clearing isInProcessing also keeps CraftingSlotProcessOverSystem from completing the
        // empty station when the countdown is removed below.
        EndWork(station); // an unfinished piece may have been taken out
        if (station.hasTimestamp()) station.RemoveTimestamp();
        if (station.hasCountdown()) station.RemoveCountdown();
    }

    CraftStationContext& craftStation_ = Need();
};
REGISTER_GAME_SYSTEM(EmptiedStationSystem)

} // namespace
