// Quests change the scene of a location. An action fails if its object is missing. Changes by the actions after a step
// are undone if the quest stops before the last of these actions. For example, a character who has stepped outside does
// not stay there.
#include "environment/hour.h"
#include "missions/actions/quest_params.h"
#include "missions/actions/scene_lookup.h"
#include "missions/steps/quest_nodes.h"

namespace {

template <class Action>
void PutRightIfLeft(QuestEntity& quest, std::function<void()> putRight) {
    if constexpr (std::is_base_of_v<APostStepAction, Action>) QuestParams::PutRightIfLeft(quest, std::move(putRight));
}

/// Also finds inactive objects, or nothing could be switched on.
template <class Action>
class ChangeObjectActive : public Action {
public:
    std::string objectName;
    bool active = false;
    DERIVED_FIELDS(ChangeObjectActive, Action, (objectName, Required()), active)
    bool Lasts() const override { return true; }

    bool Run(QuestEntity& quest, Scenes& scenes) {
        SceneObject* object = scenes.FindObject(objectName);
        if (!object) object = scenes.FindObject(objectName, true);
        if (!object) return false;
        PutRightIfLeft<Action>(quest, [object = Ref<SceneObject>(object), was = object->ActiveSelf()] {
            if (object) object->SetActive(was);
        });
        object->SetActive(active);
        return true;
    }
};
struct ChangeObjectActivePreSa final : ChangeObjectActive<APreStepAction> {};
REGISTER_QUEST_NODE(ChangeObjectActivePreSa)
struct ChangeObjectActivePostSa final : ChangeObjectActive<APostStepAction> {};
REGISTER_QUEST_NODE(ChangeObjectActivePostSa)

/// Gives the player time to see the effect of another action.
struct WaitPostSa final : APostStepAction {
    float seconds = 0;
    DERIVED_FIELDS(WaitPostSa, APostStepAction, seconds)
    bool IsOnlyToWatch() const override { return true; }

    void Fill(TreeBuilder& tree, QuestEntity&) { tree.Wait("WaitPostSa", seconds); }
};
REGISTER_QUEST_NODE(WaitPostSa)

/// Moves the clock forward, for example while the player sits with friends, or so that a scene is not in the dark.
struct SetHourPostSa final : APostStepAction {
    float hour = 0;
    DERIVED_FIELDS(SetHourPostSa, APostStepAction, (hour, Required()))

    void Run(QuestEntity&, EnvironmentContext& environment) { SetHour(*environment.environmentEntity(), hour); }
};
REGISTER_QUEST_NODE(SetHourPostSa)

template <class Action>
class SetObjectLayer : public Action {
public:
    std::string objectName;
    std::string layerMask; // the layer's name
    DERIVED_FIELDS(SetObjectLayer, Action, (objectName, Required()), (layerMask, Required()))
    bool Lasts() const override { return true; }

    bool Run(QuestEntity& quest, Scenes& scenes) {
        SceneObject* object = scenes.FindObject(objectName);
        int layer = Layers::ByName(layerMask);
        if (!object || layer < 0) return false;
        PutRightIfLeft<Action>(quest, [object = Ref<SceneObject>(object), was = object->Layer()] {
            if (object) object->Layer(was);
        });
        object->Layer(layer);
        return true;
    }
};
struct SetObjectLayerPreSa final : SetObjectLayer<APreStepAction> {};
REGISTER_QUEST_NODE(SetObjectLayerPreSa)
struct SetObjectLayerPostSa final : SetObjectLayer<APostStepAction> {};
REGISTER_QUEST_NODE(SetObjectLayerPostSa)

template <class Action>
class SetObjectPosition : public Action {
public:
    std::string objectName;
    Vector3 positon;
    bool global = false; // if false, the position is relative to the parent
    DERIVED_FIELDS(SetObjectPosition, Action, (objectName, Required()), positon, global)
    bool Lasts() const override { return true; }

    bool Run(QuestEntity& quest, Scenes& scenes) {
        auto* object = FindNamed<Transform>(scenes, objectName);
        if (!object) return false;
        PutRightIfLeft<Action>(quest, [object = Ref<Transform>(object), was = object->LocalPosition()] {
            if (object) object->LocalPosition(was);
        });
        if (global) object->Position(positon);
        else object->LocalPosition(positon);
        return true;
    }
};
struct SetObjectPositionPreSa final : SetObjectPosition<APreStepAction> {};
REGISTER_QUEST_NODE(SetObjectPositionPreSa)
struct SetObjectPositionPostSa final : SetObjectPosition<APostStepAction> {};
REGISTER_QUEST_NODE(SetObjectPositionPostSa)

struct MakeObjectAsChildOfAnotherPreSa final : APreStepAction {
    std::string objectName, parentName;
    DERIVED_FIELDS(MakeObjectAsChildOfAnotherPreSa, APreStepAction, (objectName, Required()), (parentName, Required()))
    bool Lasts() const override { return true; }

    bool Run(QuestEntity&, Scenes& scenes) {
        auto* object = FindNamed<Transform>(scenes, objectName);
        auto* parent = FindNamed<Transform>(scenes, parentName);
        if (object && parent) object->Parent(parent);
        return object && parent;
    }
};
REGISTER_QUEST_NODE(MakeObjectAsChildOfAnotherPreSa)

} // namespace
