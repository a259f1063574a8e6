#pragma once

#include "engine/render/particle_system.h"
#include "engine/tween/tween.h"
#include "world/linkable_view.h"

/// Sunlight falls in the direction in which this object looks. `lean` tilts the sun's path across the sky.
class SunView final : public ObjectView, public IRadiusListener {
public:
    DERIVED_FIELDS(SunView, ObjectView, lean_)

    void OnRotation(GameEntity& entity, Quaternion value) override;
    /// Sets the brightness.
    void OnRadius(GameEntity& entity, float value) override;

protected:
    void OnLink(GameEntity& entity) override;

private:
    Vector3 lean_; // degrees
};

/// A fixed sun, sky and mist, for a scene in which no time passes.
class StandingSun final : public Component, public IFrameHook {
public:
    float height = 20, turn = 0;     // degrees: height above the horizon, and the direction of the light
    float clouds = 0, cloudTurn = 0; // the share of the sky that clouds cover; degrees
    float mist = 0;                  // strength
    DERIVED_FIELDS(StandingSun, Component, height, turn, clouds, cloudTurn, mist)

    void Frame() override;
};

/// Changes the weather slowly: clouds gather and dim the sun, and then the rain grows. Rain ends in the same way.
class CloudsView final : public ObjectView, public ICloudsListener {
public:
    DERIVED_FIELDS(CloudsView, ObjectView, (rain_, Near()), fairWeather_, gatherTime_)

    void OnClouds(GameEntity& entity, bool rainEnabled) override;
    void OnRotation(GameEntity& entity, Quaternion value) override;

protected:
    void OnLink(GameEntity& entity) override;

private:
    void SetOvercast(float overcast);
    /// Ends drops where they land, so that it does not rain below a roof.
    void Land(std::vector<Particle>& drops);

    std::vector<Ref<ParticleSystem>> rain_;
    Subscriptions falling_;
    float fairWeather_ = 0.4f; // the share of the sky that clouds cover in fair weather
    float gatherTime_ = 60;    // seconds
    Tween gathering_;
};
