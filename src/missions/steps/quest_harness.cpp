/*
 * Runs a single quest in a small world, so that a test can act and see whether its step is done.
 * Play wraps one step in a graph and passes it to PlayGraph, which creates the quest entity;
 * Restart then builds the behaviour tree from the current graph. Frames lets the systems run and
 * ticks the trees until a CompleteQuest command exists. Graphs and containers are kept in lists,
 * as the trees go on using them.
 */
#include "missions/steps/quest_harness.h"

#include "model/quest.h"
#include "model/records/mission_id.h"
#include "model/records/quest_types.h"

QuestWorld::QuestWorld(std::vector<std::string_view> systems) : WorldHarness(std::move(systems)) {
    location.view = &engine.scenes.Create("Location").Add<LocationView>();
    container->Bind<SignalBus>().FromInstance(bus);
    container->Bind<ILocationViewHolder>().FromInstance(location);
    container->Bind<IMissionGraphBase>().FromInstance(missions);
    container->Bind<IMissionLocalizer>().FromInstance(texts);
    DeclareSignals<SignalQuestStepComplete>(*container, {.subscriberNeeded = false});
    steps_ = bus.Subscribe<SignalQuestStepComplete>([this](auto& signal) { stepsDone.push_back(signal.stepIndex); });

    player.AddUid(UidGenerator::Next());
    player.AddPosition({});
    player.isPlayer(true);
}

QuestWorld::~QuestWorld() = default;

QuestEntity& QuestWorld::Play(std::string_view step) {
    return PlayGraph(
        R"({ "quest": { "QuestInfoNode": { "output": { "StartStepNode": { "output": { "CompleteQuestNode": {} }, "children": )" +
        std::string(step) + "} } } } }");
}

QuestEntity& QuestWorld::PlayGraph(std::string_view nodes, int lastStepDone) {
    missions.graph = std::make_shared<MissionGraph>(
        "missions/Test",
        std::make_shared<Json>(Json::Parse(R"({ "missionId": "FirstSteps", "nodes": )" + std::string(nodes) + "}")));
    graphs_.push_back(missions.graph); // trees refer to their nodes
    QuestEntity& quest = contexts.quest().CreateEntity();
    quest.AddUid(UidGenerator::Next());
    quest.AddIndex(0);
    quest.AddInMission(EMissionId::FirstSteps);
    quest.AddQuestStep(lastStepDone);
    quest.AddQuestParams({});
    // Must still be Created when Restart builds the first tree. A later Restart finds Running, and
    // FillStep then takes the next step as one that the player has already seen.
    quest.AddQuestStatus(EQuestStatus::Created);
    Restart(quest);
    return quest;
}

void QuestWorld::Restart(QuestEntity& quest) {
    auto services = std::make_shared<Container>("quest", container);
    std::set<std::string_view> kinds;
    for (auto& node : missions.graph->Nodes().Nodes())
        if (!dynamic_cast<APropertyNode*>(node.get())) kinds.insert(node->Kind());
    // A kind for which no task builder is registered is passed over.
    for (std::string_view kind : kinds)
        if (std::string name = Format("TaskBuilder<{0}>", kind); NamedServices::Find(name))
            BindService(*services, name).AsSingle();
    BindServices(*services, {"QuestTaskBuildersLibrary", "QuestBehaviourTreeFactory", "QuestNodeResolver"});
    auto& factory = services->Resolve<IQuestBehaviourTreeFactory>();
    quest.ReplaceBTree(factory.Create(quest, dynamic_cast<QuestInfoNode&>(*missions.graph->Nodes().Find("quest"))));
    quest.ReplaceQuestStatus(EQuestStatus::Running);
    // The tasks call back into their builders, so the container must outlive the tree.
    services_.push_back(services);
}

void QuestWorld::Frames(int count, float seconds) {
    for (; count > 0; count--) {
        WorldHarness::Frames(1, seconds);
        for (auto* quest : contexts.quest().GetGroup(QuestMatcher::BTree()).GetEntities())
            if (!IsDone()) quest->bTree()->Tick(seconds);
    }
}
