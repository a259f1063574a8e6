// What the graph of a mission is written with: quests, their steps, and what is done before and after a step.
//
//     "wood": { "QuestInfoNode": { "rewards": [["Experience", "None", 20]], "output":
//         { "StartStepNode": { "children":
//             { "ObtainItemsOfSameTypeStepNode": { "index": 0, "locationType": "Forest", "objectType": "Plank",
//             "amount": 3,
//                 "preActions": [{ "ShowTooltipPreSa": { "priority": 1 } }],
//                 "postActions": [{ "HideTooltipPostSa": {} }] } },
//           "output": { "CompleteQuestNode": {} } } } } }
//
// A kind of step or action is a class with its fields and one function, which adds its task to the quest's tree and
// asks for the services that it needs, as a constructor does:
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
// An action is written in the same way, but its function is called `Fill`:
//
//     class TrainLockedPreSa final : public APreStepAction {
//     public:
//         bool locked = false;
//         DERIVED_FIELDS(TrainLockedPreSa, APreStepAction, locked)
//         void Fill(TreeBuilder& tree, QuestEntity&, GameContext& game) {
//             tree.Once("TrainLockedPreSa", [this, &game] { game.locomotiveEntity()->isLocked(locked); });
//         }
//     };
//
// The node and the quest outlive the tree, so tasks may keep them; what else a task has to
// remember is made in that function.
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
class IQuestNodeResolver;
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
    OutPort children; // its step
    DERIVED_FIELDS(StartStepNode, AQuestNode, children)

    std::vector<QuestStepNode*> Children() const;
    /// Of a step that was done before, only what lasts is done again.
    void Fill(TreeBuilder& tree, QuestEntity& quest, Lazy<IQuestTaskBuildersLibrary> builders);
};

/// Its output may lead to the next quest.
class CompleteQuestNode final : public AQuestNode {
public:
    std::optional<EMissionId> startGraph; // or to the next mission
    DERIVED_FIELDS(CompleteQuestNode, AQuestNode, startGraph)

    void Fill(TreeBuilder& tree, QuestEntity& quest, QuestContext& quests, QuestActionContext& questAction,
              MissionActionContext& missionAction);
};

// --- steps, and what hangs on them ---

class AStepAction : public GraphNode {
public:
    /// Whether it changes what stands in the scene, which is not saved: who comes back finds it as he left it.
    virtual bool Lasts() const { return false; }
    /// Whoever has left meanwhile has missed it.
    virtual bool IsOnlyToWatch() const { return false; }
};

/// Prepares a step; the lower its priority, the earlier.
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
    int index = 0;                // rises along the quest
    ELocationType locationType{}; // where it is played
    bool anywhere = false;        // or wherever the player is, as long as that has what it needs
    std::string unlessRead;       // a note or a box to which it leads: who knows that needs no way there
    InPort input, properties, entitiesOfInterest, preActions;
    OutPort postActions;
    FIELDS(QuestStepNode, index, locationType, anywhere, unlessRead, input, properties, entitiesOfInterest, preActions,
           postActions)

    std::vector<APreStepAction*> PreActions() const;
    std::vector<APostStepAction*> PostActions() const { return postActions.All<APostStepAction>(); }
    bool IsPlayedIn(ELocationType here) const { return anywhere || locationType == here; }
    /// Whether the player has to travel for it: also if it is played anywhere, but nothing that it is about is here.
    bool IsElsewhere(ELocationType here, Container& container) const;
    /// Whether its title says what to do.
    virtual bool IsTask() const { return true; }
    /// Whether it only shows the way out of its location: whoever has left that needs it no more.
    virtual bool ShowsWayOut() const { return false; }
    /// Whether the player has to eat, drink or apply such a thing.
    virtual bool IsToUse(EObjectType /*type*/) const { return false; }
    /// Whether it speaks of what was just done: who did that before he was asked to has nothing to hear.
    virtual bool IsOfTheMoment() const { return false; }
    /// Whether the train does the rest as soon as it rolls.
    virtual bool IsDoneByTrain() const { return false; }
    /// Whether it is done at what it is about. Else that only carries the marker, and is no reason to travel.
    virtual bool IsDoneAtItsThings() const { return true; }
    /// What the player may not see that it lacks; empty if its title says all.
    virtual std::string StillMissing(Container& /*container*/) const { return {}; }
    /// What he has to bring. The screen tells how to come by what he lacks.
    virtual std::vector<ItemVo> ToBring() const { return {}; }
    /// Whether it is done by being here: a way out, or words before one or before what is done here.
    bool IsOvertaken(ELocationType here) const;
    /// Of its quest. Null if it is the last one.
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

    /// Puts the actions before and after the body of the step, and notes that it is done. Elsewhere than at its place
    /// the quest waits.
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

/// Whether a quest has come to its last words: of its steps up to `done` at least one was a task, and no other follows.
bool HasOnlyWordsLeft(const std::vector<QuestStepNode*>& steps, int done);

/// Where its first step is played.
std::optional<ELocationType> BeginsIn(const MissionGraph& mission, const IQuestNodeResolver& resolver);

/// For steps that stay done: what held once holds for the tree's life, also when the quest begins again with its first
/// step.
inline std::function<bool()> Latched(std::function<bool()> holds) {
    return [holds = std::move(holds), held = false]() mutable { return held = held || holds(); };
}

// --- properties and values for the ports of others ---

class APropertyNode : public GraphNode {};

/// A marker for what the step is about.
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
