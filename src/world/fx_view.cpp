/*
 * Runs an effect from its spawn to its return: OnSpawn activates and plays it, and either the
 * timer or End leads through DisableEffect back to the pool of its type.
 */
#include "world/fx_view.h"

#include "engine/render/particle_system.h"
#include "world/bodies_rest.h"
#include "world/view_pools.h"

REGISTER_COMPONENT(FxView)

void FxView::OnSpawn(FxType fxType) {
    applyFxType_ = fxType;
    GetObject().SetActive(true);
    if (auto particles = GetObject().Get<ParticleSystem>()) particles->Play();
    wait_ = time_->After(deactivateTime_, [this] {
        if (GetObject().ActiveInHierarchy()) DisableEffect();
    });
}

void FxView::Frame() {
    // While the body clock stands still, so do the particles, those of child objects included.
    bool rests = time_->DeltaTime() == 0;
    for (ParticleSystem* particles : GetObject().GetAllInChildren<ParticleSystem>()) particles->still = rests;
}

void FxView::End() {
    // The timer ends first, so that it cannot despawn the view a second time.
    wait_.End();
    DisableEffect();
}

void FxView::DisableEffect() {
    if (auto particles = GetObject().Get<ParticleSystem>()) particles->Stop();
    effects_->Despawn(*this, applyFxType_);
    GetObject().SetActive(false);
}
