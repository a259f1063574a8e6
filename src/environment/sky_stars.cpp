/*
 * Fills a particle system with stars and keeps it around the target. Asking for a new sky only
 * sets a flag; the next update first moves the dome, then refills it around its new middle, then
 * sets the brightness.
 */
#include "environment/sky_stars.h"

#include "engine/engine.h"
#include "environment/job_random.h"

REGISTER_COMPONENT(SkyStarsBehaviour)

void SkyStarsBehaviour::OnEnabled() { GetEngine().render.plainStars = false; }
void SkyStarsBehaviour::OnDisabled() { GetEngine().render.plainStars = true; }

void SkyStarsBehaviour::SetAlpha(float alpha) {
    alpha = Clamp01(alpha);
    // Compares with the last value kept, so many small steps still add up to a change.
    if (std::abs(alpha - alpha_) >= 1e-4f) alpha_ = alpha;
}

void SkyStarsBehaviour::UpdateImmediately() {
    if (target_) {
        Transform& sky = skyParticleSystem_->GetTransform();
        Vector3 way = target_->Position() + Vector3::Up() * heightOffset_ - sky.Position();
        if (way != Vector3::Zero()) {
            sky.Position(sky.Position() + way);
            // Stars hold their own positions, so they must be moved along with the system.
            for (Particle& star : skyParticleSystem_->Particles()) star.position += way;
        }
    }
    if (std::exchange(regenerates_, false)) Regenerate();
    float seen = alpha_ * (1 - GetEngine().render.sky.overcast);
    skyParticleSystem_->alphaOverLife = {seen, seen};
}

void SkyStarsBehaviour::Regenerate() {
    skyParticleSystem_->Clear();
    Vector3 middle = skyParticleSystem_->GetTransform().Position();
    for (int i = 0; i < starsCount_; i++) {
        JobRandom random(i);
        float size = starsSizeCurve_.At(random.Value()), angle = 2 * Pi * random.Value(), out = random.Value();
        Particle star;
        // With a radius of 300, an `out` of 0 is 300 above the middle, 0.5 is 150 aside and 225
        // up, and 1 would be on the rim.
        star.position = middle + Vector3{out * std::cos(angle), 1 - out * out, out * std::sin(angle)} * radius_;
        star.size = size;
        skyParticleSystem_->Emit(star);
    }
    skyParticleSystem_->Play();
}
