/*
 * Shows the state of a handle: the used flag switches its effects and the interacting flag its
 * highlight, which exists from `OnStarted` until `DestroyObject`.
 */
#include "train/throttle_view.h"

#include "world/sound_fx_helper.h"

void UsableView::OnStarted() {
    InitBelow(*effects_, fxRoot_ ? fxRoot_->GetObject() : GetObject());
    highlight_ = highlights_->Highlight(renderer_.Get());
    ConfigureHighlight(*highlight_);
}

void UsableView::DestroyObject() {
    // The field is emptied first, so a second call does nothing and later interacting events find
    // no highlight.
    if (auto highlight = std::exchange(highlight_, nullptr)) highlight->Dispose();
}

void UsableView::OnDestroyed() {
    LinkableView::OnDestroyed();
    DestroyObject();
}

void UsableView::OnUsed(GameEntity&) { effects_->SetInProcess(true); }

void UsableView::OnUsedRemoved(GameEntity&) { effects_->SetInProcess(false); }

void UsableView::OnInteracting(GameEntity&) {
    if (highlight_) highlight_->Highlight();
}

void UsableView::OnInteractingRemoved(GameEntity&) {
    if (highlight_) highlight_->RemoveHighlight();
}
