// The sun and the clouds.
#pragma once

#include "engine/render/particle_system.h"
#include "engine/tween/tween.h"
#include "world/linkable_view.h"

/// The light of the world comes from where this looks from. It turns in one plane, which leans.
class SunView final : public ObjectView, public IRadiusListener {
public:
    DERIVED_FIELDS(SunView, ObjectView, lean_)

    void OnRotation(GameEntity& entity, Quaternion value) override;
    /// How bright it is.
    void OnRadius(GameEntity& entity, float value) override;

protected:
    void OnLink(GameEntity& entity) override;

private:
    Vector3 lean_; // degrees
};

/// An hour that stays, for a scene in which no time passes.
class StandingSun final : public Component {
public:
    float height = 20, turn = 0; // above the horizon, and where its light goes, in degrees
    DERIVED_FIELDS(StandingSun, Component, height, turn)

protected:
    void OnEnabled() override;
};

/// The weather changes slowly: clouds gather and take the sun's light, and under them the rain grows; so it goes, too.
class CloudsView final : public ObjectView, public ICloudsListener {
public:
    DERIVED_FIELDS(CloudsView, ObjectView, (rain_, Near()), fairWeather_, gatherTime_)

    void OnClouds(GameEntity& entity, bool rainEnabled) override;
    void OnRotation(GameEntity& entity, Quaternion value) override;

protected:
    void OnLink(GameEntity& entity) override;

private:
    void SetOvercast(float overcast);
    /// Drops end on what they fall on, so that none falls below a roof.
    void Land(std::vector<Particle>& drops);

    std::vector<Ref<ParticleSystem>> rain_;
    Subscriptions falling_;
    float fairWeather_ = 0.4f; // how much of the sky they cover then
    float gatherTime_ = 60;    // seconds
    Tween gathering_;
};
