// How a mission comes up, runs, stands still and ends. One runs at a time.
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
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/screen/progress_windows.h"
#include "model/systems/command_system.h"

#include "engine/signals/signal_bus.h"

namespace {

using M = MissionActionMatcher;

class CreateMissionSystem final : public ACommandSystem<M::CreateMission> {
public:
    CreateMissionSystem(MissionActionContext& commands, MissionContext& missions, QuestActionContext& questCommands,
                        SignalBus& bus, IMissionService& service, IMissionViewController& banner)
        : ACommandSystem(commands), commands_(commands), missions_(missions), questCommands_(questCommands), bus_(bus),
          service_(service), banner_(banner) {}

protected:
    void CarryOut(MissionActionEntity& command) override {
        EMissionId missionId = command.createMission().MissionId;
        if (!service_.IsMissionUndiscovered(missionId)) return;
        MissionExtensions::CreateMission(missions_, missionId);
        questCommands_.CreateEntity().AddCreateQuests(missionId);
        bool waits = MissionExtensions::GetRunningMission(missions_) && !command.isActivateWhenCreated();
        if (!waits) commands_.CreateEntity().AddActivateMission(missionId);
        bus_.Fire(SignalMissionCreated{missionId});
        if (waits) banner_.Discover(missionId);
    }

private:
    MissionActionContext& commands_;
    MissionContext& missions_;
    QuestActionContext& questCommands_;
    SignalBus& bus_;
    IMissionService& service_;
    IMissionViewController& banner_;
};
REGISTER_GAME_SYSTEM(CreateMissionSystem)

class ActivateMissionSystem final : public ACommandSystem<M::ActivateMission> {
public:
    ActivateMissionSystem(MissionActionContext& commands, MissionContext& missions, QuestContext& quests,
                          QuestActionContext& questCommands, SignalBus& bus, IMissionGraphBase& graphs,
                          IMissionViewController& banner)
        : ACommandSystem(commands), commands_(commands), missions_(missions), quests_(quests),
          questCommands_(questCommands), bus_(bus), graphs_(graphs), banner_(banner) {}

protected:
    void CarryOut(MissionActionEntity& command) override {
        EMissionId missionId = command.activateMission().MissionId;
        MissionEntity* mission = missions_.GetEntityWithMissionId(missionId);
        if (!mission || mission->missionStatus().Value == EMissionStatus::Completed) return;
        MissionEntity* running = MissionExtensions::GetRunningMission(missions_);
        if (running && running != mission)
            commands_.CreateEntity().AddStopMission(running->missionId().Value); // carried out in the next frame
        banner_.Start(missionId);
        mission->ReplaceMissionStatus(EMissionStatus::Running);
        questCommands_.CreateEntity().AddStartQuest(QuestToStart(missionId).uid().Value);
        bus_.Fire(SignalMissionStarted{missionId});
    }

private:
    /// The one that was left, or else the first.
    const QuestEntity& QuestToStart(EMissionId missionId) const {
        const MissionGraph& graph = graphs_.GetMissionById(missionId);
        auto* firstNode = dynamic_cast<QuestInfoNode*>(graph.FirstStartQuestInfo());
        QuestEntity* first = nullptr;
        for (QuestEntity* quest : quests_.GetEntitiesWithInMission(missionId)) {
            EQuestStatus status = quest->questStatus().Value;
            if (status == EQuestStatus::Running || status == EQuestStatus::Stopped) return *quest;
            if (firstNode && quest->index().Value == firstNode->index) first = quest;
        }
        if (!first) throw std::invalid_argument("No first quest for mission " + graph.Name());
        return *first;
    }

    MissionActionContext& commands_;
    MissionContext& missions_;
    QuestContext& quests_;
    QuestActionContext& questCommands_;
    SignalBus& bus_;
    IMissionGraphBase& graphs_;
    IMissionViewController& banner_;
};
REGISTER_GAME_SYSTEM(ActivateMissionSystem)

class StopMissionSystem final : public ACommandSystem<M::StopMission> {
public:
    StopMissionSystem(MissionActionContext& commands, MissionContext& missions, QuestContext& quests,
                      QuestActionContext& questCommands)
        : ACommandSystem(commands), missions_(missions), quests_(quests), questCommands_(questCommands) {}

protected:
    void CarryOut(MissionActionEntity& command) override {
        MissionEntity* mission = missions_.GetEntityWithMissionId(command.stopMission().MissionId);
        if (!mission) return;
        if (mission->missionStatus().Value == EMissionStatus::Running)
            mission->ReplaceMissionStatus(EMissionStatus::Stopped);
        for (QuestEntity* quest : quests_.GetEntitiesWithInMission(mission->missionId().Value))
            questCommands_.CreateEntity().AddStopQuest(quest->uid().Value);
    }

private:
    MissionContext& missions_;
    QuestContext& quests_;
    QuestActionContext& questCommands_;
};
REGISTER_GAME_SYSTEM(StopMissionSystem)

/// All its quests are done. What stays is the record of it.
class CompleteMissionSystem final : public ACommandSystem<M::CompleteMission> {
public:
    CompleteMissionSystem(MissionActionContext& commands, MissionContext& missions, MissionCompletedContext& completed,
                          QuestActionContext& questCommands, ActionContext& actions)
        : ACommandSystem(commands), missions_(missions), completed_(completed), questCommands_(questCommands),
          actions_(actions) {}

protected:
    void CarryOut(MissionActionEntity& command) override {
        EMissionId missionId = command.completeMission().MissionId;
        MissionEntity* mission = missions_.GetEntityWithMissionId(missionId);
        if (!mission || mission->isDestroyed()) return;
        mission->ReplaceMissionStatus(EMissionStatus::Completed);
        mission->isDestroyed(true);
        MissionExtensions::CreateCompletedMission(completed_, missionId);
        questCommands_.CreateEntity().AddDestroyQuests(mission->uid().Value);
        actions_.CreateEntity().isSaveGame(true);
    }

private:
    MissionContext& missions_;
    MissionCompletedContext& completed_;
    QuestActionContext& questCommands_;
    ActionContext& actions_;
};
REGISTER_GAME_SYSTEM(CompleteMissionSystem)

/// Also of a mission that is destroyed in the same frame.
class SetMissionStatusSystem final : public AReactiveSystemWithPool<MissionEntity> {
public:
    SetMissionStatusSystem(MissionContext& missions, SignalBus& bus) : AReactiveSystemWithPool(missions), bus_(bus) {}

protected:
    Trigger GetTrigger() const override { return MissionMatcher::MissionStatus().Added(); }
    bool Filter(const MissionEntity& mission) const override {
        return mission.hasMissionStatus() && mission.hasMissionId();
    }
    void Execute(std::span<MissionEntity* const> missions) override {
        for (MissionEntity* mission : missions) {
            EMissionId missionId = mission->missionId().Value;
            switch (mission->missionStatus().Value) {
            case EMissionStatus::Created:
            case EMissionStatus::Running: break;
            case EMissionStatus::Stopped: bus_.Fire(SignalMissionStopped{missionId}); break;
            case EMissionStatus::Completed: bus_.Fire(SignalMissionCompleted{missionId}); break;
            }
        }
    }

private:
    SignalBus& bus_;
};
REGISTER_GAME_SYSTEM(SetMissionStatusSystem)

/// A saved game goes on with the mission that ran. If it was saved just as another one took over, that one is the last.
class InitializeMissionsSystem final : public IInitializeSystem {
public:
    InitializeMissionsSystem(MissionContext& missions, MissionActionContext& commands,
                             std::vector<IMissionInitializer*> hooks)
        : missions_(missions), commands_(commands), hooks_(std::move(hooks)) {}

    void Initialize() override {
        for (MissionEntity* mission :
             missions_.GetGroup(MissionMatcher::AllOf(MissionMatcher::MissionId()).NoneOf(MissionMatcher::Destroyed())))
            if (mission->missionStatus().Value == EMissionStatus::Running)
                commands_.CreateEntity().AddActivateMission(mission->missionId().Value);
        for (IMissionInitializer* hook : hooks_) hook->Initialize();
    }

private:
    MissionContext& missions_;
    MissionActionContext& commands_;
    std::vector<IMissionInitializer*> hooks_;
};
REGISTER_GAME_SYSTEM(InitializeMissionsSystem)

} // namespace
