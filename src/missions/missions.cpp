// How missions begin, run, pause and end. Only one runs at a time.
#include "model/signals/missions.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "missions/mission_initializer.h"
#include "missions/mission_service.h"
#include "missions/steps/quest_nodes.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/game_ecs_systems.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "model/mission_trigger.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/screen/progress_windows.h"
#include "model/systems/command_system.h"

#include "engine/signals/signal_bus.h"

namespace {

// Turns the command into a mission entity and passes the rest on as new commands: one to create
// the quests and, unless the mission has to wait, one to activate it.
struct CreateMissionSystem final : ACommandSystem<MissionActionMatcher::CreateMission> {
    void CarryOut(MissionActionEntity& command) override {
        EMissionId missionId = command.createMission().MissionId;
        // A mission that is open or completed is left alone, so a repeated command creates no
        // second entity with the same id.
        if (!missions_.IsMissionUndiscovered(missionId)) return;
        MissionExtensions::CreateMission(mission_, missionId);
        // The quests must exist before the activation is carried out, because QuestToStart()
        // throws if it finds none to start.
        questAction_.CreateEntity().AddCreateQuests(missionId);
        // The new mission has the status Created, so it cannot be taken for the running one. If A
        // runs and B is created, B waits, unless the command has isActivateWhenCreated. In that
        // case B is activated and ActivateMissionSystem stops A.
        bool waits = MissionExtensions::GetRunningMission(mission_) && !command.isActivateWhenCreated();
        if (!waits) missionAction_.CreateEntity().AddActivateMission(missionId);
        bus_.Fire(SignalMissionCreated{missionId});
        // A mission that does not wait gets its banner from ActivateMissionSystem instead.
        if (waits) banner_.Discover(missionId);
    }

    MissionActionContext& missionAction_ = Need();
    MissionContext& mission_ = Need();
    QuestActionContext& questAction_ = Need();
    SignalBus& bus_ = Need();
    IMissionService& missions_ = Need();
    IMissionViewController& banner_ = Need();
};
REGISTER_GAME_SYSTEM(CreateMissionSystem)

struct ActivateMissionSystem final : ACommandSystem<MissionActionMatcher::ActivateMission> {
    // Starts a mission or resumes it. A mission that is already running is accepted too, because
    // InitializeMissionsSystem uses this command to continue the mission from the save.
    void CarryOut(MissionActionEntity& command) override {
        EMissionId missionId = command.activateMission().MissionId;
        MissionEntity* mission = mission_.GetEntityWithMissionId(missionId);
        // A completed mission can still have its entity for a while, and a late command must not
        // set it running again.
        if (!mission || mission->missionStatus() == EMissionStatus::Completed) return;
        // Has to be asked before the new status is set below. Afterwards two missions would be
        // running, and the search could return the new one.
        MissionEntity* running = MissionExtensions::GetRunningMission(mission_);
        if (running && running != mission)
            missionAction_.CreateEntity().AddStopMission(running->missionId()); // carried out in the next frame
        banner_.Start(missionId);
        mission->ReplaceMissionStatus(EMissionStatus::Running);
        questAction_.CreateEntity().AddStartQuest(QuestToStart(missionId).uid());
        bus_.Fire(SignalMissionStarted{missionId});
    }

    /// Returns the quest that was running or stopped, or else the first.
    const QuestEntity& QuestToStart(EMissionId missionId) const {
        const MissionGraph& graph = graphs_.GetMissionById(missionId);
        // The cast gives null if the node is missing or is no quest. That matters just when no
        // quest is in progress, since the loop returns such a quest without the node.
        auto* firstNode = dynamic_cast<QuestInfoNode*>(graph.FirstStartQuestInfo());
        QuestEntity* first = nullptr;
        for (QuestEntity* quest : quest_.GetEntitiesWithInMission(missionId)) {
            EQuestStatus status = quest->questStatus();
            if (status == EQuestStatus::Running || status == EQuestStatus::Stopped) return *quest;
            // The first quest is remembered but not returned yet, because a later one may be in
            // progress. If quest 0 is neither running nor stopped and quest 1 is stopped, quest 1
            // is resumed.
            if (firstNode && quest->index() == firstNode->index) first = quest;
        }
        if (!first) throw std::invalid_argument("No first quest for mission " + graph.Name());
        return *first;
    }

    MissionActionContext& missionAction_ = Need();
    MissionContext& mission_ = Need();
    QuestContext& quest_ = Need();
    QuestActionContext& questAction_ = Need();
    SignalBus& bus_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IMissionViewController& banner_ = Need();
};
REGISTER_GAME_SYSTEM(ActivateMissionSystem)

struct StopMissionSystem final : ACommandSystem<MissionActionMatcher::StopMission> {
    void CarryOut(MissionActionEntity& command) override {
        MissionEntity* mission = mission_.GetEntityWithMissionId(command.stopMission().MissionId);
        if (!mission) return;
        // Other statuses stay as they are. If the mission was completed before this command was
        // carried out, it remains Completed and no stop is signalled.
        if (mission->missionStatus() == EMissionStatus::Running) mission->ReplaceMissionStatus(EMissionStatus::Stopped);
        for (QuestEntity* quest : quest_.GetEntitiesWithInMission(mission->missionId()))
            questAction_.CreateEntity().AddStopQuest(quest->uid());
    }

    MissionContext& mission_ = Need();
    QuestContext& quest_ = Need();
    QuestActionContext& questAction_ = Need();
};
REGISTER_GAME_SYSTEM(StopMissionSystem)

/// Runs when all quests of a mission are done. Only the record of the mission remains. A waiting mission continues, and
/// the same save contains both changes.
struct CompleteMissionSystem final : ACommandSystem<MissionActionMatcher::CompleteMission> {
    void CarryOut(MissionActionEntity& command) override {
        EMissionId missionId = command.completeMission().MissionId;
        MissionEntity* mission = mission_.GetEntityWithMissionId(missionId);
        // A second command for the same mission ends here, so there is one record and one save.
        if (!mission || mission->isDestroyed()) return;
        // The status is changed although the entity is about to go, because SetMissionStatusSystem
        // fires SignalMissionCompleted in response to it.
        mission->ReplaceMissionStatus(EMissionStatus::Completed);
        mission->isDestroyed(true);
        // The record and the destroyed mark must both be in place before the questions below.
        // NextOfStory() goes by the record, and MissionToDo() would otherwise offer this same
        // mission again.
        MissionExtensions::CreateCompletedMission(missionCompleted_, missionId);
        // DestroyQuests takes the uid of the mission entity, while CreateQuests takes the mission
        // id.
        questAction_.CreateEntity().AddDestroyQuests(mission->uid());
        action_.CreateEntity().isSaveGame(true);
        // After the last mission of the story nothing starts by itself, even if a side mission is
        // waiting.
        bool isLast = graphs_.GetMissionType(missionId) == EMissionType::Story && !missions_.NextOfStory();
        auto next = missions_.MissionToDo();
        // MissionToDo() prefers a running mission. If it returns one, another mission has already
        // taken over and needs no activation.
        if (isLast || !next || missions_.IsMissionRunning(*next) || IsStoryAboutToGoOn()) return;
        missionAction_.CreateEntity().AddActivateMission(*next);
    }

    /// Whether this location has an open trigger for the next mission of the story. That trigger starts the mission, so
    /// this system must not.
    bool IsStoryAboutToGoOn() const {
        auto next = missions_.NextOfStory();
        const MissionTriggerEntity* trigger = next ? missionTrigger_.GetEntityWithMissionId(*next) : nullptr;
        // A trigger that has no provider or is already completed does not hold back the waiting
        // mission.
        return trigger && trigger->hasMissionTriggerProvider() && !trigger->isCompleted();
    }

    MissionContext& mission_ = Need();
    MissionCompletedContext& missionCompleted_ = Need();
    MissionActionContext& missionAction_ = Need();
    QuestActionContext& questAction_ = Need();
    ActionContext& action_ = Need();
    MissionTriggerContext& missionTrigger_ = Need();
    IMissionService& missions_ = Need();
    IMissionGraphBase& graphs_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteMissionSystem)

/// Also works for a mission that is destroyed in the same frame.
struct SetMissionStatusSystem final : AEachReactiveSystem<MissionEntity> {
    // Stopped and Completed are set by ReplaceMissionStatus(), so this system relies on a replaced
    // status counting as added.
    Trigger GetTrigger() const override { return MissionMatcher::MissionStatus().Added(); }
    bool Filter(const MissionEntity& mission) const override {
        return mission.hasMissionStatus() && mission.hasMissionId();
    }
    void ExecuteOne(MissionEntity& mission) override {
        EMissionId missionId = mission.missionId();
        switch (mission.missionStatus()) {
        case EMissionStatus::Created:
        // These two are signalled elsewhere: CreateMissionSystem fires SignalMissionCreated and
        // ActivateMissionSystem fires SignalMissionStarted. Firing here as well would report them
        // twice.
        case EMissionStatus::Running: break;
        case EMissionStatus::Stopped: bus_.Fire(SignalMissionStopped{missionId}); break;
        case EMissionStatus::Completed: bus_.Fire(SignalMissionCompleted{missionId}); break;
        }
    }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SetMissionStatusSystem)

/// Continues the mission that was running in the save. If two were running, as one was replacing the other, the last
/// one counts.
struct InitializeMissionsSystem final : IInitializeSystem {
    void Initialize() override {
        // If A and B are both running, in this order, activating A finds A itself and stops
        // nothing. Activating B then finds A and stops it, so B goes on.
        for (MissionEntity* mission :
             mission_.GetGroup(MissionMatcher::AllOf(MissionMatcher::MissionId()).NoneOf(MissionMatcher::Destroyed())))
            if (mission->missionStatus() == EMissionStatus::Running)
                missionAction_.CreateEntity().AddActivateMission(mission->missionId());
        // The activations above are just queued at this point, so the hooks have subscribed before
        // any signal that results from them.
        for (IMissionInitializer* hook : hooks_) hook->Initialize();
    }

    MissionContext& mission_ = Need();
    MissionActionContext& missionAction_ = Need();
    std::vector<IMissionInitializer*> hooks_ = Need();
};
REGISTER_GAME_SYSTEM(InitializeMissionsSystem)

} // namespace
