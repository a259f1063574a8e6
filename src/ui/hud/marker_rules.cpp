// Creates and removes markers, and decides what they show.
#include "ui/hud/marker_rules.h"
#include "model/records/object_type.h"
#include "model/systems/command_system.h"

#include "engine/ecs/reactive_system.h"
#include "engine/physics/collider.h"
#include "interaction/interact_parameters.h"
#include "items/containers.h"
#include "items/icons.h"
#include "model/action.h"
#include "model/components/marker_info.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/marker.h"
#include "model/records/marker_types.h"
#include "model/systems/uid_generator.h"
#include "world/linkable.h"
#include "world/screen_positions.h"

// Keeps markers in step with the game entities that own them, with the owner's Uid as the link
// between the two sides. Systems that react to a change on a game entity create, update or flag
// its markers. Those built on ANewMarkerSystem then react to the new marker's owner and give the
// marker a view, a distance or a sprite. Others carry out visibility commands and taps, and two
// run every frame to drop markers whose owner is gone and to take offsets from views. Removal here
// only sets the Destroyed flag, and MarkersOf skips flagged markers.
REGISTER_COMPONENT(MarkerOffsetComponent)

MarkerEntity& MarkerExtensions::CreateMarker(MarkerContext& context, const MarkerInfo& info, Uid owner) {
    // The systems for new markers trigger on the owner and read the marker type without checking
    // that it is there, so a marker needs both.
    MarkerEntity& marker = context.CreateEntity();
    marker.AddUid(UidGenerator::Next());
    marker.AddOwner(owner);
    marker.AddFade(1);
    marker.AddPosition({});
    marker.AddDirection({});
    marker.AddMarkerType(info.Type);
    MarkerEntityExtensions::UpdateComponents(marker, info);
    marker.AddVisibilityType(EMarkerVisibilityType::AlwaysOnScreen);
    marker.isVisible(true);
    return marker;
}

// Each optional component is either replaced or removed, so nothing from an earlier description is
// left over. Example: a marker with an offset gets an info without one but with QuestUid 99; the
// offset goes and InQuest becomes 99. Removals are guarded because a new marker has none of these
// components yet. The marker type is not touched.
void MarkerEntityExtensions::UpdateComponents(MarkerEntity& marker, const MarkerInfo& info) {
    if (info.Sprite) marker.ReplaceSprite(info.Sprite);
    else if (marker.hasSprite()) marker.RemoveSprite();
    if (info.Offset) marker.ReplaceOffset(*info.Offset);
    else if (marker.hasOffset()) marker.RemoveOffset();
    if (info.ObjectType != EObjectType::None) marker.ReplaceObjectType(info.ObjectType);
    else if (marker.hasObjectType()) marker.RemoveObjectType();
    if (info.QuestUid) marker.ReplaceInQuest(*info.QuestUid);
    else if (marker.hasInQuest()) marker.RemoveInQuest();
}

Vector3 MarkerEntityExtensions::GetOffset(const MarkerEntity& marker) {
    return marker.hasOffset() ? marker.offset() : Vector3();
}

namespace {

/// An object can have two markers: one because it is marked, another because the player can use it. They are
/// independent of each other.
std::vector<MarkerEntity*> MarkersOf(const MarkerContext& context, Uid owner, bool interactable) {
    // A separate list lets callers change the markers while they walk it. Without the check for
    // destroyed ones, an object marked again after a removal could update a marker that is about
    // to go instead of getting a new one.
    std::vector<MarkerEntity*> markers;
    for (MarkerEntity* marker : context.GetEntitiesWithOwner(owner))
        if (!marker->isDestroyed() && (marker->markerType() == EMarkerType::Interactable) == interactable)
            markers.push_back(marker);
    return markers;
}

/// Creates a marker for each marked object, or updates the marker that its `Uid` already has.
struct AddMarkerSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        // Fires whichever of the two components comes last. Replacing Marked fires it too, which
        // is how a changed description reaches the marker.
        return GameMatcher::AllOf(GameMatcher::Marked(), GameMatcher::Uid()).Added();
    }
    void ExecuteOne(GameEntity& object) override {
        const MarkerInfo& info = object.marked().Info;
        auto markers = MarkersOf(marker_, object.uid(), false);
        for (MarkerEntity* marker : markers) MarkerEntityExtensions::UpdateComponents(*marker, info);
        if (markers.empty()) MarkerExtensions::CreateMarker(marker_, info, object.uid());
    }

    MarkerContext& marker_ = Need();
};
REGISTER_GAME_SYSTEM(AddMarkerSystem)

struct RemoveMarkerSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Marked().Removed(); }
    // Marked may have been set again since the trigger; then the marker stays. The Uid is needed
    // to look the markers up.
    bool Filter(const GameEntity& entity) const override { return !entity.hasMarked() && entity.hasUid(); }
    void ExecuteOne(GameEntity& object) override {
        for (MarkerEntity* marker : MarkersOf(marker_, object.uid(), false)) marker->isDestroyed(true);
    }

    MarkerContext& marker_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveMarkerSystem)

/// Marks usable objects nearby. The marker stays hidden until the player has looked at the object for a while.
struct CreateInteractableMarkerSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::NearbyPlayer().Added(); }
    bool Filter(const GameEntity& entity) const override {
        return entity.isNearbyPlayer() && entity.isCanBeInteracted() && !entity.isDestroyed() &&
               (entity.hasStation() || entity.isDropContainer() || entity.isFurniture()) &&
               !ContainerExtensions::IsKnownToBeEmpty(entity, container_, containerItem_);
    }
    void ExecuteOne(GameEntity& object) override {
        if (!MarkersOf(marker_, object.uid(), true).empty()) return; // it was marked on an earlier visit
        MarkerEntity& marker =
            MarkerExtensions::CreateMarker(marker_, MarkerInfo(EMarkerType::Interactable), object.uid());
        marker.AddInteractableType(object.isDropContainer() ? EInteractableType::Container
                                                            : EInteractableType::Station);
        // CreateMarker has already added AlwaysOnScreen, so this replaces the component instead of
        // adding it.
        marker.ReplaceVisibilityType(EMarkerVisibilityType::ShowClosestInFocusHideOverScreen);
        // Keeps SetMarkerVisibleSystem away from this marker, which could otherwise show it before
        // the player has looked long enough.
        marker.isControlVisibleManual(true);
        marker.isVisible(false);
        marker.ReplaceOffset(object.isDropContainer() ? ToMiddle(object) : Vector3::Up());
    }

    // Distance from the body's position to the centre of its collider. Example: a body at (2, 0,
    // 5) with bounds centred on (2, 0.5, 5) gives (0, 0.5, 0). If the link, view, transform or
    // collider is missing, the result is zero.
    static Vector3 ToMiddle(const GameEntity& object) {
        const Transform* body = object.hasLink() && object.link().View ? object.link().View->LinkTransform() : nullptr;
        const Collider* collider = body ? body->GetObject().Get<Collider>() : nullptr;
        return collider ? collider->Bounds().center - body->Position() : Vector3();
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    MarkerContext& marker_ = Need();
};
REGISTER_GAME_SYSTEM(CreateInteractableMarkerSystem)

// --- views and contents of new markers ---

class ANewMarkerSystem : public AEachReactiveSystem<MarkerEntity> {
protected:
    // UpdateComponents leaves the owner alone, so a changed description does not run these systems
    // again.
    Trigger GetTrigger() const final { return MarkerMatcher::Owner().Added(); }
    bool Filter(const MarkerEntity& entity) const final {
        return entity.hasOwner() && !entity.isDestroyed() && Concerns(entity);
    }
    virtual bool Concerns(const MarkerEntity& marker) const = 0;
};

struct MarkerInstantiateSystem final : ANewMarkerSystem {
    // A marker that already has a view is passed over, so it does not get a second one.
    bool Concerns(const MarkerEntity& marker) const override { return !marker.hasLink(); }
    void ExecuteOne(MarkerEntity& marker) override {
        ILinkable& view = views_.CreateMarker(marker.markerType());
        view.Link(marker, marker_);
        marker.AddLink(view);
    }

    MarkerContext& marker_ = Need();
    IMarkerViewController& views_ = Need();
};
REGISTER_GAME_SYSTEM(MarkerInstantiateSystem)

struct MarkerDistanceAddSystem final : ANewMarkerSystem {
    bool Concerns(const MarkerEntity& marker) const override {
        EMarkerType type = marker.markerType();
        return type == EMarkerType::Distance || type == EMarkerType::Quest;
    }
    void ExecuteOne(MarkerEntity& marker) override { marker.ReplaceDistance(0); }
};
REGISTER_GAME_SYSTEM(MarkerDistanceAddSystem)

struct MarkerCircleSpriteSystem final : ANewMarkerSystem {
    bool Concerns(const MarkerEntity& marker) const override { return marker.markerType() == EMarkerType::Circle; }
    void ExecuteOne(MarkerEntity& marker) override {
        // A sprite from the description wins. The icon is chosen only for a new marker: if a later
        // description has no sprite, UpdateComponents removes this one and it does not come back.
        if (!marker.hasSprite())
            if (Icon icon = IconOf(marker)) marker.AddSprite(icon);
    }

    // The marker's own object type comes first, then the owner's enemy type, then the owner's
    // object type. If none is there, the result is null and the marker stays without a sprite.
    Icon IconOf(const MarkerEntity& marker) const {
        if (marker.hasObjectType()) return icons_.GetIconObject(marker.objectType());
        GameEntity* owner = game_.GetEntityWithUid(marker.owner().Uid);
        if (owner && owner->hasEnemyType()) return icons_.GetIconObject(owner->enemyType());
        if (owner && owner->hasObjectType()) return icons_.GetIconObject(owner->objectType());
        return nullptr;
    }

    GameContext& game_ = Need();
    IIconsDatabase& icons_ = Need();
};
REGISTER_GAME_SYSTEM(MarkerCircleSpriteSystem)

// --- commands and taps ---

struct SetMarkerVisibleSystem final : ACommandSystem<MarkerMatcher::SetMarkerVisible> {
    void CarryOut(MarkerEntity& command) override {
        auto [owner, visible] = command.setMarkerVisible();
        for (MarkerEntity* marker : marker_.GetEntitiesWithOwner(owner))
            if (!marker->isControlVisibleManual()) marker->isVisible(visible);
    }

    MarkerContext& marker_ = Need();
};
REGISTER_GAME_SYSTEM(SetMarkerVisibleSystem)

/// A tap turns the player towards the marked object, or uses it if the button offers that.
struct PressedMarkerSystem final : AEachReactiveSystem<MarkerEntity> {
    Trigger GetTrigger() const override { return MarkerMatcher::Pressed().Added().If(MarkerMatcher::Owner()); }
    void ExecuteOne(MarkerEntity& marker) override {
        // Cleared so that the next tap sets the flag anew and triggers this system again.
        marker.isPressed(false);
        Uid owner = marker.owner().Uid;
        // The interact input names no target, so it is sent only if the marked object is the one
        // on offer now.
        if (owner == OfferedThing(game_)) input_.CreateEntity().isInteract(true);
        else action_.ReplaceLookTo(owner, {}, {});
    }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(PressedMarkerSystem)

// --- every frame ---

struct RemoveMarkerIfNoOwnerSystem final : IExecuteSystem {
    void Execute() override {
        // A flagged marker leaves the markers_ group, so the loop runs over GetEntities() and not
        // over the group itself.
        for (MarkerEntity* marker : markers_.GetEntities()) {
            GameEntity* owner = game_.GetEntityWithUid(marker->owner().Uid);
            if (!owner || owner->isDestroyed() || owner->isDead() || IsOfNoUse(*marker, *owner))
                marker->isDestroyed(true);
        }
    }

    // Only Interactable markers depend on the contents. A quest marker on an emptied box is not
    // removed here.
    bool IsOfNoUse(const MarkerEntity& marker, const GameEntity& owner) const {
        return marker.markerType() == EMarkerType::Interactable &&
               ContainerExtensions::IsKnownToBeEmpty(owner, container_, containerItem_);
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    MarkerContext& marker_ = Need();
    // Members are initialised in the order they are declared, so marker_ must stay above this one.
    Group<MarkerEntity> markers_ =
        marker_.GetGroup(MarkerMatcher::AllOf(MarkerMatcher::Owner()).NoneOf(MarkerMatcher::Destroyed()));
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveMarkerIfNoOwnerSystem)

struct OverrideOffsetMarkerSystem final : IExecuteSystem {
    void Execute() override {
        for (MarkerEntity* marker : markers_) {
            GameEntity* owner = game_.GetEntityWithUid(marker->owner().Uid);
            if (!owner || !owner->hasLink() || !owner->link().View) continue;
            // The view's offset wins over the one from the description or from ToMiddle. It is
            // written again each frame, so a change to it shows while the game runs. Without this
            // component the marker keeps the offset it has.
            if (auto* wanted = owner->link().View->TryGetCachedComponent<MarkerOffsetComponent>())
                marker->ReplaceOffset(wanted->offset);
        }
    }

    MarkerContext& marker_ = Need();
    Group<MarkerEntity> markers_ = marker_.GetGroup(
        MarkerMatcher::AllOf(MarkerMatcher::MarkerType(), MarkerMatcher::Owner(), MarkerMatcher::Visible()));
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(OverrideOffsetMarkerSystem)

} // namespace
