// For tests: one quest from a small graph, with the systems that its steps are about.
//
//     QuestWorld world({"JumpPlayerSystem"});
//     world.Play(R"({ "JumpStepNode": { "preActions": { "TrainLockedPreSa": { "locked": true } } } })");
//     world.Frames();
//     EXPECT_FALSE(world.IsDone());
//
// What the nodes ask for is bound before `Play`. The player stands at the origin, in a place of type FishermanVillage.
#pragma once

#include "engine/log/log.h"
#include "engine/signals/declare_signals.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/standard.h"
#include "model/signals/missions.h"
#include "places/location_view.h"
#include "world/location_parts.h"
#include "world/world_harness.h"

class QuestWorld : public WorldHarness {
public:
    explicit QuestWorld(std::vector<std::string_view> systems = {}) : WorldHarness(std::move(systems)) {
        location.view = &engine.scenes.Create("Location").Add<LocationView>();
        container->Bind<SignalBus>().FromInstance(bus);
        container->Bind<ILocationViewHolder>().FromInstance(location);
        container->Bind<IMissionGraphBase>().FromInstance(missions);
        container->Bind<IMissionLocalizer>().FromInstance(texts);
        DeclareSignals<SignalQuestStepComplete>(*container, {.subscriberNeeded = false});
        // Step indices are added in the order in which the steps complete, so tests can check the
        // sequence too.
        steps_ =
            bus.Subscribe<SignalQuestStepComplete>([this](auto& signal) { stepsDone.push_back(signal.stepIndex); });

        player.AddUid(UidGenerator::Next());
        player.AddPosition({});
        player.isPlayer(true);
    }

    /// A quest of this one step.
    QuestEntity& Play(std::string_view step) {
        // The step becomes the child of a StartStepNode whose output is a CompleteQuestNode, so
        // finishing the step finishes the quest. `step` has to be a whole JSON object, with its
        // own braces.
        return PlayGraph(
            R"({ "quest": { "QuestInfoNode": { "output": { "StartStepNode": { "output": { "CompleteQuestNode": {} }, "children": )" +
            std::string(step) + "} } } } }");
    }
    /// A quest that begins with the node "quest".
    QuestEntity& PlayGraph(std::string_view nodes, int lastStepDone = -1) {
        // Replaces the graph that the mission stub returns, for any mission id.
        missions.graph = std::make_shared<MissionGraph>(
            "missions/Test", std::make_shared<Json>(
                                 Json::Parse(R"({ "missionId": "FirstSteps", "nodes": )" + std::string(nodes) + "}")));
        graphs_.push_back(missions.graph); // as long as trees know their nodes
        QuestEntity& quest = contexts.quest().CreateEntity();
        quest.AddUid(UidGenerator::Next());
        quest.AddIndex(0);
        quest.AddInMission(EMissionId::FirstSteps);
        // An index, not a count: -1 means that no step is done, 0 that the first one is.
        quest.AddQuestStep(lastStepDone);
        quest.AddQuestParams({});
        Restart(quest);
        return quest;
    }
    /// As after a load: another tree, and steps that are done are left out.
    void Restart(QuestEntity& quest) {
        // A child container for each tree: builders bound as single are shared within one tree but
        // not with the tree before, while everything else still comes from the world's container.
        auto services = std::make_shared<Container>("quest", container);
        // A set, since a graph can hold several nodes of one kind, whose builder must be bound
        // only once.
        std::set<std::string_view> kinds;
        for (auto& node : missions.graph->Nodes().Nodes())
            if (!dynamic_cast<APropertyNode*>(node.get())) kinds.insert(node->Kind());
        // For a JumpStepNode this looks for "TaskBuilder<JumpStepNode>". Kinds without a
        // registered service of that name are passed over.
        for (std::string_view kind : kinds)
            if (std::string name = Format("TaskBuilder<{0}>", kind); NamedServices::Find(name))
                BindService(*services, name).AsSingle();
        BindServices(*services, {"QuestTaskBuildersLibrary", "QuestBehaviourTreeFactory", "QuestNodeResolver"});
        // Reads the latest graph, so after a second PlayGraph an earlier quest would be restarted
        // with the wrong nodes. If the node "quest" is of another kind, the cast throws
        // std::bad_cast.
        auto& factory = services->Resolve<IQuestBehaviourTreeFactory>();
        quest.ReplaceBTree(factory.Create(quest, dynamic_cast<QuestInfoNode&>(*missions.graph->Nodes().Find("quest"))));
        // Keeps the factory and the builders alive after this method returns, for as long as the
        // world exists.
        services_.push_back(services);
    }

    /// The quest gets its turn after the systems, as in the game.
    void Frames(int count = 1, float seconds = 0.02f) {
        // Systems and trees alternate: Frames(3) runs systems, tree, systems, tree, systems, tree.
        // IsDone is asked again before each tick, so no tree runs on after a quest has completed.
        for (; count > 0; count--) {
            WorldHarness::Frames(1, seconds);
            for (auto* quest : contexts.quest().GetGroup(QuestMatcher::BTree()).GetEntities())
                if (!IsDone()) quest->bTree()->Tick(seconds);
        }
    }
    // Looks for the completion request in the quest actions, whichever quest it belongs to.
    bool IsDone() const { return contexts.questAction().GetGroup(QuestActionMatcher::CompleteQuest()).Count() > 0; }

    SignalBus bus;
    std::vector<int> stepsDone;
    GameEntity& player = game.CreateEntity();

    struct Location : ILocationViewHolder {
        Ref<ILocationView> view;
        Ref<ILocationView> Value() const override { return view; }
    } location;

    struct Missions : IMissionGraphBase {
        std::shared_ptr<const MissionGraph> graph;
        IMissionGraphBase::Missions none;
        const IMissionGraphBase::Missions& AllMissions() const override { return none; }
        const MissionGraph* GetTutorialFirstMission() const override { return nullptr; }
        // The graph is null until the first PlayGraph, so nothing may ask for a mission before
        // that.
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
    // Declared last and so destroyed first: the subscription ends while `stepsDone` and the bus
    // still exist.
    Subscription steps_;
};
