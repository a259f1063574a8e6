// For tests: one quest from a small graph, with the systems that its steps need.
//
//     QuestWorld world({"JumpPlayerSystem"});
//     world.Play(R"({ "JumpStepNode": { "preActions": { "TrainLockedPreSa": { "locked": true } } } })");
//     world.Frames();
//     EXPECT_FALSE(world.IsDone());
//
// Bind the services that the nodes need before you call `Play`. The player is at the origin, in a location of type
// FishermanVillage.
#pragma once

#include "engine/log/log.h"
#include "engine/signals/declare_signals.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/standard.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/signals/missions.h"
#include "places/location_view.h"
#include "world/fake_location.h"
#include "world/world_harness.h"

class QuestWorld : public WorldHarness {
public:
    explicit QuestWorld(std::vector<std::string_view> systems = {});
    ~QuestWorld();

    /// Plays a quest with only this step.
    QuestEntity& Play(std::string_view step);
    /// Plays a quest that begins with the node "quest".
    QuestEntity& PlayGraph(std::string_view nodes, int lastStepDone = -1);
    /// Creates another tree without the finished steps, as after loading a save.
    void Restart(QuestEntity& quest);

    /// Runs that many frames. In each, updates the quest after the systems.
    void Frames(int count = 1, float seconds = 0.02f);
    bool IsDone() const { return contexts.questAction().GetGroup(QuestActionMatcher::CompleteQuest()).Count() > 0; }

    SignalBus bus;
    std::vector<int> stepsDone;
    GameEntity& player = game.CreateEntity();
    FakeLocationHolder location;

    struct Missions : IMissionGraphBase {
        std::shared_ptr<const MissionGraph> graph;
        IMissionGraphBase::Missions none;
        const IMissionGraphBase::Missions& AllMissions() const override { return none; }
        const MissionGraph* GetTutorialFirstMission() const override { return nullptr; }
        const MissionGraph& GetMissionById(EMissionId) const override { return *graph; }
        bool HasMissionById(EMissionId) const override { return true; }
        const IMissionGraphBase::Missions& GetTutorialMissions() const override { return none; }
        const IMissionGraphBase::Missions& GetStoryMissions() const override { return none; }
        const IMissionGraphBase::Missions& GetSideMissions() const override { return none; }
        EMissionType GetMissionType(EMissionId) const override { return EMissionType::Side; }
    } missions;

    struct Texts : IMissionLocalizer {
        MissionInfo GetMissionInfo(EMissionId) const override { return MissionInfo::Null(); }
        QuestInfo GetQuestInfo(const QuestInfoNode&) const override { return {"A quest"}; }
        QuestInfo GetQuestInfo(const QuestEntity&) const override { return {"A quest"}; }
        QuestStepInfo GetStepTitle(const QuestStepNode& step) const override {
            return {Format("Step {0}", step.index), {}};
        }
        bool HasStepTitle(const QuestStepNode&) const override { return true; }
    } texts;

private:
    std::vector<std::shared_ptr<const MissionGraph>> graphs_;
    std::vector<std::shared_ptr<Container>> services_;
    Subscription steps_;
};
