// A dome of stars that moves with the player.
#pragma once

#include "engine/data/curves.h"
#include "engine/render/particle_system.h"
#include "environment/location_effects.h"

class SkyStarsBehaviour final : public Component, public ISkyStarsService, public IFrameHook {
public:
    void SetTarget(Transform& target) override { target_ = target; }
    void RegenerateSky() override { regenerates_ = true; }
    /// Changes too small to see are skipped.
    void SetAlpha(float alpha) override;
    void UpdateImmediately() override;
    void Frame() override { UpdateImmediately(); }

    DERIVED_FIELDS(SkyStarsBehaviour, Component, (skyParticleSystem_, Near()), starsCount_, radius_, heightOffset_,
                   starsSizeCurve_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Regenerate();

    Ref<ParticleSystem> skyParticleSystem_;
    int starsCount_ = 400;
    float radius_ = 300, heightOffset_ = 0;
    Curve starsSizeCurve_; // the size of a star, by a random number from 0 to 1
    Ref<Transform> target_;
    bool regenerates_ = false;
    float alpha_ = 1;
};
