// Steps about windows: open and close them, read, choose a destination.
#include "engine/canvas/controls.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/game.h"
#include "model/screen/map_buttons.h"
#include "model/screen/player_controls.h"
#include "model/screen/progress_windows.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/travel.h"
#include "train/world_map.h"

// These windows are used here only as template arguments that select an id and a name, so a
// declaration is enough and their headers are not included.
class BlueprintBuildWindow;
struct EquipmentWindow;
class MapWindow;
class StationUpgradeWindow;

namespace {

// Adds a task that ends when a window of type TWindow opens. Listen gets a function that takes the
// callback done and returns the subscription. Only a signal ends the task: it does not check
// whether the window is open already. The bus is captured by reference, so it must live as long as
// the task can listen.
template <class TWindow>
void UntilWindowOpens(TreeBuilder& tree, SignalBus& bus) {
    tree.Listen("OpenWindow " + NameOf(IdOf<TWindow>), [&bus](auto done) {
        return bus.Subscribe<SignalOpenWindow>(
            [done](const SignalOpenWindow& signal) {
                // One signal type serves different windows, so the type is compared: a task that
                // waits for MapWindow keeps waiting when EquipmentWindow opens.
                if (signal.Type == IdOf<TWindow>) done();
            },
            EWindowLayer::Local);
    });
}

// Adds a task that ends with the first TSignal that the subscription delivers. Here done itself is
// the handler, so the contents of the signal are not looked at, and only the id could narrow the
// choice. The steps below leave the id out and so pass a default SignalId.
template <class TSignal>
void UntilSignal(TreeBuilder& tree, std::string name, SignalBus& bus, SignalId id = {}) {
    tree.Listen(std::move(name), [&bus, id](auto done) { return bus.Subscribe<TSignal>(done, id); });
}

// --- windows ---

/// Done when no window is open: the player may have closed it before, and death closes all windows.
struct CloseWindowStepNode final : QuestStepNode {
    // TaskBuilder reads the services from this signature: what follows the quest is stored in its
    // tuple and passed on with each call. To use another service, add it as a parameter after the
    // quest. The tree and the quest must stay first, or ServicesOf no longer matches.
    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        tree.Until("CloseWindow", [&game] { return !game.isWindowOpened(); });
    }
};
// Has to come after the complete struct, because TaskBuilder tests whether FillBody can be named.
// FillBody must also be public and not overloaded, or that test fails and another function is
// chosen.
REGISTER_QUEST_NODE(CloseWindowStepNode)

struct OpenInventoryStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) { UntilWindowOpens<EquipmentWindow>(tree, bus); }
};
REGISTER_QUEST_NODE(OpenInventoryStepNode)

struct OpenMapStepNode final : QuestStepNode {
    bool ShowsWayOut() const override { return true; }
    bool IsDoneByTrain() const override { return true; }
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) { UntilWindowOpens<MapWindow>(tree, bus); }
};
REGISTER_QUEST_NODE(OpenMapStepNode)

struct OpenStationUpgradeStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        UntilWindowOpens<StationUpgradeWindow>(tree, bus);
    }
};
REGISTER_QUEST_NODE(OpenStationUpgradeStepNode)

/// Works in any location, and is never recorded as done: players who come back to this step open the window again.
struct OpenBlueprintStepNode final : QuestStepNode {
    // The name Fill matters. With no FillBody, TaskBuilder calls this function directly and not
    // through FillStep, so the actions that steps get before and after their body are left out.
    // Renaming it to FillBody would add them.
    void Fill(TreeBuilder& tree, QuestEntity&, SignalBus& bus) { UntilWindowOpens<BlueprintBuildWindow>(tree, bus); }
};
REGISTER_QUEST_NODE(OpenBlueprintStepNode)

// --- what the player does with an item in its window; the item is only used in the name of the task ---

struct OpenItemInfoStepNode final : QuestStepNode {
    InValue<EObjectType> itemType;
    DERIVED_FIELDS(OpenItemInfoStepNode, QuestStepNode, itemType)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        // The item is read while the tree is being built, so the name of the task keeps the value
        // of that moment.
        UntilSignal<SignalShowItemInfo>(tree, Format("Open Item Info {0}", itemType.Get()), bus);
    }
};
REGISTER_QUEST_NODE(OpenItemInfoStepNode)

struct OpenImprovementStepNode final : QuestStepNode {
    InValue<EObjectType> itemType;
    DERIVED_FIELDS(OpenImprovementStepNode, QuestStepNode, itemType)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        UntilSignal<SignalShowImprovementItemInfo>(tree, Format("Open improvement {0}", itemType.Get()), bus);
    }
};
REGISTER_QUEST_NODE(OpenImprovementStepNode)

struct OpenRepairStepNode final : QuestStepNode {
    InValue<EObjectType> itemType;
    DERIVED_FIELDS(OpenRepairStepNode, QuestStepNode, itemType)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        UntilSignal<SignalShowRepairItemInfo>(tree, Format("Open repair {0}", itemType.Get()), bus);
    }
};
REGISTER_QUEST_NODE(OpenRepairStepNode)

struct ImproveItemStepNode final : QuestStepNode {
    InValue<EObjectType> itemToImprove;
    DERIVED_FIELDS(ImproveItemStepNode, QuestStepNode, itemToImprove)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        UntilSignal<SignalItemImproved>(tree, Format("Improve item {0}", itemToImprove.Get()), bus);
    }
};
REGISTER_QUEST_NODE(ImproveItemStepNode)

struct RepairItemStepNode final : QuestStepNode {
    InValue<EObjectType> itemToRepair;
    DERIVED_FIELDS(RepairItemStepNode, QuestStepNode, itemToRepair)
    void FillBody(TreeBuilder& tree, QuestEntity&, SignalBus& bus) {
        UntilSignal<SignalItemRepaired>(tree, Format("Repair item {0}", itemToRepair.Get()), bus);
    }
};
REGISTER_QUEST_NODE(RepairItemStepNode)

// --- dialogue ---

/// Shows what a character says until the player has read it.
struct MonologueStepNode final : QuestStepNode {
    bool background = false, ofTheMoment = false;
    DERIVED_FIELDS(MonologueStepNode, QuestStepNode, background, ofTheMoment)
    bool IsTask() const override { return false; }
    bool IsOfTheMoment() const override { return ofTheMoment; }

    // The title is looked up when the tree is built, but For is called only when the task starts
    // to listen, so the text suits the input at that time. The lambda holds copies of the text and
    // of background, and does not need the node. Show receives done and calls the task finished
    // through it.
    void FillBody(TreeBuilder& tree, QuestEntity&, IMissionLocalizer& texts, IQuestMonologueViewController& monologue,
                  IMoveController& stick, Input& input) {
        tree.Listen("DisplayMonologue",
                    [&monologue, &stick, &input, text = texts.GetStepTitle(*this), background = background](auto done) {
                        stick.Reset();
                        return monologue.Show(text.For(input), done, background);
                    });
    }
};
REGISTER_QUEST_NODE(MonologueStepNode)

// --- the map ---

struct SelectMapMarkerStepNode final : QuestStepNode {
    InValue<ELocationType> targetLocationType;
    DERIVED_FIELDS(SelectMapMarkerStepNode, QuestStepNode, targetLocationType)
    bool ShowsWayOut() const override { return true; }

    void FillBody(TreeBuilder& tree, QuestEntity&, IMapMarkers& markers, IWorldMapHolder& map) {
        // Read once and then captured by value, so the check for the marker, the message and the
        // comparison all use the same location.
        ELocationType target = targetLocationType.Get();
        tree.Listen(Format("SelectMarker {0}", target), [&markers, &map, target](auto done) {
            // A missing marker is reported only if there is a map, since without one no marker can
            // be expected yet. The message does not end the step, which goes on to wait for a
            // press.
            if (map.TryGetMap() && !markers.MarkerOf(target))
                Log::Error("[SelectMapMarkerStepNode] No marker found: {0}", target);
            // The handler is told which marker was pressed. Others are ignored, so the player can
            // try several before the right one ends the step.
            return markers.OnMarkerPressed([target, done](ELocationType pressed) {
                if (pressed == target) done();
            });
        });
    }
};
REGISTER_QUEST_NODE(SelectMapMarkerStepNode)

/// The player learns where the button is. The quest itself takes them to the location.
struct FastTravelStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, ITravelButtons& buttons, TravelContext& travel) {
        tree.Listen("FastTravelStepNode", [&buttons, &travel](auto done) {
            return buttons.FastTravelButton().onClick.Add([&travel, done] {
                // Marks the pending fast travel commands as destroyed before the step ends, so
                // that the journey is left to the quest. If there are none, the loop does nothing
                // and the step still ends.
                for (TravelEntity* command : travel.GetGroup(TravelMatcher::FastTravel())) command->isDestroyed(true);
                done();
            });
        });
    }
};
REGISTER_QUEST_NODE(FastTravelStepNode)

} // namespace
