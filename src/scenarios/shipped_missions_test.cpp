// The missions in data/missions: they must be complete, with all their texts, and fit the locations.
#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "missions/mission_localizer.h"
#include "missions/step_places.h"
#include "missions/steps/point_steps.h"
#include "missions/triggers/trigger_kinds.h"
#include "model/tables/tables.h"
#include "places/mission_trigger.h"
#include "scenarios/harness/shipped_places.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// Loads the real mission and text tables anew for each test. Most checks need only this data;
// those that compare it with locations create an Engine of their own to instantiate the templates.
struct ShippedMissions : testing::Test {
    Resources resources;
    std::shared_ptr<IMissionGraphBase> missions = Tables::Load<IMissionGraphBase>(resources);
    std::shared_ptr<IMissionLocalizationBase> texts = Tables::Load<IMissionLocalizationBase>(resources);

    // The node is passed by reference, so typeid gives its actual class and not GraphNode. The
    // class must be registered as a node type, because the result of the search is used at once.
    static std::string_view KindOf(const GraphNode& node) { return NodeType::Find(typeid(node))->name; }
};

TEST_F(ShippedMissions, EachQuestHasItsTexts) {
    for (auto& mission : missions->AllMissions()) {
        auto quests = MissionGraphExtensions::GetQuestInfos(*mission);
        if (quests.empty()) continue; // not written yet
        SCOPED_TRACE(mission->Name());
        EXPECT_TRUE(dynamic_cast<QuestInfoNode*>(mission->FirstStartQuestInfo()));
        for (QuestInfoNode* quest : quests) {
            SCOPED_TRACE(quest->Name());
            EXPECT_TRUE(texts->GetQuest(mission->missionId, quest->index)) << "the quest has no title";
            // Follows the outputs from one quest up to the next, or to the end of the chain, so
            // each step is checked against the quest it belongs to.
            for (AQuestNode* node = quest->OutputNode(); node && !dynamic_cast<QuestInfoNode*>(node);
                 node = node->OutputNode()) {
                auto* start = dynamic_cast<StartStepNode*>(node);
                if (!start) continue;
                // A node that starts a step holds that step as its first child, so it must have at
                // least one.
                const QuestStepNode& step = *start->Children().front();
                bool speaks = KindOf(step) == "MonologueStepNode";
                // Only monologues need a text of their own; steps of other kinds pass without one.
                EXPECT_TRUE(!speaks || texts->GetQuestStep(mission->missionId, quest->index, step.index))
                    << start->Name() << " has no text";
            }
        }
    }
}

TEST_F(ShippedMissions, EachStepAndActionCanBeCarriedOut) {
    // Collects the missing kinds instead of failing at the first, so one run names them all, and
    // each just once.
    std::set<std::string_view> missing;
    for (auto& mission : missions->AllMissions())
        for (auto& node : mission->Nodes().Nodes()) {
            // Quest nodes, steps and the actions before and after a step are carried out by tasks.
            // Their builders are found by name, such as "TaskBuilder<MonologueStepNode>", so a new
            // kind of node also needs a builder registered under that name.
            bool isTask = dynamic_cast<AQuestNode*>(node.get()) || dynamic_cast<QuestStepNode*>(node.get()) ||
                          dynamic_cast<APreStepAction*>(node.get()) || dynamic_cast<APostStepAction*>(node.get());
            if (isTask && !NamedServices::Find(Format("TaskBuilder<{0}>", KindOf(*node))))
                missing.insert(KindOf(*node));
        }
    EXPECT_THAT(missing, testing::IsEmpty());
}

TEST_F(ShippedMissions, EachMissionCanBeReached) {
    // A mission counts as reached in one of three ways: it is the first of the tutorial, the end
    // of another mission starts it, or a trigger in a location names it.
    std::set<EMissionId> reached{missions->GetTutorialFirstMission()->missionId};
    for (auto& mission : missions->AllMissions())
        for (auto& node : mission->Nodes().Nodes())
            if (auto* end = dynamic_cast<CompleteQuestNode*>(node.get()); end && end->startGraph)
                reached.insert(*end->startGraph);
    Engine engine;
    for (const std::string& place : ShippedPlaces())
        if (resources.Has("templates/missions/" + place))
            for (auto* trigger : engine.scenes.Instantiate("missions/" + place).GetAllInChildren<AMissionTrigger>(true))
                reached.insert(trigger->missionId);
    for (auto& mission : missions->AllMissions())
        EXPECT_TRUE(reached.contains(mission->missionId)) << mission->Name() << ": no trigger and no mission starts it";
}

/// A player who returns after a break, with a save of any version, must find the next mission in its own location.
TEST_F(ShippedMissions, EachStoryMissionBeginsInItsLocation) {
    Engine engine;
    for (auto& mission : missions->GetStoryMissions()) {
        // Relies on each story mission beginning with a quest whose first node starts a step. The
        // location of that step is where the mission has to begin.
        auto* first = dynamic_cast<QuestInfoNode*>(mission->FirstStartQuestInfo());
        auto* start = dynamic_cast<StartStepNode*>(first->OutputNode());
        // The name of the location type is also the name of the template, so the two must be kept
        // the same.
        std::string place(NameOf(start->Children().front()->locationType));
        auto triggers = engine.scenes.Instantiate("missions/" + place).GetAllInChildren<StoryMt>(true);
        EXPECT_TRUE(
            std::ranges::any_of(triggers, [&](auto* trigger) { return trigger->missionId == mission->missionId; }))
            << mission->Name() << " does not begin in " << place;
    }
}

TEST_F(ShippedMissions, PositionsOfStepsMatchTheObjectsInTheLocation) {
    Engine engine;
    SceneObject& places = engine.scenes.Instantiate("missions/FishermanVillage");
    int found = 0;
    for (auto* place : places.GetAllInChildren<AStepNodeLocView>(true)) {
        // The text has the form "mission/node" and is split at the first slash: the part before it
        // must be a name in EMissionId, the rest is looked up among the nodes of that mission.
        size_t slash = place->Node().find('/');
        auto& mission = missions->GetMissionById(*ParseEnum<EMissionId>(place->Node().substr(0, slash)));
        auto* start = dynamic_cast<StartStepNode*>(mission.Nodes().Find(place->Node().substr(slash + 1)));
        // Ends the test here, because the next line already uses the node.
        ASSERT_TRUE(start) << place->Node();
        if (auto* reach = dynamic_cast<ReachPointStepNode*>(start->Children().front())) {
            found++;
            // Compared exactly, so an object moved in the location needs the same change in the
            // mission's data.
            EXPECT_EQ(reach->point, place->GetTransform().Position()) << place->Node();
        }
    }
    // Without a minimum, the test would also pass if no place were found at all.
    EXPECT_GT(found, 5);
}

} // namespace
