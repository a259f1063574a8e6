/*
 * Shows, hides and highlights a usable object as its entity changes, and places an effect where it
 * was touched. Linking creates the highlight handler and applies the entity's visibility;
 * unlinking disposes of the handler. In between, listener calls switch the highlight, the
 * renderers and the colliders.
 */
#include "world/interactable_view.h"

#include "model/components/hits.h"
#include "model/game.h"
#include "world/fx_view.h"
#include "world/view_pools.h"

REGISTER_COMPONENT(InteractableView)
REGISTER_COMPONENT(ObjectPoint)

void BlinksWhenNear::EndBlinking() {
    // Emptied before the call, so the handler is disposed of once, although both `OnUnlink` and
    // the destructor come here.
    if (auto handler = std::exchange(handler_, nullptr)) handler->Dispose();
}

void BlinksWhenNear::OnNearbyPlayer(GameEntity&) { handler_->Highlight(); }

void BlinksWhenNear::OnNearbyPlayerRemoved(GameEntity&) { handler_->RemoveHighlight(); }

void BlinksWhenNear::OnInteractingRemoved(GameEntity& entity) {
    // If the player is still near when the use ends, the highlight stays.
    if (!entity.isNearbyPlayer()) handler_->RemoveHighlight();
}

void InteractableView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    Blink(highlights_->Highlight(renderers_));
    // Listeners report only changes, and a reused view may still be hidden from its last entity,
    // so the present state is applied here.
    if (entity.isInvisible()) OnInvisible(entity);
    else OnInvisibleRemoved(entity);
}

void InteractableView::OnUnlink(GameEntity& entity) {
    EndBlinking();
    ObjectView::OnUnlink(entity);
}

void InteractableView::ShowRenderers(bool show) {
    for (auto& renderer : renderers_)
        if (renderer) renderer->Enabled(show);
}

void InteractableView::SetColliders(bool enable) {
    // Does nothing if the state is the same.
    if (std::exchange(isSolid_, enable) == enable) return;
    for (auto& collider : colliders_)
        if (collider) collider->Enabled(enable);
}

void InteractableView::OnInvisible(GameEntity& entity) {
    ShowRenderers(false);
    if (!entity.isCanBeInteracted()) SetColliders(false);
}

void InteractableView::OnInvisibleRemoved(GameEntity&) {
    ShowRenderers(true);
    SetColliders(true);
}

void InteractableView::OnParentTransform(GameEntity&, const Ref<Transform>& value) {
    GetTransform().Parent(value.Get(), false);
}

void InteractableView::ShowFxHit(const GameEntity& entity) {
    if (hitEffect == FxType::None || !entity.hasInteractedInfo()) return;
    // One effect serves the whole list: each touch with a hit point moves it, so the last one
    // decides.
    FxView& effect = effects_->GetItem(hitEffect);
    for (const InteractedInfo& touch : entity.interactedInfo().Info)
        if (touch.HitPoint.SqrMagnitude() >= 1e-10f)
            effect.GetTransform().Place(touch.HitPoint, Quaternion::LookRotation(touch.HitNormal));
}
