// Steps at stations: craft an item, take it, upgrade the station. Also repairs of broken things.
#include "crafting/craft_services.h"
#include "crafting/station_setup.h"
#include "engine/container/container.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "items/container_service.h"
#include "items/upkeep_settings.h"
#include "missions/steps/entities_of_interest.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/restorable.h"
#include "model/signals/crafts.h"
#include "model/signals/items.h"

namespace {

/// Done when any station makes or has made the item, and `holds` is true for that station.
void UntilAnyStationHas(TreeBuilder& tree, std::string name, EObjectType type, CraftStationContext& all,
                        const IStationSlotService& slots, std::function<bool(const CraftStationEntity&)> holds) {
    // Stations that are neither working nor finished are not in the group, so what lies in their
    // slots does not count.
    auto stations =
        all.GetGroup(CraftStationMatcher::AnyOf(CraftStationMatcher::InProcessing(), CraftStationMatcher::Completed()));
    tree.Until(std::move(name), Latched([type, stations, &slots, holds = std::move(holds)] {
                   for (CraftStationEntity* station : stations) {
                       // A station may have no slot item, or one without a type. `holds` is only
                       // asked about stations whose slot has the right type.
                       ContainerItemEntity* slot = slots.GetStationSlot(station->uid());
                       if (slot && slot->hasObjectType() && slot->objectType() == type && holds(*station)) return true;
                   }
                   return false;
               }));
}

/// Also done if the item is ready: the player may have begun before they were told to.
struct StationStartCraftStepNode final : QuestStepNode {
    InValue<EObjectType> itemToCraft;
    DERIVED_FIELDS(StationStartCraftStepNode, QuestStepNode, itemToCraft)
    void FillBody(TreeBuilder& tree, QuestEntity&, CraftStationContext& stations, IStationSlotService& slots) {
        // The item is read once, when the tree is built. Being in the group with the right slot is
        // enough, so `holds` accepts every station.
        UntilAnyStationHas(tree, Format("Start craft {0}", itemToCraft.Get()), itemToCraft.Get(), stations, slots,
                           [](const CraftStationEntity&) { return true; });
    }
};
REGISTER_QUEST_NODE(StationStartCraftStepNode)

/// Done when the first piece is ready, so that the story does not wait for a player who makes many.
struct StationCompleteCraftStepNode final : QuestStepNode {
    InValue<EObjectType> itemToCraft;
    DERIVED_FIELDS(StationCompleteCraftStepNode, QuestStepNode, itemToCraft)
    void FillBody(TreeBuilder& tree, QuestEntity&, CraftStationContext& stations, IStationSlotService& slots,
                  Lazy<IStationCraftService> crafts) {
        EObjectType type = itemToCraft.Get();
        UntilAnyStationHas(tree, Format("Complete craft {0}", type), type, stations, slots,
                           [type, crafts](const CraftStationEntity& station) {
                               // Completed stations are done at once. The others need a countdown,
                               // which is checked here because it is read below.
                               if (station.isCompleted() || !station.hasCountdown()) return station.isCompleted();
                               // The countdown is compared with the time for all pieces but the
                               // first. With 3 pieces of 10 seconds each, the other two take 20,
                               // so the step is done once 20 seconds or less remain. For a single
                               // piece the limit is 0.
                               int others = crafts->GetStationCraftingAmount(station.uid()) - 1;
                               auto theirs =
                                   static_cast<float>(others * crafts->GetTimeForSingleItem(station.uid(), type));
                               return station.countdown().CurrentTimeS <= theirs;
                           });
    }
};
REGISTER_QUEST_NODE(StationCompleteCraftStepNode)

struct StationTakeItemStepNode final : QuestStepNode {
    InValue<EObjectType> itemToCraft;
    DERIVED_FIELDS(StationTakeItemStepNode, QuestStepNode, itemToCraft)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        EObjectType type = itemToCraft.Get();
        // Unlike the steps that poll stations, this one learns of the event only through the
        // signal, so items taken before the subscription do not count.
        tree.Listen(Format("Take crafted item {0}", type), [&bus, type](auto done) {
            return bus.Subscribe<SignalTakeCraftedItem>([type, done](const SignalTakeCraftedItem& taken) {
                if (taken.ItemType == type) done();
            });
        });
    }
};
REGISTER_QUEST_NODE(StationTakeItemStepNode)

struct StationUpgradeStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        // `done` is the handler itself, so any upgrade completes the step, whichever station it
        // was.
        tree.Listen("Upgrade for coins", [&bus](auto done) { return bus.Subscribe<SignalStationUpgraded>(done); });
    }
};
REGISTER_QUEST_NODE(StationUpgradeStepNode)

struct BlueprintCraftStepNode final : QuestStepNode {
    InValue<EObjectType> itemToCraft;
    DERIVED_FIELDS(BlueprintCraftStepNode, QuestStepNode, itemToCraft)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        EObjectType type = itemToCraft.Get();
        tree.Listen(Format("Craft item {0}", type), [&bus, type](auto done) {
            return bus.Subscribe<CraftResponse>([type, done](const CraftResponse& made) {
                // Responses from other kinds of station arrive through the same signal, so the
                // item type alone would not be enough.
                if (made.StationType == EStationType::Blueprint && made.ItemType == type) done();
            });
        });
    }
};
REGISTER_QUEST_NODE(BlueprintCraftStepNode)

// --- repair ---

bool IsAny(const std::vector<GameEntity*>& things, RestorableContext& restorables,
           bool (RestorableEntity::*holds)() const) {
    // False for an empty list, so the steps below wait until there is something to look at. Things
    // without a restorable entity are passed over. The member pointer selects the state to test,
    // which lets both steps share this search.
    return std::any_of(things.begin(), things.end(), [&](GameEntity* thing) {
        RestorableEntity* restorable = restorables.GetEntityWithUid(thing->uid());
        return restorable && (restorable->*holds)();
    });
}

struct BeginRestorationStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, RestorableContext& restorables, Container& container) {
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        // Without a collector the step logs the error and adds no condition to the tree.
        if (!collector) return Log::Error("[{0}] Collector is null", Kind());
        // The things are collected again at each poll, so one that appears after the step began is
        // noticed.
        tree.Until("Begin restore", Latched([collector, &restorables, &container] {
                       return IsAny(collector->GetAllEntities(container), restorables, &RestorableEntity::isRestoring);
                   }));
    }
};
REGISTER_QUEST_NODE(BeginRestorationStepNode)

struct CompleteRestorationStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, RestorableContext& restorables, Container& container) {
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        if (!collector) return Log::Error("[{0}] Collector is null", Kind());
        // Asks for the state and not for an event, so a thing that was repaired before this step
        // began counts too. One restored thing is enough.
        tree.Until("Complete restore", [collector, &restorables, &container] {
            return IsAny(collector->GetAllEntities(container), restorables, &RestorableEntity::isRestored);
        });
    }
};
REGISTER_QUEST_NODE(CompleteRestorationStepNode)

/// Done when the broken thing has everything that the repair needs.
struct FillRestorableItemsStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, IRestorableBase& settings, IContainerService& containers,
                  Container& container) {
        auto* collector = GetEoiCollector<AEntitiesOfInterestCollector>();
        if (!collector) return Log::Error("[{0}] Collector is null", Kind());
        tree.Until("Fill items", [collector, &settings, &containers, &container] {
            auto things = collector->GetAllEntities(container);
            // Here every collected thing has to be full, while the two steps above are content
            // with one. For an empty list all_of is true.
            return std::all_of(things.begin(), things.end(),
                               [&](GameEntity* thing) { return IsFull(*thing, settings, containers); });
        });
    }

    static bool IsFull(const GameEntity& thing, const IRestorableBase& settings, IContainerService& containers) {
        // A thing without a type, or without settings further down, is logged and counts as full,
        // so that it does not hold up the others.
        if (!thing.hasObjectType()) {
            Log::Error("[FillRestorableItemsStepNode] No object type {0}", thing);
            return true;
        }
        EObjectType type = thing.objectType();
        const RestorableSettings* needs = settings.GetNullable(type);
        if (!needs) {
            Log::Error("[FillRestorableItemsStepNode] Settings are null {0}", type);
            return true;
        }
        // The thing's uid is also the key of the container that holds its repair items. Each type
        // is checked for itself: if 3 of one and 2 of another are needed, 5 and 1 are not enough.
        // An empty list of needs counts as full.
        return std::all_of(needs->itemsToRestore.begin(), needs->itemsToRestore.end(), [&](const ItemVo& item) {
            return containers.GetCurrentItemCountInContainerByType(item.Type, thing.uid()) >= item.Count;
        });
    }
};
REGISTER_QUEST_NODE(FillRestorableItemsStepNode)

} // namespace
