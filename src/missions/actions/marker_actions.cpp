// Shows the player where to go: markers on the screen, and an arrow in the world.
#include "engine/container/container.h"
#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "engine/tween/scene_tweens.h"
#include "missions/actions/quest_params.h"
#include "missions/mission_entities.h"
#include "missions/steps/entities_of_interest.h"
#include "missions/steps/point_steps.h"
#include "model/components/marker_info.h"
#include "model/game.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"

namespace {

/// Returns the marker of the action's step. Throws if it has none.
MarkerInfo MarkerOf(const GraphNode& action, const QuestStepNode* step, const QuestEntity& quest) {
    // A missing step and a step without the property both end as null here, so one check covers
    // both. The property itself is only a description; the marker is worked out from it for the
    // given quest.
    auto* marker = step ? step->GetProperty<MarkerProperty>() : nullptr;
    if (!marker)
        throw std::invalid_argument(
            Format("[TaskBuilder] {0}, markerProperty of quest step cannot be null.", action.Kind()));
    return marker->InfoFor(quest);
}

// --- markers ---

struct SetMarkerToAllQuestItemsPreSa final : APreStepAction {
    std::string TaskName() const override { return "SetMarkerToAllQuestItems"; }
    void Run(QuestEntity& quest, Container& container) {
        // Fetched before the loop for two reasons: a step without a marker throws before any
        // entity is marked, and a null step is caught before the loop dereferences it.
        MarkerInfo marker = MarkerOf(*this, Step(), quest);
        // An entity that two collectors both return is marked twice with the same marker, which is
        // why the marker is replaced rather than added.
        for (auto* collector : Step()->entitiesOfInterest.All<AEntitiesOfInterestCollector>())
            for (GameEntity* entity : collector->GetAllEntities(container)) entity->ReplaceMarked(marker);
    }
};
REGISTER_QUEST_NODE(SetMarkerToAllQuestItemsPreSa)

struct RemoveMarkerFromAllQuestItemsPostSa final : APostStepAction {
    std::string TaskName() const override { return "RemoveMarkerFromAllQuestItems"; }
    void Run(QuestEntity& quest, GameContext& game) {
        // The result is not used. The call is here for its exception: a step without a marker
        // fails before any marker is removed.
        MarkerOf(*this, Step(), quest);
        // Goes by the quest's uid and not by the step's collectors, so it does not matter what
        // those would return by now.
        QuestExtensions::RemoveMarkers(game, quest.uid());
    }
};
REGISTER_QUEST_NODE(RemoveMarkerFromAllQuestItemsPostSa)

struct SetMarkerToPointPreSa final : APreStepAction {
    bool Run(QuestEntity& quest, GameContext& game, ILocationViewHolder& location) {
        // The cast gives null for a missing step as well as for another kind of step, and the
        // action then fails without having created anything.
        auto* step = dynamic_cast<ReachPointStepNode*>(Step());
        if (!step) return false;
        GameEntity& created = GameExtensions::CreateEmptyMarker(game, step->point, MarkerOf(*this, step, quest),
                                                                location.Value()->LocationUid());
        // Keeps the uid and not the entity, because the marker may be gone by the time the
        // callback runs; the lookup then finds nothing and the callback does nothing. The context
        // is held by reference, so it must outlive the quest's params.
        QuestParams::Leave(quest, QuestParams::EmptyMarker, [&game, uid = created.uid()] {
            if (GameEntity* marker = game.GetEntityWithUid(uid)) marker->isDestroyed(true);
        });
        return true;
    }
};
REGISTER_QUEST_NODE(SetMarkerToPointPreSa)

struct RemoveMarkerFromPointPostSa final : APostStepAction {
    // Taking the entry out of the params is what runs the callback left by SetMarkerToPointPreSa.
    // Without such an entry nothing happens.
    void Run(QuestEntity& quest) { QuestParams::Remove(quest, QuestParams::EmptyMarker); }
};
REGISTER_QUEST_NODE(RemoveMarkerFromPointPostSa)

// --- the arrow ---

/// Shows the arrow above the first thing that the step is about.
struct ShowArrowOnObjectPreSa final : APreStepAction {
    // Added to the position of the entity, so it is in world axes and does not turn with the
    // entity.
    Vector3 offset;
    DERIVED_FIELDS(ShowArrowOnObjectPreSa, APreStepAction, offset)
    std::string TaskName() const override { return "ShowArrow"; }

    // Point is evaluated before the template is instantiated, so if it throws, no arrow is left in
    // the scene.
    void Run(QuestEntity& quest, Container& container) {
        SceneObject& arrow = container.InstantiateTemplate("effects/TutorialArrow_1", {.position = Point(container)});
        // The arrow bobs between its starting height and 0.3 above it: from a local y of 2 it
        // rises to 2.3 and comes back, until it is destroyed.
        constexpr float Height = 0.3f, Seconds = 0.5f;
        LocalMoveYTo(arrow.GetTransform(), arrow.GetTransform().LocalPosition().y + Height, Seconds)
            .BackAndForth(Tween::Forever);
        // The arrow may be destroyed by something else first, hence the reference and the test. If
        // the quest already has an arrow, Leave removes that one before it stores this one.
        QuestParams::Leave(quest, QuestParams::Arrow, [arrow = Ref(arrow)] {
            if (arrow) arrow->Destroy();
        });
    }

    // Throws if the step is missing or has no collector. A collector that finds no entities is no
    // error: the arrow then stands at the origin, without the offset.
    Vector3 Point(Container& container) const {
        auto* collector = Step() ? Step()->GetEoiCollector<AEntitiesOfInterestCollector>() : nullptr;
        if (!collector) throw std::invalid_argument("[ReachObjectStepNode] Collector is null");
        auto entities = collector->GetAllEntities(container);
        // With the first entity at (4, 0, 2) and an offset of (0, 1.5, 0), the arrow starts at (4,
        // 1.5, 2). The position is read once, so the arrow does not follow an entity that moves.
        return entities.empty() ? Vector3() : GameEntityExtensions::GetPosition(*entities.front()) + offset;
    }
};
REGISTER_QUEST_NODE(ShowArrowOnObjectPreSa)

struct DeleteArrowPostSa final : APostStepAction {
    // Does nothing if the quest has no arrow, so it may run after a step that showed none.
    void Run(QuestEntity& quest) { QuestParams::Remove(quest, QuestParams::Arrow); }
};
REGISTER_QUEST_NODE(DeleteArrowPostSa)

} // namespace
