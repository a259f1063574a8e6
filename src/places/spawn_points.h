// Places and zones that designers mark in a location.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"

class IAnalyticsSdk;
class Navigation;

class SpawnPoint : public Component {
public:
    Vector3 Position() const { return GetTransform().Position(); }
};
class PlayerSpawnPoint final : public SpawnPoint {};
class BotSpawnPoint final : public SpawnPoint {};

ENUM(ERestrictionType, Nothing, NavMeshArea)
ENUM(EInstantiationType, Instant, Interval)

struct SpawnerSettings {
    ERestrictionType Restriction{};
    EInstantiationType Instantiation{};
    int NavMeshAreaMask = -1; // all areas
    Ref<Transform> Parent;    // of what appears
    Rect SpawnArea;           // x and z in the world
    float SpawnInterval = 0;  // seconds
    FIELDS(SpawnerSettings, Restriction, Instantiation, NavMeshAreaMask, Parent, SpawnArea, SpawnInterval)
};

class SpawnerBehaviour final : public Component {
public:
    const SpawnerSettings& Settings() const { return settings_; }
    DERIVED_FIELDS(SpawnerBehaviour, Component, settings_)

private:
    SpawnerSettings settings_;
};

class ISpawnPointValidator {
public:
    virtual ~ISpawnPointValidator() = default;
    virtual bool Validate(const Vector3& point) = 0;
};

/// On the navigation mesh, and not at its edge.
class NavMeshPointValidator final : public Implements<ISpawnPointValidator> {
public:
    explicit NavMeshPointValidator(SpawnerSettings settings) : settings_(std::move(settings)) {}
    bool Validate(const Vector3& point) override;

private:
    Engine& engine_ = Need();
    SpawnerSettings settings_;
};

/// Analytics hear who comes and goes.
class ZoneTrigger final : public Component, public ITriggerListener {
public:
    void Construct(IAnalyticsSdk& analytics);
    std::string title;
    DERIVED_FIELDS(ZoneTrigger, Component, (title, Required()))

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void Report(const char* way);

    IAnalyticsSdk* analytics_ = nullptr; // comes when the place has been loaded
    bool isInside_ = false;
};
