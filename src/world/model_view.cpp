/*
 * Finds the parts of a reusable body when they are first asked for and keeps them for later
 * characters. Disposing restarts the animator and detaches the body before the despawn callback
 * gets it.
 */
#include "world/model_view.h"

#include "model/component_text.h"
#include "world/persistent_buff.h"
#include "world/surface_sounds.h"

[[maybe_unused]] static const auto modelText =
    textOf<Ref<AModelView>> = [](const Ref<AModelView>& view) { return std::string(view->GetObject().Name()); };

void AModelView::EnsureInit() {
    if (!footstepHandler_) footstepHandler_ = Animator().GetObject().GetOrAdd<::FootstepHandler>();
}

FootstepHandler& AModelView::FootstepHandler() {
    EnsureInit();
    return *footstepHandler_;
}

const std::vector<APersistentBuff*>& AModelView::PersistentBuffs() {
    // The optional tells "not searched yet" from "none found", so an empty result is kept too, and
    // buffs added later are not noticed.
    if (!persistentBuffs_) persistentBuffs_ = GetObject().GetAll<APersistentBuff>();
    return *persistentBuffs_;
}

void AModelView::Dispose() {
    ::Animator& animator = Animator();
    animator.Controller(animator.Controller()); // restarts it, so that the next character does not begin on the ground
    GetTransform().Parent(nullptr, false);
    if (despawn_) despawn_(*this);
}
