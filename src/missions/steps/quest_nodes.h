// The nodes of a mission's graph: quests, their steps, and the actions before and after a step.
//
//     "wood": { "QuestInfoNode": { "rewards": [["Experience", "None", 20]], "output":
//         { "StartStepNode": { "children":
//             { "ObtainItemsOfSameTypeStepNode": { "index": 0, "locationType": "Forest", "objectType": "Plank",
//             "amount": 3,
//                 "preActions": [{ "ShowTooltipPreSa": { "priority": 1 } }],
//                 "postActions": [{ "HideTooltipPostSa": {} }] } },
//           "output": { "CompleteQuestNode": {} } } } } }
//
// A type of step or action is a class with its fields and one function. The function adds a task to the quest's tree,
// and its parameters are the services that it needs, as in a constructor:
//
//     class JumpStepNode final : public QuestStepNode {
//     public:
//         DERIVED_FIELDS(JumpStepNode, QuestStepNode)
//         void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
//             tree.Until("JumpStepNode", [&game] { return game.playerEntity()->hasJumpTime(); });
//         }
//     };
//     REGISTER_QUEST_NODE(JumpStepNode)
//
// An action is done at once by its function `Run`. If it can fail, let it return a bool: false starts the quest's tree
// again.
//
//     class TrainLockedPreSa final : public APreStepAction {
//     public:
//         bool locked = false;
//         DERIVED_FIELDS(TrainLockedPreSa, APreStepAction, locked)
//         void Run(QuestEntity&, GameContext& game) { game.locomotiveEntity()->isLocked(locked); }
//     };
//
// An action that has to wait, or to look up something when the quest begins, adds its task itself. Its function has the
// parameters of `FillBody`, and is called `Fill`.
//
// The node and the quest outlive the tree, so tasks may keep references to them. Create everything else that a task has
// to remember in the function that adds the task.
#pragma once

#include "engine/data/text.h"
#include "engine/graph/graph.h"
#include "engine/tree/tree_builder.h"
#include "items/icons.h"
#include "missions/mission_graph.h"
#include "missions/steps/task_builder.h"
#include "model/records/items.h"
#include "model/records/marker_info.h"

class ActionContext;
class ILocationViewHolder;
struct IQuestNodeResolver;
class MissionActionContext;
class QuestActionContext;
class QuestContext;
class Scenes;
class SignalBus;

// --- the chain of a quest ---

class AQuestNode : public GraphNode {
public:
    InPort input;
    OutPort output;
    FIELDS(AQuestNode, input, output)

    AQuestNode* OutputNode() const { return output.First<AQuestNode>(); }
};

class QuestInfoNode : public AQuestNode {
public:
    int index = 0; // of the quest in its mission
    std::vector<RewardVo> rewards;
    InPort totalProgress;
    DERIVED_FIELDS(QuestInfoNode, AQuestNode, index, rewards, totalProgress)

    int TotalProgress() const { return totalProgress.Value(1); }
    void Fill(TreeBuilder&, QuestEntity&) {}
};

class QuestStepNode;

class StartStepNode final : public AQuestNode {
public:
    OutPort children; // the step
    DERIVED_FIELDS(StartStepNode, AQuestNode, children)

    std::vector<QuestStepNode*> Children() const;
    /// If the step was done before, only its lasting actions are repeated.
    void Fill(TreeBuilder& tree, QuestEntity& quest, Lazy<IQuestTaskBuildersLibrary> builders);
};

/// The end of a quest. The output may lead to the next quest.
class CompleteQuestNode final : public AQuestNode {
public:
    std::optional<EMissionId> startGraph; // the next mission, if it begins here
    DERIVED_FIELDS(CompleteQuestNode, AQuestNode, startGraph)

    void Fill(TreeBuilder& tree, QuestEntity& quest, QuestContext& quests, QuestActionContext& questAction,
              MissionActionContext& missionAction);
};

// --- steps and their actions ---

class AStepAction : public GraphNode {
public:
    /// The name of the action's task, if the action has a `Run`.
    virtual std::string TaskName() const { return std::string(Kind()); }
    /// Whether the action changes the scene. Scenes are not saved, so such changes are repeated when the player comes
    /// back.
    virtual bool Lasts() const { return false; }
    /// Whether the action can be left out if the player has left the location in the meantime.
    virtual bool IsOnlyToWatch() const { return false; }
};

/// Runs before a step. Actions with a lower priority run first.
class APreStepAction : public AStepAction {
public:
    int priority = 0;
    OutPort output;
    FIELDS(APreStepAction, priority, output)

    QuestStepNode* Step() const;
};

class APostStepAction : public AStepAction {
public:
    InPort input;
    FIELDS(APostStepAction, input)

    QuestStepNode* Step() const;
};

class QuestStepNode : public GraphNode {
public:
    int index = 0;                // increases along the quest
    ELocationType locationType{}; // the location of the step
    bool anywhere = false;        // can be done in any location that has what the step needs
    std::string unlessRead;       // a note or box to which the step leads; skips the step if it was read or searched
    InPort input, properties, entitiesOfInterest, preActions;
    OutPort postActions;
    FIELDS(QuestStepNode, index, locationType, anywhere, unlessRead, input, properties, entitiesOfInterest, preActions,
           postActions)

    std::vector<APreStepAction*> PreActions() const;
    std::vector<APostStepAction*> PostActions() const { return postActions.All<APostStepAction>(); }
    bool IsPlayedIn(ELocationType here) const { return anywhere || locationType == here; }
    /// Whether the player has to travel for the step. For a step that can be done anywhere: whether nothing that the
    /// step is about is in this location.
    bool IsElsewhere(ELocationType here, Container& container) const;
    /// Whether the step's title tells the player what to do.
    virtual bool IsTask() const { return true; }
    /// Whether the step only shows the way out of its location, so that it is done when the player has left.
    virtual bool ShowsWayOut() const { return false; }
    /// Whether the player has to eat, drink or apply an item of that type.
    virtual bool IsToUse(EObjectType /*type*/) const { return false; }
    /// Whether the step is a comment on what the player has just done. It is skipped if they had done that before the
    /// quest asked for it.
    virtual bool IsOfTheMoment() const { return false; }
    /// Whether the train does the rest once it is moving.
    virtual bool IsDoneByTrain() const { return false; }
    /// Whether the player has to go to the objects of the step (`entitiesOfInterest`). If not, these objects only carry
    /// the marker.
    virtual bool IsDoneAtItsThings() const { return true; }
    /// Returns what is still missing, if the player might overlook it. Empty if the title says it all.
    virtual std::string StillMissing(Container& /*container*/) const { return {}; }
    /// Returns the items that the player has to bring. The screen shows where to get the missing ones.
    virtual std::vector<ItemVo> ToBring() const { return {}; }
    /// Whether the step is done because the player is in this location. This is true of steps that showed the way here,
    /// and of speech before such a step or before a step that is played here.
    bool IsOvertaken(ELocationType here) const;
    QuestStepNode* Next() const;
    /// Null if no such node is connected.
    template <class T>
    T* GetProperty() const {
        return properties.First<T>();
    }
    template <class T>
    T* GetEoiCollector() const {
        return entitiesOfInterest.First<T>();
    }

    /// Adds the actions before and after the body of the step, and records that it is done. The quest waits while the
    /// player is in another location.
    class ATaskBuilder;
};

class QuestStepNode::ATaskBuilder : public IQuestNodeTaskBuilder {
protected:
    void FillStep(TreeBuilder& tree, QuestEntity& quest, QuestStepNode& step, const std::function<void()>& fillBody);

private:
    void FillRestOfScene(TreeBuilder& tree, QuestEntity& quest, QuestStepNode& step);
    bool IsRead(const std::string& note) const;

    ActionContext& action_ = Need();
    Scenes& scenes_ = Need();
    ILocationViewHolder& location_ = Need();
    IMissionGraphBase& missions_ = Need();
    SignalBus& bus_ = Need();
    Lazy<IQuestTaskBuildersLibrary> builders_ = Need();
};

/// Whether only speech follows after the step `done`, and no task. False for a quest that has no task at all.
bool HasOnlySpeechLeft(const std::vector<QuestStepNode*>& steps, int done);

/// Returns the location of the mission's first step.
std::optional<ELocationType> BeginsIn(const MissionGraph& mission, const IQuestNodeResolver& resolver);

/// Returns a condition that stays true for the life of the tree once it has been true. For steps that stay done, even
/// if the quest starts again from its first step.
inline std::function<bool()> Latched(std::function<bool()> holds) {
    return [holds = std::move(holds), held = false]() mutable { return held = held || holds(); };
}

// --- properties, and values for the ports of other nodes ---

class APropertyNode : public GraphNode {};

/// The marker for the thing that the step is about.
class MarkerProperty final : public APropertyNode {
public:
    InValue<EObjectType> objectType;
    EMarkerType type{};
    std::shared_ptr<const Sprite> sprite;
    Vector3 offset;
    OutPort output;
    FIELDS(MarkerProperty, objectType, type, sprite, offset, output)

    MarkerInfo InfoFor(const QuestEntity& quest) const;
};
