// Places where the player comes upon a mission.
//
// A new kind is a scene component, a record of what it watches, and a provider that watches it: see trigger_kinds.cpp.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/component.h"
#include "model/records/mission_types.h"

class MissionTriggerEntity;

class IMissionTriggerParams {
public:
    virtual ~IMissionTriggerParams() = default;
    /// Where the mission's marker goes; none: where the trigger stands.
    virtual std::optional<Vector3> PointOfInterest() const = 0;
};

/// Stands in a location, one for a mission. Each kind of trigger is a class of its own.
class AMissionTrigger : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(AMissionTrigger, Component, (missionId, Required()))

    /// As things are now.
    virtual std::shared_ptr<const IMissionTriggerParams> Params() const = 0;
};

/// Knows one kind of trigger, and flags the entity of each as completed when its mission begins.
class IMissionTriggerProvider {
public:
    virtual ~IMissionTriggerProvider() = default;
    /// The very class of the component.
    virtual const std::type_info& TriggerType() const = 0;
    /// The marker shows from so many metres on.
    virtual float MarkerDistance() const { return 20; }

    // When a location is set up: for a trigger that was completed at an earlier visit, and for one that was not.
    virtual void InitIfCompleted(MissionTriggerEntity& /*trigger*/) {}
    virtual void Init(MissionTriggerEntity& /*trigger*/) {}

    /// In every frame until it is completed.
    virtual void Execute(MissionTriggerEntity& /*trigger*/) {}
    virtual void Complete(MissionTriggerEntity& /*trigger*/) {}
    /// The trigger has to be completed once more.
    virtual void Reset(MissionTriggerEntity& /*trigger*/) {}
};

class IMissionTriggerProvidersLibrary {
public:
    virtual ~IMissionTriggerProvidersLibrary() = default;
    /// An error for a kind that nobody provides for.
    virtual IMissionTriggerProvider& Get(const AMissionTrigger& missionTrigger) const = 0;
};
