/*
 * Runs missions and their quests without a scene: mission graphs are written as JSON into a
 * temporary folder, and the fixture plays the screens, the clock and the factory of quest trees. A
 * test adds an action entity, lets frames pass and compares the result with short texts. What the
 * player would be told collects in `told`, and reading it with Told() empties it. A quest ends
 * once its mission and index are in `done`. Frame counts matter, since one command leads to others
 * that may be carried out in a later frame.
 */
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/device/device.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/files/temporary_folder.h"
#include "engine/signals/declare_signals.h"
#include "engine/time/timers.h"
#include "missions/actions/quest_params.h"
#include "missions/mission_entities.h"
#include "missions/mission_service.h"
#include "missions/steps/quest_nodes.h"
#include "model/action.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/mission_id.h"
#include "model/records/mission_texts.h"
#include "model/records/quest_types.h"
#include "model/screen/progress_windows.h"
#include "model/signals/missions.h"
#include "model/system_harness.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "places/location_service.h"

#include <gmock/gmock.h>

namespace {

using enum EMissionId;

/// Missions and quests with all their systems. A quest is done when the test says so.
class MissionsTest : public testing::Test,
                     IMissionViewController,
                     IQuestViewController,
                     IQuestBehaviourTreeFactory,
                     ITimeProvider {
protected:
    // The files must exist before the graph table is bound, because `resources` reads from the
    // same folder. The listeners come last, after the signals are declared and one frame has
    // passed, so a test begins with the signals that it causes itself.
    MissionsTest() {
        // The quest states no index, and the tests address it as 0. Its output names no further
        // quest or graph, so the mission ends with it.
        std::string onlyQuest =
            R"("firstStartQuestInfo": "only", "nodes": { "only": { "QuestInfoNode": { "output": { "CompleteQuestNode": {} } } } })";
        // Quest b stands before a here, but has the index 1. The path is a, "end", b, and then the
        // graph NewHome. An output may be the name of a node, as in a, or the node itself, as in
        // b.
        Write("FirstSteps", R"("firstStartQuestInfo": "a", "nodes": {
            "b": { "QuestInfoNode": { "index": 1, "output": { "CompleteQuestNode": { "startGraph": "NewHome" } } } },
            "a": { "QuestInfoNode": { "index": 0, "rewards": [["Coins", "None", 5], ["Object", "Nail", 2]], "output": "end" } },
            "end": { "CompleteQuestNode": { "output": "b" } } })");
        Write("NewHome", onlyQuest);
        Write("Pitfall", onlyQuest);
        Write("tables/MissionGraphBase",
              R"({ "storyMissions": ["FirstSteps", "NewHome"], "sideMissions": ["Pitfall"] })");

        // QuestBTreeSystem updates no tree while there is no location, so without this entity no
        // quest would ever be done.
        game.contexts.game().CreateEntity().isLocation(true);
        Container& container = *game.container;
        container.Bind<SignalBus>().FromInstance(bus);
        container.Bind<Timers>().FromInstance(timers);
        container.Bind<Resources>().FromInstance(resources);
        container.Bind<IDevice>().FromInstance(device);
        // The interfaces are private bases, so these casts compile only inside the class. Each one
        // picks the part of the fixture that belongs to the bound type.
        container.Bind<ITimeProvider>().FromInstance(static_cast<ITimeProvider&>(*this));
        container.Bind<IMissionViewController>().FromInstance(static_cast<IMissionViewController&>(*this));
        container.Bind<IQuestViewController>().FromInstance(static_cast<IQuestViewController&>(*this));
        container.Bind<IQuestBehaviourTreeFactory>().FromInstance(static_cast<IQuestBehaviourTreeFactory&>(*this));
        container.Bind<IMissionLocalizationBase>().FromInstance(
            Tables::FromJson<IMissionLocalizationBase>(Json::Parse("{}")));
        Tables::Bind<IMissionGraphBase>(container);
        BindServices(container, {"MissionService", "MissionLocalizer", "QuestNodeResolver"});
        // SetQuestStatusSystem fires the two quest signals, and nobody listens to them here, so
        // the signals are declared as needing no subscriber.
        DeclareSignals<SignalMissionCreated, SignalMissionStarted, SignalMissionStopped, SignalMissionCompleted,
                       SignalMissionQuestStarted, SignalMissionQuestCompleted>(container, {.subscriberNeeded = false});
        game.Frames();
        Hear<SignalMissionCreated>("created");
        Hear<SignalMissionStarted>("started");
        Hear<SignalMissionStopped>("stopped");
        Hear<SignalMissionCompleted>("completed");
    }
    // A text without an opening brace is taken as the body of a mission graph and wrapped: for the
    // file Pitfall it becomes { "missionId": "Pitfall", ... }. A text with a brace, like the table
    // of missions, is written as it is. The text must not be empty, since its first character is
    // read.
    void Write(const std::string& file, std::string text) {
        if (text.front() != '{') text = "{ \"missionId\": \"" + file + "\", " + text + " }";
        folder.Write(file + ".json", text);
    }
    template <class S>
    void Hear(std::string what) {
        // Works for signals with a MissionId. The subscription is kept in `hearing`, so it lasts
        // as long as the fixture.
        hearing +=
            bus.Subscribe<S>([this, what](const S& signal) { told += Format("{0} {1}. ", signal.MissionId, what); });
    }

    // --- messages to the player ---
    void Discover(EMissionId missionId) override { told += Format("{0}? ", missionId); }
    void Start(EMissionId missionId) override { told += Format("{0}! ", missionId); }
    void Show(QuestEntity&) override {}
    void Hide(QuestEntity&) override {}
    void Complete() override {}
    std::optional<ELocationType> Goal() const override { return {}; }
    // Hands over the text and leaves an empty one, so the next call returns just what was told in
    // between. A test also calls it to discard messages that it does not care about.
    std::string Told() { return std::exchange(told, {}); }

    // --- quests ---
    std::shared_ptr<BehaviourTree> Create(QuestEntity& quest, QuestInfoNode& info) override {
        // The tree waits at its first task until the test marks the quest as done, then goes on
        // with the tasks that CompleteQuestNode adds. The fault is thrown when the tree is
        // updated, not when it is built, so a quest can break after it has started. The quest's
        // output must lead straight to a CompleteQuestNode.
        TreeBuilder tree("quest");
        tree.Sequence().Until("done", [this, &quest] {
            if (quest.inMission().MissionId == broken) throw std::logic_error("This quest is broken");
            return done.contains({quest.inMission().MissionId, quest.index()});
        });
        info.output.First<CompleteQuestNode>()->Fill(tree, quest, all.quest(), all.questAction(), all.missionAction());
        return tree.Build();
    }
    /// Returns for example "Created Running*". The star marks a quest with a tree.
    std::string Quests(EMissionId missionId) {
        // The map sorts by index, so the text does not depend on the order in which the context
        // returns the quests.
        std::map<int, std::string> quests;
        for (QuestEntity* quest : all.quest().GetEntitiesWithInMission(missionId))
            quests[quest->index()] = std::string(NameOf(quest->questStatus())) + (quest->hasBTree() ? "* " : " ");
        std::string text;
        for (auto& [index, quest] : quests) text += quest;
        return text;
    }
    std::string Status(EMissionId missionId) {
        // Completion is asked first, as it is known to the service and not read from the entity. A
        // mission that is neither completed nor present gives an empty text.
        if (service().IsMissionCompleted(missionId)) return "Done";
        MissionEntity* mission = all.mission().GetEntityWithMissionId(missionId);
        return mission ? std::string(NameOf(mission->missionStatus())) : "";
    }
    void CreateMission(EMissionId missionId) {
        all.missionAction().CreateEntity().AddCreateMission(missionId);
        game.Frames();
    }
    IMissionService& service() { return game.container->Resolve<IMissionService>(); }

    // Time stands still, while each update of a tree is told that 0.02 seconds have passed.
    float Time() const override { return 0; }
    float DeltaTime() const override { return 0.02f; }
    float FixedDeltaTime() const override { return 0.02f; }
    float TimeScale() const override { return 1; }

    // The order of the members counts: `resources` needs the path of `folder`, and `timers` and
    // `all` refer to parts of `game`, which must exist before them.
    TemporaryFolder folder;
    Resources resources{folder.Path()};
    Device device;
    UidGenerator uids;
    SignalBus bus;
    SystemHarness game{{"missions.cpp", "CreateQuestsSystem", "DestroyQuestsSystem", "CompleteQuestSystem",
                        "StartQuestSystem", "StopQuestSystem", "SetQuestStatusSystem", "QuestBTreeSystem"}};
    Timers timers{game.loop, game.clock};
    Contexts& all = game.contexts;
    // Nothing is taken out again, so a quest marked here also ends at once if it is started later.
    std::set<std::pair<EMissionId, int>> done;
    std::optional<EMissionId> broken;
    std::string told;
    // Declared last and so destroyed first, while the bus and `told`, which the listeners write
    // to, still exist.
    Subscriptions hearing;
};

TEST_F(MissionsTest, QuestsFollowEachOtherAndLeadToTheNextMission) {
    CreateMission(FirstSteps);
    EXPECT_EQ(Told(), "FirstSteps created. FirstSteps! FirstSteps started. ");
    // Only the first quest has a star, because a tree is made when a quest starts and not when it
    // is created.
    EXPECT_EQ(Quests(FirstSteps), "Running* Created ");

    done.insert({FirstSteps, 0});
    game.Frames(2);
    EXPECT_EQ(Quests(FirstSteps), "Completed Running* ");
    std::string paid;
    for (ActionEntity* action : all.action().GetGroup(ActionMatcher::ClaimReward())) {
        // Objects are listed by the thing and other rewards by their type: (Coins, None, 5) gives
        // "Coins 5" and (Object, Nail, 2) gives "Nail 2".
        auto& [type, thing, amount] = action->claimReward().Reward;
        paid += Format("{0} {1} ", type == ERewardType::Object ? NameOf(thing) : NameOf(type), amount);
    }
    EXPECT_EQ(paid, "Coins 5 Nail 2 ");

    done.insert({FirstSteps, 1});
    game.Frames(3);
    // The next mission is already running when the end of the old one is announced.
    EXPECT_EQ(Told(), "NewHome created. NewHome! NewHome started. FirstSteps completed. ");
    EXPECT_EQ(Status(FirstSteps), "Done");
    // The quests are destroyed with their mission, though the service still knows that it was
    // completed.
    EXPECT_EQ(Quests(FirstSteps), "");
    EXPECT_EQ(Status(NewHome), "Running");

    CreateMission(FirstSteps); // has no effect the second time
    EXPECT_EQ(Told(), "");
    // The running mission comes before the completed one, although the table lists FirstSteps
    // first.
    EXPECT_EQ(service().SortedMissionIds(EMissionType::Story), (std::vector{NewHome, FirstSteps}));
}

TEST_F(MissionsTest, OneMissionRunsAndTheOthersWait) {
    CreateMission(FirstSteps);
    done.insert({FirstSteps, 0});
    game.Frames(2);
    Told();
    CreateMission(Pitfall);
    // While another mission runs, a new one is merely offered: Discover is called instead of
    // Start, and no start is signalled.
    EXPECT_EQ(Told(), "Pitfall created. Pitfall? ");
    EXPECT_EQ(Status(Pitfall), "Created");

    all.missionAction().CreateEntity().AddActivateMission(Pitfall);
    game.Frames(2);
    EXPECT_EQ(Told(), "Pitfall! Pitfall started. FirstSteps stopped. ");
    // Stopping leaves the completed quest alone and changes just the one that was running.
    EXPECT_EQ(Quests(FirstSteps), "Completed Stopped ");

    all.missionAction().CreateEntity().AddActivateMission(FirstSteps);
    game.Frames(2);
    EXPECT_EQ(Quests(FirstSteps), "Completed Running* "); // continues where it was left
    EXPECT_EQ(Quests(Pitfall), "Stopped ");
}

TEST_F(MissionsTest, ABrokenQuestDoesNotStopOthers) {
    CreateMission(FirstSteps);
    broken = FirstSteps;
    int turns = 0;
    TreeBuilder tree("another quest");
    // Counts its calls and is never true here, so the quest stays in its first task. It has no
    // index either, so SetQuestStatusSystem passes over it and does not look for its mission.
    tree.Until("never", [&] { return ++turns == 0; });
    QuestEntity& other = all.quest().CreateEntity();
    other.AddQuestStatus(EQuestStatus::Running);
    other.AddBTree(tree.Build());
    LogCapture log;
    game.Frames(3);
    EXPECT_EQ(turns, 3);
    // One error for each of the three frames: the broken quest keeps running and is tried again in
    // the next frame.
    EXPECT_EQ(log.Errors(), std::vector<std::string>(3, "This quest is broken"));
}

TEST_F(MissionsTest, TheRunningMissionComesFirstThenTheStory) {
    EXPECT_EQ(service().MissionToDo(), std::nullopt);
    for (EMissionId missionId : {Pitfall, FirstSteps}) CreateMission(missionId);
    EXPECT_EQ(service().MissionToDo(), Pitfall);
    // Now neither mission runs. Pitfall is a side mission, so FirstSteps is next although it has
    // never been started.
    all.missionAction().CreateEntity().AddStopMission(Pitfall);
    game.Frames();
    EXPECT_EQ(service().MissionToDo(), FirstSteps);
}

/// If the player closes the game in the same frame, the save has a running mission.
TEST_F(MissionsTest, AWaitingMissionRunsAsSoonAsTheOtherIsDone) {
    for (EMissionId missionId : {Pitfall, FirstSteps}) CreateMission(missionId);
    EXPECT_EQ(Status(FirstSteps), "Created");
    done.insert({Pitfall, 0});
    // Stops at the very frame in which Pitfall is done, so the check below fails if FirstSteps
    // starts even one frame later. The limit of nine frames ends the loop if Pitfall never
    // completes.
    for (int frames = 0; frames < 9 && Status(Pitfall) != "Done"; frames++) game.Frames();
    EXPECT_EQ(Status(Pitfall), "Done");
    EXPECT_EQ(Status(FirstSteps), "Running");
}

TEST_F(MissionsTest, TheRunningQuestGetsNewTasksInAnotherLocation) {
    CreateMission(FirstSteps);
    // Holding the old tree keeps its memory in use, so a new tree cannot have the same address and
    // pass for the old one below.
    auto before = all.quest().GetGroup(QuestMatcher::BTree()).GetSingleEntity()->bTree();
    Told();
    // The arrival happens inside the next frame, as part of the game loop, and not between two
    // frames.
    Subscription arrival =
        timers.NextFrame([this] { game.container->Resolve<IOnLoadLocationHandler>().OnLoadLocation(); });
    game.Frames();
    EXPECT_EQ(Quests(FirstSteps), "Stopped Created ");
    EXPECT_EQ(Status(FirstSteps), "Running") << "the mission stops during a trip, and a save would contain that";
    game.Frames();
    EXPECT_EQ(Quests(FirstSteps), "Running* Created ");
    EXPECT_EQ(Told(), "");
    EXPECT_NE(all.quest().GetGroup(QuestMatcher::BTree()).GetSingleEntity()->bTree(), before);
}

/// However the quest ended, and even if another quest begins in the same frame.
TEST_F(MissionsTest, MarkersOfAQuestDisappearWithIt) {
    CreateMission(FirstSteps);
    QuestEntity& first = *QuestExtensions::GetQuestByIndex(all.quest(), FirstSteps, 0);
    int left = 0;
    // Leaves something on the quest that counts as shown until its clean-up is called, which
    // lowers `left` again.
    auto leave = [&](QuestEntity& quest) {
        left++;
        QuestParams::Leave(quest, QuestParams::Arrow, [&] { left--; });
    };
    leave(first);
    game.Frames();
    EXPECT_EQ(left, 1);
    done.insert({FirstSteps, 0});
    game.Frames(2);
    EXPECT_EQ(left, 0) << "completed";

    QuestEntity& second = *QuestExtensions::GetQuestByIndex(all.quest(), FirstSteps, 1);
    leave(second);
    all.missionAction().CreateEntity().AddStopMission(FirstSteps);
    game.Frames();
    EXPECT_EQ(left, 0) << "stopped";
    all.missionAction().CreateEntity().AddActivateMission(FirstSteps);
    game.Frames();
    leave(second);
    // The quest is still running here, so it is the mark alone that makes QuestBTreeSystem end it.
    second.isDestroyed(true);
    game.Frames();
    EXPECT_EQ(left, 0) << "destroyed";
}

TEST_F(MissionsTest, AQuestThatLeadsNowhereIsReported) {
    Write("Pitfall", R"("firstStartQuestInfo": "only", "nodes": { "only": { "QuestInfoNode": { "output": "look" } },
                        "look": { "StartStepNode": { "children": { "JumpStepNode": { "index": 1 } } } } })");
    // Fresh resources read the changed file. This local variable hides the fixture's `broken`,
    // which plays no part here.
    Resources broken(folder.Path());
    auto faults = Tables::Check(broken);
    // The only step has the index 1, so there is none with the index 0, and the node has no
    // output. Both faults must be listed, not just the first one found.
    EXPECT_THAT(faults, testing::Contains(testing::HasSubstr("\"look\" needs one step, with the index 0")));
    EXPECT_THAT(faults, testing::Contains(testing::HasSubstr("\"look\" leads to no next node")));
}

} // namespace
