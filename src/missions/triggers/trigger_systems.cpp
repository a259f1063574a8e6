// Triggers, from the set-up of their location until their mission begins.
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "items/icons.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "missions/mission_service.h"
#include "model/components/marker_info.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/marker.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_trigger.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/uid_generator.h"
#include "places/mission_trigger.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

namespace {

using M = MissionTriggerMatcher;

/// A trigger is open until the player has discovered its mission. The state that was saved with the location does not
/// matter, because the player's own save may be older.
struct ConfigureMissionTriggersOnLocationSystem final : ALocationInitializeSystem {
    // Does nothing in a location without a holder of triggers. Triggers whose mission has no graph
    // are skipped and get neither an entity nor a provider.
    void InitializeLocation() override {
        auto views = views_.Value();
        if (!views) return;
        for (AMissionTrigger* view : Present(views->MissionTriggers()))
            if (graphs_.HasMissionById(view->missionId)) SetUp(*view);
    }

    // The order matters. Completed is settled before the provider is added, and a completed
    // trigger returns without being given one, so the systems that react to completion do not
    // create a discovered mission again. Position and parameters come before Init and before the
    // marker is created, since both read them.
    void SetUp(const AMissionTrigger& view) {
        MissionTriggerEntity& trigger = Restored(view.missionId);
        // Overwrites the saved state in both directions: a trigger saved as completed opens again
        // if the player's save has not discovered the mission.
        trigger.isCompleted(!missions_.IsMissionUndiscovered(view.missionId));
        trigger.ReplacePosition(view.GetTransform().Position());
        trigger.ReplaceMissionTriggerParams(view.Params());
        IMissionTriggerProvider& provider = providers_.Get(view);
        if (trigger.isCompleted()) return provider.InitIfCompleted(trigger);
        trigger.ReplaceMissionTriggerProvider(&provider);
        provider.Init(trigger);
    }
    // Reuses the saved entity, and with it its uid and owner. One that is marked as destroyed is
    // passed over and a new one is made. Position and parameters are left to SetUp, which uses
    // Replace because a new entity lacks them and a saved one may have them.
    MissionTriggerEntity& Restored(EMissionId missionId) {
        MissionTriggerEntity* saved = missionTrigger_.GetEntityWithMissionId(missionId);
        if (saved && !saved->isDestroyed()) return *saved;
        MissionTriggerEntity& trigger = missionTrigger_.CreateEntity();
        trigger.AddUid(UidGenerator::Next());
        trigger.AddMissionId(missionId);
        trigger.AddOwner(location_.Value()->LocationUid());
        return trigger;
    }

    MissionTriggerContext& missionTrigger_ = Need();
    IMissionTriggerHolder& views_ = Need();
    ILocationViewHolder& location_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IMissionService& missions_ = Need();
    IMissionTriggerProvidersLibrary& providers_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureMissionTriggersOnLocationSystem)

/// Updates open triggers. Completes those whose mission has begun in another way.
struct MissionTriggerExecuteSystem final : IExecuteSystem {
    // Completing a trigger takes it out of the group during the loop, which is why the loop runs
    // over GetEntities and not over the group itself. Completion by the provider and completion
    // here set off the same systems below.
    void Execute() override {
        for (MissionTriggerEntity* trigger : open_.GetEntities())
            if (missions_.IsMissionUndiscovered(trigger->missionId()))
                trigger->missionTriggerProvider()->Execute(*trigger);
            else trigger->isCompleted(true);
    }

    IMissionService& missions_ = Need();
    MissionTriggerContext& missionTrigger_ = Need();
    Group<MissionTriggerEntity> open_ =
        missionTrigger_.GetGroup(M::AllOf(M::MissionTriggerProvider()).NoneOf(M::Completed(), M::Destroyed()));
};
REGISTER_GAME_SYSTEM(MissionTriggerExecuteSystem)

class ACompletedTriggerSystem : public AEachReactiveSystem<MissionTriggerEntity> {
protected:
    using AEachReactiveSystem::AEachReactiveSystem;
    // The condition on the provider separates triggers that are completed during play from those
    // that SetUp finds completed already. Without it, entering a location would create their
    // missions again.
    Trigger GetTrigger() const final { return M::Completed().Added().If(M::MissionTriggerProvider()); }
};

/// Creates the mission of a completed trigger. A location has only one trigger for each mission.
struct MissionTriggerAllCompletedSystem final : ACompletedTriggerSystem {
    void ExecuteOne(MissionTriggerEntity& trigger) override {
        // Only asks for the mission, by means of an action entity. The mission itself is not
        // created here.
        missionAction_.CreateEntity().AddCreateMission(trigger.missionId());
    }

    MissionActionContext& missionAction_ = Need();
};
REGISTER_GAME_SYSTEM(MissionTriggerAllCompletedSystem)

struct MissionTriggerCompletedSystem final : ACompletedTriggerSystem {
    void ExecuteOne(MissionTriggerEntity& trigger) override { trigger.missionTriggerProvider()->Complete(trigger); }
};
REGISTER_GAME_SYSTEM(MissionTriggerCompletedSystem)

// --- markers of open triggers ---

struct MissionTriggerCreateMarkerSystem final : AReactiveSystemWithPool<MissionTriggerEntity> {
    // SetUp adds the provider last, so position and parameters are there when this reacts. A
    // trigger completed in the meantime gets no marker.
    Trigger GetTrigger() const override { return M::MissionTriggerProvider().Added().Unless(M::Completed()); }
    void Execute(std::span<MissionTriggerEntity* const> triggers) override {
        MarkerInfo info(EMarkerType::Quest);
        info.Sprite = icons_.GetMarkerIcons().missionTrigger;
        for (MissionTriggerEntity* trigger : triggers) {
            // Kinds without a point of interest, such as StoryMt, fall back on the position of the
            // trigger.
            Vector3 point = trigger->missionTriggerParams()->PointOfInterest().value_or(trigger->position());
            GameEntity& marker = GameExtensions::CreateEmptyMarker(game_, point, info, trigger->owner().Uid);
            // The uid is the link by which the systems below find the marker to show, hide or
            // destroy it.
            trigger->ReplaceMissionTriggerRelatedMarker(marker.uid());
        }
    }

    GameContext& game_ = Need();
    IIconsDatabase& icons_ = Need();
};
REGISTER_GAME_SYSTEM(MissionTriggerCreateMarkerSystem)

/// Shows only the marker of the nearest trigger, if it is near enough, so that the player need not choose. Players
/// without a mission see this marker from any distance.
struct MissionTriggerMarkerVisibleSystem final : IntervalExecuteSystem {
    MissionTriggerMarkerVisibleSystem() : IntervalExecuteSystem(1) {}

    // Makes one pass to choose a trigger and a second to update the markers, working with squared
    // distances throughout. Without a player or a position, the markers stay as they were.
    void UpdateInterval() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasPosition()) return;
        bool hasTask = MissionExtensions::GetRunningMission(mission_);
        const MissionTriggerEntity* nearest = nullptr;
        float least = std::numeric_limits<float>::max();
        for (MissionTriggerEntity* trigger : open_) {
            float distance = (player->position() - trigger->position()).SqrMagnitude();
            float reach = trigger->missionTriggerProvider()->MarkerDistance();
            // A marker that is shown stays until the player is far away, or another trigger is half as far.
            bool isKnown = trigger->uid() == shown_;
            // The factor is 1.5 squared. With a reach of 20, a hidden marker appears at 19 (361 is
            // within 400) and a shown one stays up to 30 (900), so it does not flicker at 21.
            // Without a mission the distance is ignored and only a reach of 0 rules a trigger out.
            bool isShown = hasTask ? distance <= reach * reach * (isKnown ? 2.25f : 1) : reach > 0;
            // Must follow the test of the range, which needs the real distance. A quarter of the
            // square is half the distance: a shown trigger 20 away counts as 100, so another one
            // has to be nearer than 10 to replace it.
            if (isKnown) distance /= 4;
            if (!isShown || distance >= least) continue;
            least = distance;
            nearest = trigger;
        }
        // Remembered for the next update. If no trigger qualifies, the empty uid means that none
        // is favoured then.
        shown_ = nearest ? nearest->uid() : Uid::Empty();
        // Goes through all open triggers, so the previous marker is hidden in the same update that
        // shows the new one. If nearest is null, all of them are hidden.
        for (MissionTriggerEntity* trigger : open_)
            for (MarkerEntity* marker : marker_.GetEntitiesWithOwner(trigger->missionTriggerRelatedMarker().MarkerUid))
                marker->isVisible(trigger == nearest);
    }

    MarkerContext& marker_ = Need();
    GameContext& game_ = Need();
    MissionContext& mission_ = Need();
    // A uid and not a pointer, because the trigger may be gone before the next update.
    Uid shown_;
    MissionTriggerContext& missionTrigger_ = Need();
    // Also requires the related marker, because the update reads it without a check.
    Group<MissionTriggerEntity> open_ = missionTrigger_.GetGroup(
        M::AllOf(M::MissionTriggerProvider(), M::MissionTriggerRelatedMarker()).NoneOf(M::Completed(), M::Destroyed()));
};
REGISTER_GAME_SYSTEM(MissionTriggerMarkerVisibleSystem)

struct MissionTriggerDestroyMarkerSystem final : ACompletedTriggerSystem {
    void ExecuteOne(MissionTriggerEntity& trigger) override {
        // A trigger can be completed before its marker was created, and then there is nothing to
        // remove.
        if (!trigger.hasMissionTriggerRelatedMarker()) return;
        // The marker may be gone already. The trigger drops its link to it in either case.
        if (GameEntity* marker = game_.GetEntityWithUid(trigger.missionTriggerRelatedMarker().MarkerUid))
            marker->isDestroyed(true);
        trigger.RemoveMissionTriggerRelatedMarker();
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(MissionTriggerDestroyMarkerSystem)

} // namespace
