/*
 * Turns the nodes of a mission graph into tasks of a quest's behaviour tree, and answers where a
 * step is played and which one follows. For a step that is still due, StartStepNode hands over to
 * the builders library, and FillStep adds the actions before, the body, the actions after and the
 * completion, in that order. Trees are created again and again, so progress is kept on the quest
 * entity: the index of the last finished step, and a step scene that counts the actions already
 * played after the current step.
 */
#include "missions/steps/quest_nodes.h"

#include "engine/log/log.h"
#include "engine/scene/scenes.h"
#include "engine/signals/signal_bus.h"
#include "missions/actions/quest_params.h"
#include "missions/mission_entities.h"
#include "missions/mission_localizer.h"
#include "missions/steps/entities_of_interest.h"
#include "model/action.h"
#include "model/game.h"
#include "model/mission_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/signals/missions.h"
#include "world/linkable_view.h"
#include "world/location_parts.h"

std::vector<QuestStepNode*> StartStepNode::Children() const { return children.All<QuestStepNode>(); }
QuestStepNode* APreStepAction::Step() const { return output.First<QuestStepNode>(); }
QuestStepNode* APostStepAction::Step() const { return input.First<QuestStepNode>(); }

std::vector<APreStepAction*> QuestStepNode::PreActions() const {
    auto actions = preActions.All<APreStepAction>();
    // Stable, so that actions of equal priority keep their order in the graph: priorities 1, 0, 1
    // run as second, first, third.
    std::stable_sort(actions.begin(), actions.end(), [](auto* a, auto* b) { return a->priority < b->priority; });
    return actions;
}

// The step's own location settles it first, even if its things are gone from there. A step for
// anywhere counts as elsewhere only if it is done at its things, has a collector, and the
// collector finds nothing.
bool QuestStepNode::IsElsewhere(ELocationType here, Container& container) const {
    if (locationType == here) return false;
    if (!anywhere) return true;
    auto* things = IsDoneAtItsThings() ? GetEoiCollector<AEntitiesOfInterestCollector>() : nullptr;
    return things && things->GetAllEntities(container).empty();
}

// Follows a chain of speech until a step decides. A player in the Forest overtakes speech for Home
// if the next step is played in the Forest or showed the way out of Home. An ordinary task for
// another place ends the search with false, as does the end of the quest.
bool QuestStepNode::IsOvertaken(ELocationType here) const {
    if (IsPlayedIn(here)) return false;
    if (ShowsWayOut() || IsTask()) return ShowsWayOut();
    const QuestStepNode* next = Next();
    return next && (next->IsPlayedIn(here) || next->IsOvertaken(here));
}

// Goes back to the step's StartStepNode and on to the one after it. Null for the last step, where
// the output is a CompleteQuestNode and the cast fails.
QuestStepNode* QuestStepNode::Next() const {
    auto* start = input.First<StartStepNode>();
    auto* next = start ? dynamic_cast<StartStepNode*>(start->OutputNode()) : nullptr;
    auto steps = next ? next->Children() : std::vector<QuestStepNode*>();
    return steps.empty() ? nullptr : steps.front();
}

bool HasOnlySpeechLeft(const std::vector<QuestStepNode*>& steps, int done) {
    auto isTask = [](const QuestStepNode* step) { return step->IsTask(); };
    auto isDue = [&](const QuestStepNode* step) { return isTask(step) && step->index > done; };
    // The first test is needed because none_of is also true for a quest of speech alone. With
    // tasks 0 and 2 and speech 3, the result is false for done = 1 and true for done = 2.
    return std::ranges::any_of(steps, isTask) && std::ranges::none_of(steps, isDue);
}

std::optional<ELocationType> BeginsIn(const MissionGraph& mission, const IQuestNodeResolver& resolver) {
    auto* quest = dynamic_cast<QuestInfoNode*>(mission.FirstStartQuestInfo());
    auto steps = quest ? resolver.ResolveSteps(*quest) : std::vector<QuestStepNode*>();
    if (steps.empty()) return {};
    return (*std::ranges::min_element(steps, {}, &QuestStepNode::index))->locationType;
}

MarkerInfo MarkerProperty::InfoFor(const QuestEntity& quest) const {
    MarkerInfo info(type);
    info.Sprite = sprite;
    info.Offset = offset;
    info.ObjectType = objectType.Get();
    info.QuestUid = quest.uid();
    return info;
}

/// Adds an action that may fail, as the thing that it is about may be in another location.
static void FillIfThere(TreeBuilder& tree, QuestEntity& quest, IQuestTaskBuildersLibrary& builders, GraphNode& action) {
    tree.ReturnSuccess();
    builders.Fill(tree, quest, action);
    tree.End();
}

void StartStepNode::Fill(TreeBuilder& tree, QuestEntity& quest, Lazy<IQuestTaskBuildersLibrary> builders) {
    auto steps = Children();
    if (steps.empty()) return Log::Error("[StartStepNode] Children is empty");
    if (steps.size() > 1)
        throw std::invalid_argument(Format("StartStepNode children.Count should be 1, found: {0}", steps.size()));
    QuestStepNode& step = *steps[0];
    // With StepIndex 1, step 2 is still due and is added in full. With 2 or more it is finished,
    // and only its lasting actions follow, each of which may fail.
    if (quest.questStep().StepIndex < step.index) return builders->Fill(tree, quest, step);
    auto again = [&](const auto& actions) {
        for (auto* action : actions)
            if (action->Lasts()) FillIfThere(tree, quest, *builders, *action);
    };
    again(step.PreActions());
    again(step.PostActions());
    tree.Once("Keep scene changes", [&quest] { QuestParams::StepIsDone(quest); });
}

void CompleteQuestNode::Fill(TreeBuilder& tree, QuestEntity& quest, QuestContext& quests,
                             QuestActionContext& questAction, MissionActionContext& missionAction) {
    tree.Once("CompleteQuest", [this, &quest, &quests, &questAction, &missionAction] {
        questAction.CreateEntity().AddCompleteQuest(quest.uid());
        if (auto* next = output.First<QuestInfoNode>()) {
            // If the mission has no quest with that index, nothing is started. The field
            // startGraph is only looked at when no quest is connected to the output.
            if (auto* following = QuestExtensions::GetQuestByIndex(quests, quest.inMission().MissionId, next->index))
                questAction.CreateEntity().AddStartQuest(following->uid());
        } else if (startGraph) {
            auto& command = missionAction.CreateEntity();
            command.AddCreateMission(*startGraph);
            command.isActivateWhenCreated(true);
        }
    });
}

// Opens a decorator and a sequence, which both ways out have to close with two End calls. The
// tasks refer to this builder and to the step, so both must outlive the tree.
void QuestStepNode::ATaskBuilder::FillStep(TreeBuilder& tree, QuestEntity& quest, QuestStepNode& step,
                                           const std::function<void()>& fillBody) {
    EMissionType missionType = missions_.GetMissionType(quest.inMission().MissionId);
    /// When the player first saw the step as a task: in an earlier tree, or just now. `wasDone`: it was done already.
    struct Seen {
        bool before = false, justNow = true, wasDone = false;
    };
    auto seen = std::make_shared<Seen>();
    // Each load, each trip and each return from the diary creates another tree. If the quest has run before, the player
    // has already seen its next task.
    seen->before = quest.questStatus() != EQuestStatus::Created && quest.questStep().StepIndex + 1 == step.index;
    auto complete = [this, &quest, &step, missionType, seen] {
        const QuestStepNode* speech = seen->wasDone ? step.Next() : nullptr;
        bool isSpeechLate = speech && speech->IsOfTheMoment();
        // If step 4 was done before the quest asked for it and step 5 is speech about that moment,
        // the quest moves to 5 at once and the speech is passed over. The signal below still
        // reports 4.
        quest.ReplaceQuestStep(isSpeechLate ? speech->index : step.index);
        // Must go now: a scene left over would keep the next step from testing its unlessRead on
        // its first tick.
        if (quest.hasStepScene()) quest.RemoveStepScene();
        QuestParams::StepIsDone(quest);
        bus_.Fire(SignalQuestStepComplete{quest.index(), quest.inMission().MissionId, missionType, step.index});
        action_.CreateEntity().isSaveGame(true);
    };
    // The tree may start again after a failure, but finished steps stay done.
    tree.Decorator(Format("Step {0}", step.index),
                   [this, &quest, &step, complete, seen, hasBegun = false](TreeTask& branch) mutable {
                       if (quest.questStep().StepIndex >= step.index) return ETaskStatus::Success;
                       // True only on the first tick of this tree. The flag hasBegun stays set
                       // when the tree starts again, so a note that is read later does not cut the
                       // step short.
                       seen->justNow = !std::exchange(hasBegun, true);
                       if (!seen->justNow || quest.hasStepScene() || !IsRead(step.unlessRead)) return branch.Tick();
                       seen->wasDone = !seen->before;
                       complete();
                       return ETaskStatus::Success;
                   });
    tree.Sequence();
    auto place = location_.Value(); // null on a trip; another tree is created when a location has loaded
    if (place && quest.hasStepScene() && quest.stepScene().StepIndex == step.index) FillRestOfScene(tree, quest, step);
    else if (place && step.IsPlayedIn(place->LocationType())) {
        auto& builders = *builders_;
        for (auto* before : step.PreActions()) builders.Fill(tree, quest, *before);
        fillBody();
        // Still the branch's first tick only if the body had nothing to wait for. A step seen in
        // an earlier tree does not count, as the player may have done it since then.
        tree.Once("Was it done before", [seen] { seen->wasDone = seen->justNow && !seen->before; });
        QuestScene scene{.StepIndex = step.index};
        for (auto* after : step.PostActions()) {
            // Recorded before each action with the number of those already finished: 0, then 1,
            // then 2. If the player leaves during the second, 1 is kept, and FillRestOfScene adds
            // the second again.
            tree.Once("Scene", [&quest, scene] { quest.ReplaceStepScene(scene); });
            builders.Fill(tree, quest, *after);
            scene.ActionsDone++;
        }
    } else if (!place || !step.IsOvertaken(place->LocationType())) {
        // Never true, so the quest waits here until another tree is created. An overtaken step
        // gets neither a body nor this wait, and goes straight to its completion.
        tree.Until("Wrong location", [] { return false; }).End().End();
        return;
    }
    tree.Once(Format("Complete step {0}", step.index), complete);
    tree.End().End();
}

/// If the player left in the middle of the actions after a step, the step is done. The remaining actions run now.
void QuestStepNode::ATaskBuilder::FillRestOfScene(TreeBuilder& tree, QuestEntity& quest, QuestStepNode& step) {
    for (auto* before : step.PreActions())
        if (before->Lasts()) FillIfThere(tree, quest, *builders_, *before);
    int done = quest.stepScene().ActionsDone;
    QuestScene scene{.StepIndex = step.index};
    for (auto* after : step.PostActions()) {
        // With done = 1 and three actions, the first is repeated only if it lasts, and the others
        // run unless they are only to watch. The count is raised before the capture below, so
        // after the second action the scene says 2.
        bool isPlayed = scene.ActionsDone++ < done;
        if (isPlayed ? !after->Lasts() : after->IsOnlyToWatch()) continue;
        FillIfThere(tree, quest, *builders_, *after);
        if (!isPlayed) tree.Once("Scene", [&quest, scene] { quest.ReplaceStepScene(scene); });
    }
}

// False if the name is empty or if the object, its view or the linked entity is missing, so in
// those cases the step is played.
bool QuestStepNode::ATaskBuilder::IsRead(const std::string& note) const {
    SceneObject* object = note.empty() ? nullptr : scenes_.FindObject(note);
    auto* view = object ? object->Get<LinkableView>() : nullptr;
    return view && view->LinkedEntity() && view->LinkedEntity()->isInspected();
}

namespace {

/// Adds another mission. The player starts it at any time, or it begins when this one ends.
struct StartMissionStepNode final : QuestStepNode {
    std::optional<EMissionId> startGraph;
    DERIVED_FIELDS(StartMissionStepNode, QuestStepNode, startGraph)
    void FillBody(TreeBuilder& tree, QuestEntity&, MissionActionContext& missionAction) {
        if (!startGraph) return Log::Error("[StartMissionStepNode] Next graph is null");
        tree.Once(Format("Start mission {0}", *startGraph),
                  [this, &missionAction] { missionAction.CreateEntity().AddCreateMission(*startGraph); });
    }
};
REGISTER_QUEST_NODE(StartMissionStepNode)

// Old types of quests. They are only here so that graphs that contain them can be read.

struct EnterLocationQb final : QuestInfoNode {};
REGISTER_NODE(EnterLocationQb)

struct OpenNearestDropContainerWithItemsQb final : QuestInfoNode {
    std::vector<EObjectType> objectTypes;
    DERIVED_FIELDS(OpenNearestDropContainerWithItemsQb, QuestInfoNode, objectTypes)
};
REGISTER_NODE(OpenNearestDropContainerWithItemsQb)

// Values for the ports of other nodes.

struct ObjectTypeNode final : GraphNode {
    // A step reads this through a port, as EquipItemStepNode does with its itemToEquip.
    EObjectType value{};
    OutPort output;
    FIELDS(ObjectTypeNode, value, output)
    std::any Value(const Port&) const override { return value; }
};
REGISTER_NODE(ObjectTypeNode)

struct LocationTypeNode final : GraphNode {
    ELocationType value{};
    OutPort output;
    FIELDS(LocationTypeNode, value, output)
    std::any Value(const Port&) const override { return value; }
};
REGISTER_NODE(LocationTypeNode)

/// A comment for readers of the graph. It has no effect.
struct LocationProperty final : APropertyNode {
    std::string locationName;
    FIELDS(LocationProperty, locationName)
};
REGISTER_NODE(LocationProperty)

// Numbers for the `totalProgress` of a quest: the sum of one, two or three values.

struct ProgressPropertyOneOutput final : APropertyNode {
    int val1 = 0;
    OutPort output;
    FIELDS(ProgressPropertyOneOutput, val1, output)
    std::any Value(const Port&) const override { return val1; }
};
REGISTER_NODE(ProgressPropertyOneOutput)

struct ProgressPropertyTwoOutputs final : APropertyNode {
    // A field that the graph leaves out counts as 0, so val1 = 2 alone gives 2.
    int val1 = 0, val2 = 0;
    OutPort output;
    FIELDS(ProgressPropertyTwoOutputs, val1, val2, output)
    std::any Value(const Port&) const override { return val1 + val2; }
};
REGISTER_NODE(ProgressPropertyTwoOutputs)

struct ProgressPropertyThreeOutputs final : APropertyNode {
    int val1 = 0, val2 = 0, val3 = 0;
    OutPort output;
    FIELDS(ProgressPropertyThreeOutputs, val1, val2, val3, output)
    std::any Value(const Port&) const override { return val1 + val2 + val3; }
};
REGISTER_NODE(ProgressPropertyThreeOutputs)

} // namespace

REGISTER_QUEST_NODE(QuestInfoNode)
REGISTER_QUEST_NODE(StartStepNode)
REGISTER_QUEST_NODE(CompleteQuestNode)
REGISTER_NODE(MarkerProperty)
