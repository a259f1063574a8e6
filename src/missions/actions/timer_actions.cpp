// Sets the timers of a workbench to the pace of the lesson.
#include "engine/time/date_time.h"
#include "missions/steps/quest_nodes.h"
#include "model/craft_station.h"
#include "model/restorable.h"

namespace {

// Returns Unix time in seconds: 5 minutes give now plus 300, and 0 gives now. The multiplication
// is done in 64 bits, as 40,000,000 minutes are 2,400,000,000 seconds, which is more than a 32-bit
// int holds.
int64_t After(int minutes, const IDateTimeService& time) {
    return time.UtcNow().ToUnixTimeSeconds() + int64_t{60} * minutes;
}

/// Sets how many minutes the station still needs for its product.
struct CraftKeepTimerPreSa final : APreStepAction {
    EStationType stationType{};
    int minutes = 0;
    DERIVED_FIELDS(CraftKeepTimerPreSa, APreStepAction, stationType, minutes)

    void Fill(TreeBuilder& tree, QuestEntity&, CraftStationContext& stations, IDateTimeService& time) {
        using M = CraftStationMatcher;
        // The group is set up with the tree, but its entities are read when the task runs, so a
        // craft that starts in between is found too.
        auto crafting = stations.GetGroup(M::AllOf(M::Timestamp(), M::InProcessing()).NoneOf(M::Destroyed()));
        tree.Once("CraftKeepTimerPreSa", [this, crafting, &time] {
            // Changes only the first station of the type and then returns. If none is crafting,
            // nothing changes and the task does not wait for one, unlike RestoreKeepTimerPreSa.
            for (CraftStationEntity* station : crafting.GetEntities())
                if (station->station().Type == stationType) return station->ReplaceTimestamp(After(minutes, time));
        });
    }
};
REGISTER_QUEST_NODE(CraftKeepTimerPreSa)

/// Completes a station's upgrade at once.
struct CraftRemoveCountdownPreSa final : APreStepAction {
    EStationType stationType{};
    DERIVED_FIELDS(CraftRemoveCountdownPreSa, APreStepAction, stationType)

    void Fill(TreeBuilder& tree, QuestEntity&, CraftStationContext& stations) {
        using M = CraftStationMatcher;
        // Both components are required, so a countdown on a station that is not upgrading is left
        // alone.
        auto upgrading = stations.GetGroup(M::AllOf(M::Countdown(), M::Upgrading()).NoneOf(M::Destroyed()));
        tree.Once("CraftRemoveCountdownPreSa", [this, upgrading] {
            // Without its countdown the station no longer matches the group that is being walked,
            // so the loop returns at once and does not go on to the next station.
            for (CraftStationEntity* station : upgrading.GetEntities())
                if (station->station().Type == stationType) return station->RemoveCountdown();
        });
    }
};
REGISTER_QUEST_NODE(CraftRemoveCountdownPreSa)

/// Waits until the player has started the restoration.
struct RestoreKeepTimerPreSa final : APreStepAction {
    EObjectType objectType{};
    int minutes = 0;
    DERIVED_FIELDS(RestoreKeepTimerPreSa, APreStepAction, objectType, minutes)

    void Fill(TreeBuilder& tree, QuestEntity&, RestorableContext& restorables, IDateTimeService& time) {
        using M = RestorableMatcher;
        // A timestamp alone marks a restoration as running here; no second component is asked for,
        // as it is for crafting.
        auto restoring = restorables.GetGroup(M::AllOf(M::Timestamp()).NoneOf(M::Destroyed()));
        // Until repeats the check while it returns false, which is how the step waits for the
        // player. A restoration that is already running is accepted on the first check.
        tree.Until("RestoreKeepTimerPreSa", [this, restoring, &time] {
            for (RestorableEntity* restorable : restoring.GetEntities()) {
                if (restorable->objectType() != objectType) continue;
                // The new end counts from this moment, whatever time was left before. Returning
                // true right after it ends the task, so the timer is set once and then runs down
                // normally.
                restorable->ReplaceTimestamp(After(minutes, time));
                return true;
            }
            return false;
        });
    }
};
REGISTER_QUEST_NODE(RestoreKeepTimerPreSa)

} // namespace
