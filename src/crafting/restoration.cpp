/*
 * Runs the restoration of objects, from collecting the required items to the waiting time and the
 * final effect. The restorable, its container and the game object share one uid, and the slots for
 * required items lie in that container. The factory sets these up, commands then fill the slots
 * and start the work, and the end of the countdown or a payment completes it. Completion destroys
 * the slots, marks the object as restored and calls the strategy that the factory stored.
 * Restoring and Restored are the state that the commands check before they act.
 */
#include "crafting/restoration.h"

#include "crafting/station_setup.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/time/date_time.h"
#include "items/containers.h"
#include "items/transaction_service.h"
#include "items/upkeep_settings.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/restorable.h"
#include "model/restorable_action.h"
#include "model/systems/command_system.h"
#include "model/systems/destroy_together.h"
#include "model/tables/tables.h"

// Called through the stored strategy when a restoration completes, so a station gets its slot at
// that point.
void StationRestoreStrategy::Restore(Uid restorableUid) { slots_.InitStationSlot(restorableUid); }

// --- set-up ---

void RestorableFactory::CreateOrInitExisting(Uid uid, Uid ownerUid, EObjectType type,
                                             std::shared_ptr<IRestoreStrategy> strategy) {
    // A type without settings cannot be restored, so no entities are created for it.
    const RestorableSettings* settings = settings_.GetNullable(type);
    if (!settings) return;
    RestorableEntity* restorable = restorable_.GetEntityWithUid(uid);
    if (!restorable) {
        restorable = &restorable_.CreateEntity();
        restorable->AddUid(uid);
        restorable->AddObjectType(type);
    }
    // The owner is updated even for an object that is already restored. The rest is skipped for
    // those, since completion destroyed their slots and they must not come back.
    restorable->ReplaceOwner(ownerUid);
    if (restorable->isRestored()) return;
    InitSlots(uid, *settings);
    // Starts from the full price. While a countdown runs, RecalculateRestoreCoinsSystem lowers it
    // again.
    restorable->ReplaceCoins(settings->coinsToSkipTime);
    restorable->ReplaceRestoreStrategy(std::move(strategy));
    if (!container_.GetEntityWithUid(uid)) ContainerExtensions::CreateRestorableContainer(container_, uid);
}

// Matches existing slots to the settings by item type, not by position, and then sets index and
// capacity anew. If the settings now list an item first instead of third, its slot is reused with
// index 0. Items without a slot get a new one.
void RestorableFactory::InitSlots(Uid uid, const RestorableSettings& settings) {
    for (int index = 0; const ItemVo& item : settings.itemsToRestore) {
        ContainerItemEntity* slot = nullptr;
        for (ContainerItemEntity* saved : containerItem_.GetEntitiesWithInContainer(uid))
            if (!slot && saved->hasObjectType() && saved->objectType() == item.Type) slot = saved;
        if (slot) {
            ContainerItemExtensions::InitRestorableSlot(*slot);
            slot->ReplaceIndex(index);
            // The capacity is the required amount, which CanBeRestored compares with the count.
            slot->ReplaceCapacity(item.Count);
        } else {
            ContainerItemExtensions::CreateRestorableSlot(containerItem_, uid, index, item);
        }
        index++;
    }
}

// --- the service ---

const RestorableSettings* RestorableService::GetSettings(Uid restorableUid) const {
    const GameEntity* entity = game_.GetEntityWithUid(restorableUid);
    return entity && entity->hasObjectType() ? settings_.GetNullable(entity->objectType()) : nullptr;
}

// One slot below its capacity is enough to refuse, such as 3 of 5. A container with no restorable
// slots counts as ready.
bool RestorableService::CanBeRestored(Uid restorableUid) const {
    for (const ContainerItemEntity* slot : containerItem_.GetEntitiesWithInContainer(restorableUid))
        if (slot->isRestorableSlot() && slot->count() < slot->capacity()) return false;
    return true;
}

// Moves as many items as the source has and the target still needs; different types are ignored.
// With 8 in the source and 6 of 10 in the target, 4 move, leaving 4 and 10. Both counts change by
// the same amount, so no items are gained or lost.
void RestorableService::TryAddItemToRestorationSlot(ContainerItemEntity& sourceSlot, ContainerItemEntity& targetSlot) {
    if (!targetSlot.isRestorableSlot() || !sourceSlot.hasObjectType() ||
        sourceSlot.objectType() != targetSlot.objectType())
        return;
    int moved = std::min(sourceSlot.count(), targetSlot.capacity() - targetSlot.count());
    // Covers an empty source, a full target and a target already above its capacity, where the
    // difference is negative.
    if (moved < 1) return;
    sourceSlot.ReplaceCount(sourceSlot.count() - moved);
    targetSlot.ReplaceCount(targetSlot.count() + moved);
    Log::Info("[RestorableDropStrategy] -> AddItemsToRepairSlot, object type: {0}", targetSlot.objectType());
}

// Cleans up what shares the uid of the destroyed object. Each part is looked up separately,
// because one can exist without the others.
void RestorableDestructor::OnGameEntityDestroyed(Uid uid) {
    if (RestorableEntity* restorable = restorable_.GetEntityWithUid(uid)) restorable->isDestroyed(true);
    if (ContainerEntity* container = container_.GetEntityWithUid(uid)) container->isDestroyed(true);
    DestroyRestorableSlots(uid);
}

void RestorableDestructor::DestroyRestorableSlots(Uid uid) {
    for (ContainerItemEntity* slot : containerItem_.GetEntitiesWithInContainer(uid).GetEntities()) {
        if (!slot->isRestorableSlot()) continue;
        // With the flag cleared, CanBeRestored and TryAddItemToRestorationSlot ignore the slot
        // from here on. Other items in the container are left alone.
        slot->isRestorableSlot(false);
        slot->isDestroyed(true);
    }
}

// --- the commands ---

namespace {

struct FillRestorationItemsSystem final : ACommandSystem<RestorableActionMatcher::FillRestorationItems> {
    // The inventory is used up first, and the worn backpack supplies what is still lacking. The
    // backpack is itself an item, and its uid is the container uid of its contents.
    void CarryOut(RestorableActionEntity& command) override {
        Uid uid = command.fillRestorationItems().RestorableUid;
        if (const ContainerEntity* inventory = container_.inventoryEntity()) Fill(uid, inventory->uid());
        if (const ContainerItemEntity* backpack = EcsEquipmentUtils::WornBackpack(container_, containerItem_))
            Fill(uid, backpack->uid());
    }

    // Tries all pairs of slot and item and leaves the choice to TryAddItemToRestorationSlot, which
    // rejects wrong types and full slots. Several small stacks can therefore fill one slot.
    void Fill(Uid restorable, Uid from) {
        for (ContainerItemEntity* slot : containerItem_.GetEntitiesWithInContainer(restorable))
            for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(from))
                restorables_.TryAddItemToRestorationSlot(*item, *slot);
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IRestorableService& restorables_ = Need();
};
REGISTER_GAME_SYSTEM(FillRestorationItemsSystem)

struct StartRestorationSystem final : ACommandSystem<RestorableActionMatcher::StartRestoration> {
    void CarryOut(RestorableActionEntity& command) override {
        Uid uid = command.startRestoration().RestorableUid;
        RestorableEntity* restorable = restorable_.GetEntityWithUid(uid);
        const RestorableSettings* settings = restorables_.GetSettings(uid);
        // A repeated command stops here, so it cannot push back the end of a restoration that is
        // under way.
        if (!restorable || !settings || restorable->isRestoring() || restorable->isRestored()) return;
        if (!restorables_.CanBeRestored(uid)) return Log::Error("[IRestorableService] Repair without required items");
        if (settings->restorationTimeS > 0) {
            auto end = dateTime_.UtcNow();
            // The settings give seconds as a float, which needs an explicit cast to the clock's
            // own unit.
            end.utc += std::chrono::duration_cast<std::chrono::system_clock::duration>(
                std::chrono::duration<float>(settings->restorationTimeS));
            restorable->ReplaceTimestamp(end.ToUnixTimeSeconds());
            restorable->isRestoring(true);
        } else {
            // Without a waiting time the object never enters the Restoring state and goes straight
            // to completion.
            restorableAction_.CreateEntity().AddCompleteRestoration(uid);
        }
    }

    RestorableActionContext& restorableAction_ = Need();
    RestorableContext& restorable_ = Need();
    IRestorableService& restorables_ = Need();
    IDateTimeService& dateTime_ = Need();
};
REGISTER_GAME_SYSTEM(StartRestorationSystem)

/// The price for skipping the rest falls with the time that is left.
struct RecalculateRestoreCoinsSystem final : IExecuteSystem {
    void Execute() override {
        // The price is the remaining share of the full price, rounded up. With 60 s in total and
        // 20 coins, 15 s left cost 5, and 16 s left give 5.33 and cost 6. Rounding up keeps a
        // positive price from reaching 0 while time remains.
        for (RestorableEntity* restorable : running_) {
            const RestorableSettings* settings = restorables_.GetSettings(restorable->uid());
            // Also prevents a division by zero below.
            if (!settings || settings->restorationTimeS <= 0) continue;
            float part = std::max(restorable->countdown().CurrentTimeS, 0.f) / settings->restorationTimeS;
            restorable->ReplaceCoins(static_cast<int>(std::ceil(part * static_cast<float>(settings->coinsToSkipTime))));
        }
    }

    RestorableContext& restorable_ = Need();
    // Must stay below restorable_: members are initialised in the order of their declaration, and
    // this one already calls it.
    Group<RestorableEntity> running_ = restorable_.GetGroup(RestorableMatcher::AllOf(
        RestorableMatcher::Restoring(), RestorableMatcher::Countdown(), RestorableMatcher::Coins()));
    IRestorableService& restorables_ = Need();
};
REGISTER_GAME_SYSTEM(RecalculateRestoreCoinsSystem)

struct CompleteRestorationCountdownSystem final : AEachReactiveSystem<RestorableEntity> {
    Trigger GetTrigger() const override { return RestorableMatcher::Countdown().Removed(); }
    // A removed countdown does not have to mean that the time is up. The check drops objects that
    // are being destroyed, are no longer restoring or have received a new countdown with time
    // left.
    bool Filter(const RestorableEntity& restorable) const override {
        return restorable.isRestoring() && (!restorable.hasCountdown() || restorable.countdown().CurrentTimeS <= 0) &&
               !restorable.isDestroyed();
    }
    void ExecuteOne(RestorableEntity& restorable) override {
        restorableAction_.CreateEntity().AddCompleteRestoration(restorable.uid());
    }

    RestorableActionContext& restorableAction_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteRestorationCountdownSystem)

struct SkipRestorationTimeSystem final : ACommandSystem<RestorableActionMatcher::SkipRestorationTime> {
    void CarryOut(RestorableActionEntity& command) override {
        Uid uid = command.skipRestorationTime().RestorableUid;
        const RestorableEntity* restorable = restorable_.GetEntityWithUid(uid);
        if (!restorable || !restorable->hasCoins()) return;
        // Looks the restorable up again by uid, because it may have been completed or destroyed
        // before the payment goes through. The result says whether the skip took place.
        auto skip = [this, uid] {
            RestorableEntity* restorable = restorable_.GetEntityWithUid(uid);
            if (!restorable || restorable->isRestored() || !restorable->isRestoring() || !restorable->hasCountdown())
                return false;
            // Removing the countdown can also trigger CompleteRestorationCountdownSystem, which
            // then adds a second completion command. CompleteRestorationSystem tolerates that.
            restorable->RemoveCountdown();
            restorableAction_.CreateEntity().AddCompleteRestoration(uid);
            return true;
        };
        // The price is the one valid when the command is carried out.
        transactions_.TransactCoins(restorable->coins(), skip, EIapSourceType::SpeedUpRestoration);
    }

    RestorableActionContext& restorableAction_ = Need();
    RestorableContext& restorable_ = Need();
    ITransactionService& transactions_ = Need();
};
REGISTER_GAME_SYSTEM(SkipRestorationTimeSystem)

/// May be called twice: by the payment and by the clock.
struct CompleteRestorationSystem final : ACommandSystem<RestorableActionMatcher::CompleteRestoration> {
    void CarryOut(RestorableActionEntity& command) override {
        Uid uid = command.completeRestoration().RestorableUid;
        RestorableEntity* restorable = restorable_.GetEntityWithUid(uid);
        // Stops the second call, which would otherwise run the strategy again.
        if (!restorable || restorable->isRestored()) return;
        destructor_.DestroyRestorableSlots(uid);
        // The state is final before the strategy runs, so code called from there already sees the
        // object as restored. The strategy is optional.
        restorable->isRestoring(false);
        restorable->isRestored(true);
        if (restorable->hasRestoreStrategy()) restorable->restoreStrategy()->Restore(uid);
    }

    RestorableContext& restorable_ = Need();
    IRestorableDestructor& destructor_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteRestorationSystem)

struct RestorableBase final : IRestorableBase {
    std::vector<RestorableSettings> settings;

    const RestorableSettings* GetNullable(EObjectType type) const override {
        return FindRow(settings, &RestorableSettings::type, type);
    }

    FIELDS(RestorableBase, settings)
};

} // namespace

// Handles an item dropped onto an existing slot, whose uid is `itemUid`. The container and the
// index are not needed, and a drop where no slot is found does nothing. What does not fit stays in
// the dragged stack.
void RestorableDropStrategy::MoveItemToSlot(ContainerItemEntity& selectedItem, Uid, Uid itemUid, int) {
    if (ContainerItemEntity* slot = containerItem_.GetEntityWithUid(itemUid))
        restorables_.TryAddItemToRestorationSlot(selectedItem, *slot);
}

REGISTER_MATCH_SERVICE(RestorableDestructor)
REGISTER_MATCH_SERVICE(RestorableFactory)
REGISTER_MATCH_SERVICE(RestorableService)
REGISTER_MATCH_SERVICE(StationRestoreStrategy)
REGISTER_TABLE(IRestorableBase, RestorableBase)
