/*
 * Plays small quest graphs written as JSON in a `QuestWorld` and checks which steps ran, in what
 * order and how often. The test nodes append words to one shared `log`, while named objects in the
 * game stand for the events that steps wait for. A test usually plays a graph, creates objects,
 * runs frames and then compares `log`, `stepsDone` and `IsDone`. As `log` outlives a single world,
 * it has to be cleared whenever a new world is made.
 */
#include "missions/steps/quest_harness.h"
#include "model/action.h"
#include "model/mission_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/mission_id.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

/// The calls of `NotePreSa`.
std::string log;
class NotePreSa final : public APreStepAction {
public:
    std::string text;
    DERIVED_FIELDS(NotePreSa, APreStepAction, text)
    void Fill(TreeBuilder& tree, QuestEntity&) {
        // The callback keeps `this` and reads `text` when it runs, so the node has to outlive the
        // tree.
        tree.Once("note", [this] { log += text + " "; });
    }
};
REGISTER_QUEST_NODE(NotePreSa)

/// Fails until there is an object called "found".
class FailPreSa final : public APreStepAction {
public:
    void Fill(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        // The group is searched at each evaluation, so an object created after the tree was built
        // counts as well.
        tree.Condition("fail", [&game] {
            for (auto* entity : game.GetGroup(GameMatcher::Name()))
                if (entity->name() == "found") return true;
            return false;
        });
    }
};
REGISTER_QUEST_NODE(FailPreSa)

class NotePostSa final : public APostStepAction {
public:
    std::string text;
    DERIVED_FIELDS(NotePostSa, APostStepAction, text)
    void Fill(TreeBuilder& tree, QuestEntity&) {
        tree.Once("note", [this] { log += text + " "; });
    }
};
REGISTER_QUEST_NODE(NotePostSa)

/// Done when there is an object of that name.
class WaitStepNode final : public QuestStepNode {
public:
    std::string name;
    DERIVED_FIELDS(WaitStepNode, QuestStepNode, name)
    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        // The comma expression writes the name and then yields true, so `log` gets it only on the
        // check that ends the wait. A step still waiting leaves no trace.
        tree.Until(name, [this, &game] {
            for (auto* entity : game.GetGroup(GameMatcher::Name()).GetEntities())
                if (entity->name() == name) return log += name + " ", true;
            return false;
        });
    }
};
REGISTER_QUEST_NODE(WaitStepNode)

/// A character comments on what the player has just done.
class CommentStepNode final : public QuestStepNode {
public:
    bool IsTask() const override { return false; }
    // Such a step is left out when the step before it was done early, as
    // `StepsDoneEarlyAreNotCommentedOn` checks.
    bool IsOfTheMoment() const override { return true; }
    void FillBody(TreeBuilder& tree, QuestEntity&) {
        tree.Once("comment", [] { log += "comment "; });
    }
};
REGISTER_QUEST_NODE(CommentStepNode)

struct QuestTreeTest : testing::Test {
    QuestWorld world;
    QuestTreeTest() { log.clear(); }
    // The object stays in the world, so a name given before its step begins still counts once the
    // step is reached.
    void Now(std::string name) { world.game.CreateEntity().AddName(std::move(name)); }

    // The priorities are listed as 5, 1, 3, so an expected "one three five" can only come from
    // sorting, not from the order in the graph. The post-actions have no priority and are expected
    // as listed.
    static constexpr std::string_view ThreeSteps = R"({
        "quest": { "QuestInfoNode": { "output": "first" } },
        "first": { "StartStepNode": { "children": { "WaitStepNode": { "index": 1, "name": "a",
            "preActions": [{ "NotePreSa": { "priority": 5, "text": "five" } }, { "NotePreSa": { "priority": 1, "text": "one" } },
                           { "NotePreSa": { "priority": 3, "text": "three" } }],
            "postActions": [{ "NotePostSa": { "text": "after" } }, { "NotePostSa": { "text": "last" } }] } }, "output": "second" } },
        "second": { "StartStepNode": { "children": { "WaitStepNode": { "index": 2, "name": "b" } }, "output": "third" } },
        "third": { "StartStepNode": { "children": { "WaitStepNode": { "index": 3, "name": "c" } }, "output": "end" } },
        "end": { "CompleteQuestNode": {} } })";
};

TEST_F(QuestTreeTest, StepsRunInOrderWithTheirActions) {
    QuestEntity& quest = world.PlayGraph(ThreeSteps);
    EXPECT_EQ(quest.bTree()->Name(), "A quest");
    world.Frames(2);
    EXPECT_EQ(log, "one three five ");
    // The third step's object comes first and must change nothing, because the first step is still
    // waiting for "a".
    Now("c");
    world.Frames(2);
    EXPECT_EQ(log, "one three five ");
    Now("a");
    world.Frames();
    EXPECT_EQ(log, "one three five a after last ");
    // The stored step is the `index` of the finished node, here 1, not its position counted from
    // zero.
    EXPECT_EQ(quest.questStep().StepIndex, 1);
    EXPECT_EQ(world.contexts.action().GetGroup(ActionMatcher::SaveGame()).Count(), 1);
    // "c" is already there, so "b" alone finishes steps 2 and 3 and then the quest.
    Now("b");
    world.Frames();
    EXPECT_THAT(world.stepsDone, ElementsAre(1, 2, 3));
    EXPECT_TRUE(world.IsDone());
}

TEST_F(QuestTreeTest, StepsDoneEarlyAreNotCommentedOn) {
    // `BetweenTrees` is not early, as the first tree has already begun the step.
    enum class Done { InTime, Early, BetweenTrees };
    for (Done done : {Done::InTime, Done::Early, Done::BetweenTrees}) {
        SCOPED_TRACE(static_cast<int>(done));
        // Each case needs its own world, or the objects named "a" and "b" from the case before
        // would finish the steps at once.
        QuestWorld here;
        log.clear();
        auto now = [&](std::string name) { here.game.CreateEntity().AddName(std::move(name)); };
        if (done == Done::Early) now("a");
        QuestEntity& quest = here.PlayGraph(R"({
            "quest": { "QuestInfoNode": { "output": "first" } },
            "first": { "StartStepNode": { "children": { "WaitStepNode": { "index": 0, "name": "a" } }, "output": "words" } },
            "words": { "StartStepNode": { "children": { "CommentStepNode": { "index": 1 } }, "output": "second" } },
            "second": { "StartStepNode": { "children": { "WaitStepNode": { "index": 2, "name": "b" } }, "output": "end" } },
            "end": { "CompleteQuestNode": {} } })");
        // These frames let the first tree begin its wait. An "a" created after them is in time,
        // while one created before `PlayGraph` is early.
        here.Frames(2);
        if (done != Done::Early) now("a");
        // The restart comes before any further frame, so it is the new tree that first sees "a".
        if (done == Done::BetweenTrees) here.Restart(quest);
        here.Frames(2);
        EXPECT_EQ(log, done == Done::Early ? "a " : "a comment ");
        EXPECT_FALSE(here.IsDone());
        now("b");
        here.Frames();
        EXPECT_TRUE(here.IsDone());
    }
}

TEST_F(QuestTreeTest, FinishedStepsAreSkipped) {
    // The quest starts with step 1 already finished, so "a" is not needed and none of the first
    // step's notes are written.
    QuestEntity& quest = world.PlayGraph(ThreeSteps, 1);
    Now("b");
    world.Frames();
    EXPECT_EQ(log, "b ");
    // The object "b" still exists, so running step 2 again would add a second "b " to the log.
    world.Restart(quest);
    world.Frames();
    EXPECT_EQ(log, "b ");
    // Marks the last step as finished without playing it. The new tree then completes the quest,
    // though `stepsDone` holds just 2 and no "c" was ever created.
    quest.ReplaceQuestStep(3);
    world.Restart(quest);
    world.Frames();
    EXPECT_THAT(world.stepsDone, ElementsAre(2));
    EXPECT_TRUE(world.IsDone());
}

/// The player leaves by a trip or by closing the game. Both create another tree.
TEST_F(QuestTreeTest, AStepStaysDoneWhenThePlayerLeavesTheScene) {
    // The step belongs to `FishermanVillage`. The first case comes back to that place and the
    // second arrives elsewhere, and the remaining post-actions must run in both.
    for (ELocationType place : {ELocationType::FishermanVillage, ELocationType::Home}) {
        SCOPED_TRACE(NameOf(place));
        QuestWorld here;
        log.clear();
        QuestEntity& quest = here.PlayGraph(R"({
            "quest": { "QuestInfoNode": { "output": "first" } },
            "first": { "StartStepNode": { "children": { "WaitStepNode": { "index": 1, "name": "a", "locationType": "FishermanVillage",
                "preActions": { "NotePreSa": { "text": "before" } },
                "postActions": [{ "NotePostSa": { "text": "gift" } }, { "WaitPostSa": { "seconds": 6 } }, { "NotePostSa": { "text": "second" } },
                                { "WaitPostSa": { "seconds": 6 } }, { "NotePostSa": { "text": "last" } }] } }, "output": "next" } },
            "next": { "StartStepNode": { "children": { "WaitStepNode": { "index": 2, "name": "b" } }, "output": "end" } },
            "end": { "CompleteQuestNode": {} } })");
        here.game.CreateEntity().AddName("a");
        // Stops inside the first `WaitPostSa`: "gift" is written, but "second" and "last" are
        // still to come.
        here.Frames(2, 1);
        EXPECT_EQ(log, "before a gift ");
        EXPECT_EQ(quest.questStep().StepIndex, -1) << "the step is done before its last action";
        // The place has to change before the restart, so that the new tree starts in it. The cast
        // to a reference throws if the view is of another type.
        dynamic_cast<LocationView&>(*here.location.view).locationType = place;
        // The first restart runs what was left of the post-actions without repeating "before", "a"
        // or "gift". The second must add nothing, neither to the log nor to `stepsDone`.
        for (int time = 0; time < 2; time++) {
            here.Restart(quest);
            here.Frames(2);
            EXPECT_EQ(log, "before a gift second last ");
            EXPECT_THAT(here.stepsDone, ElementsAre(1));
            EXPECT_FALSE(quest.hasStepScene());
        }
    }
}

TEST_F(QuestTreeTest, AStepWaitsUntilThePlayerIsInItsLocation) {
    // The object exists from the start, so the location is all that can hold the step back. The
    // empty log shows that its pre-actions wait too.
    Now("a");
    world.Play(
        R"({ "WaitStepNode": { "name": "a", "locationType": "Home", "preActions": { "NotePreSa": { "text": "before" } } } })");
    world.Frames(3);
    EXPECT_EQ(log, "");
    EXPECT_FALSE(world.IsDone());
}

TEST_F(QuestTreeTest, TheEndOfAQuestStartsTheNextQuestOrMission) {
    QuestEntity& next = world.contexts.quest().CreateEntity();
    next.AddUid(UidGenerator::Next());
    // The same index as the "next" node in the graph below, which ties this entity to that node.
    next.AddIndex(7);
    next.AddInMission(EMissionId::FirstSteps);
    // `EnterLocationQb` has no task builder, so `PlayGraph` would throw if the tree ran on past
    // the `CompleteQuestNode` into the next quest.
    world.PlayGraph(R"({ "quest": { "QuestInfoNode": { "output": { "CompleteQuestNode": { "output": "next" } } } },
                         "next": { "QuestInfoNode": { "index": 7, "output": { "EnterLocationQb": {} } } } })");
    world.Frames();
    auto started = world.contexts.questAction().GetGroup(QuestActionMatcher::StartQuest()).GetEntities();
    ASSERT_EQ(started.size(), 1u);
    EXPECT_EQ(started[0]->startQuest().QuestUid, next.uid());
}

TEST_F(QuestTreeTest, AStepMayBeginAnotherMission) {
    // The step only asks for the mission to be created and does not wait for it, so the quest is
    // done within the same frames.
    world.Play(R"({ "StartMissionStepNode": { "startGraph": "RuralMail" } })");
    world.Frames();
    auto created = world.contexts.missionAction().GetGroup(MissionActionMatcher::CreateMission());
    ASSERT_EQ(created.Count(), 1);
    EXPECT_EQ(created.GetSingleEntity()->createMission().MissionId, EMissionId::RuralMail);
    EXPECT_TRUE(world.IsDone());
}

TEST_F(QuestTreeTest, FinishedStepsStayDoneWhenTheTreeRestarts) {
    world.PlayGraph(R"({
        "quest": { "QuestInfoNode": { "output": "first" } },
        "first": { "StartStepNode": { "children": { "WaitStepNode": { "index": 0, "name": "a", "preActions": { "NotePreSa": { "text": "before" } } } }, "output": "second" } },
        "second": { "StartStepNode": { "children": { "WaitStepNode": { "index": 1, "name": "b", "preActions": { "FailPreSa": {} } } }, "output": "end" } },
        "end": { "CompleteQuestNode": {} } })");
    Now("a");
    // The second step's pre-action keeps failing during these frames. Since "a" still exists,
    // beginning again from the first step would write "before a " more than once.
    world.Frames(3);
    EXPECT_EQ(log, "before a ");
    EXPECT_THAT(world.stepsDone, ElementsAre(0));
    // Both objects are needed: "found" lets the pre-action pass and "b" then ends the wait.
    Now("found");
    Now("b");
    world.Frames();
    EXPECT_TRUE(world.IsDone());
}

TEST_F(QuestTreeTest, ErrorsSayWhatIsWrongInAQuestGraph) {
    // Returns an empty string when nothing is thrown, so a graph that is wrongly accepted fails
    // the comparison as well. No frames are run: the error has to come from `PlayGraph` itself.
    auto errorOf = [&](std::string_view nodes) -> std::string {
        try {
            world.PlayGraph(nodes);
            return "";
        } catch (const std::exception& error) {
            return error.what();
        }
    };
    EXPECT_EQ(errorOf(R"({ "quest": { "QuestInfoNode": { "output": { "EnterLocationQb": {} } } } })"),
              "No task builder for node EnterLocationQb");
    EXPECT_EQ(
        errorOf(
            R"({ "quest": { "QuestInfoNode": { "output": { "StartStepNode": { "children": [{ "WaitStepNode": {} }, { "WaitStepNode": {} }] } } } } })"),
        "StartStepNode children.Count should be 1, found: 2");
}

} // namespace
