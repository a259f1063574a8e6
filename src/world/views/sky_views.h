// The sun and the clouds.
#pragma once

#include "engine/render/particle_system.h"
#include "world/views/linkable_view.h"

/// The light of the world comes from where this looks from.
class SunView final : public ObjectView, public IRadiusListener {
public:
    DERIVED_FIELDS(SunView, ObjectView)

    void OnRotation(GameEntity& entity, Quaternion value) override;
    /// How bright it is.
    void OnRadius(GameEntity& entity, float value) override;

protected:
    void OnLink(GameEntity& entity) override;
};

class CloudsView final : public ObjectView, public ICloudsListener {
public:
    DERIVED_FIELDS(CloudsView, ObjectView, (rain_, Named("rain"), Near()))

    void OnClouds(GameEntity& entity, bool rainEnabled) override;

private:
    Ref<ParticleSystem> rain_;
};
