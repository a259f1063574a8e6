/*
 * Ties a scene object to one entity and keeps their positions in step. `Link` ends the previous
 * link, subscribes to the entity and then lets the subclass show its state. Whether the entity is
 * destroyed, its link is removed or the scene object goes first, the end runs through `Unlink`,
 * which stops the subscriptions before it clears the entity's pointers into the scene.
 * `ObjectView` adds the movement, and writes each new position back in both world and local form.
 */
#include "world/linkable_view.h"

#include "engine/navigation/nav_mesh_agent.h"
#include "engine/physics/rigidbody.h"
#include "model/component_text.h"
#include "model/game.h"

REGISTER_COMPONENT(ObjectHashBehaviour)

[[maybe_unused]] static const auto linkText =
    textOf<Ref<ILinkable>> = [](const Ref<ILinkable>& view) { return ToText(Ref<Transform>(view->LinkTransform())); };

// --- the link ---

namespace {

/// Removes all components that point into the scene.
void ForgetScene(GameEntity& entity) {
    // The link may be gone already, if its removal is what started this.
    if (entity.hasLink()) entity.RemoveLink();
    if (entity.hasTransform()) entity.RemoveTransform();
    if (entity.hasPivot()) entity.RemovePivot();
    if (entity.hasLookPoint()) entity.RemoveLookPoint();
    if (entity.hasTargetPoints()) entity.RemoveTargetPoints();
    if (entity.hasAiBodyCenter()) entity.RemoveAiBodyCenter();
    if (entity.hasNavMeshAgent()) entity.RemoveNavMeshAgent();
    if (entity.hasRigidbody()) entity.RemoveRigidbody();
    if (entity.hasModelView()) entity.RemoveModelView();
    if (entity.hasStaticEntityOwner()) entity.RemoveStaticEntityOwner();
}

} // namespace

void LinkableView::Link(Entity& entity, AContext& context) {
    if (!dynamic_cast<GameContext*>(&context))
        throw std::logic_error("[LinkableView] An entity of another context was linked to " + GetObject().Path());
    // Comes after the check, so a wrong context leaves the old link as it was.
    Unlink();
    auto& game = static_cast<GameEntity&>(entity);
    entity_ = Held(entity);
    listening_ = game.Listen(*this);
    destroyed_ = game.OnDestroy([this](Entity&) {
        Unlink();
        if (!IsDestroyed()) DestroyObject();
    });
    // Last, so that an override finds `LinkedEntity` set and the subscriptions running.
    OnLink(game);
}

void LinkableView::Unlink() {
    // Makes a second call harmless: after `Unlink`, destroying the scene object leads back here
    // through `OnDestroyed`.
    if (!entity_) return;
    // Moved out first, so that `LinkedEntity` is null during `OnUnlink`, while the local handle
    // keeps the entity until the end.
    Held<Entity> held = std::move(entity_);
    auto& entity = static_cast<GameEntity&>(*held);
    destroyed_.End();
    // Must precede `ForgetScene`, whose `RemoveLink` would otherwise call `OnLinkRemoved` and so
    // destroy the view, even when only `Unlink` was asked for.
    listening_.End();
    OnUnlink(entity);
    if (entity.Exists()) ForgetScene(entity);
}

// The cast relies on the check of the context in `Link`.
GameEntity* LinkableView::LinkedEntity() const { return static_cast<GameEntity*>(entity_.Get()); }

void LinkableView::DestroyObject() {
    if (!despawn_) return GetObject().Destroy();
    // Detached before it goes back, so that it is not destroyed along with its old parent.
    GetTransform().Parent(nullptr, false);
    despawn_();
}

void LinkableView::OnLinkRemoved(GameEntity&) {
    Unlink();
    if (!IsDestroyed()) DestroyObject();
}

// --- position ---

void ObjectView::OnLink(GameEntity& entity) {
    LinkableView::OnLink(entity);
    entity.AddTransform(GetTransform());
    // The order decides which position wins. With a parent at (10, 0, 0), a local (0, 1, 0) puts
    // the view at (10, 1, 0) and overwrites the entity's world position, so the next line only
    // sets the same place again.
    if (entity.hasLocalPosition()) OnLocalPosition(entity, entity.localPosition());
    if (entity.hasPosition()) OnPosition(entity, entity.position());
    if (entity.hasRotation()) OnRotation(entity, entity.rotation());
}

void ObjectView::WritePosition(GameEntity& entity) const {
    Vector3 position = GetTransform().Position();
    // Overwritten without an event, which would call `OnPosition` and write the local position in
    // turn.
    if (entity.hasPosition()) Silently(entity.position()) = position;
    else entity.AddPosition(position);
}

void ObjectView::WriteLocalPosition(GameEntity& entity) const {
    Vector3 position = GetTransform().LocalPosition();
    if (entity.hasLocalPosition()) Silently(entity.localPosition()) = position;
    else entity.AddLocalPosition(position);
}

void ObjectView::OnLocalPosition(GameEntity& entity, Vector3 value) {
    GetTransform().LocalPosition(value);
    WritePosition(entity);
}

void ObjectView::OnPosition(GameEntity& entity, Vector3 value) {
    GetTransform().Position(value);
    WriteLocalPosition(entity);
}

void ObjectView::OnRotation(GameEntity&, Quaternion value) { GetTransform().Rotation(value); }

void ObjectView::OnParentTransform(GameEntity&, const Ref<Transform>& value) { GetTransform().Parent(value.Get()); }

void ObjectView::OnParentTransformRemoved(GameEntity&) { GetTransform().Parent(nullptr); }

void ObjectView::OnVelocity(GameEntity& entity, Vector3 value) {
    GetTransform().Position(GetTransform().Position() + value);
    WritePosition(entity);
    WriteLocalPosition(entity);
}
