/*
 * Runs the effect as a small state machine: Play places it and loads the sound and the emission
 * box, and Frame starts the particles, waits until all have stopped and hands the view back.
 */
#include "building/construction_destroy_effect.h"

REGISTER_COMPONENT(ConstructionDestroyEffectView)

void ConstructionDestroyEffectView::Play(const Bounds& where) {
    GetTransform().Place(where.center, {});
    if (sound_ && source_) {
        sound_->SetAudioSource(source_.Get());
        sound_->PlayOneShot(source_->clip, 1);
    }
    for (auto& particles : particleSystems_) {
        particles->from = EEmitFrom::Box;
        particles->area = where.Size();
    }
    state_ = Starts;
}

void ConstructionDestroyEffectView::Frame() {
    if (state_ == Starts) {
        for (auto& particles : particleSystems_) particles->Play();
        state_ = Plays;
    } else if (state_ == Plays) {
        bool settled = std::ranges::all_of(particleSystems_, [](auto& particles) { return particles->HasStopped(); });
        if (!settled) return;
        // Set before despawn_, so that a Play from within it is not undone.
        state_ = Idle;
        despawn_();
    }
}
