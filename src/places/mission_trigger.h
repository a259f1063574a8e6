// Places where the player finds a mission.
//
// A new type consists of a scene component, a record of what it watches, and a provider that watches it: see
// trigger_kinds.cpp.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"
#include "engine/scene/component.h"
#include "model/records/mission_types.h"

class MissionTriggerEntity;

struct IMissionTriggerParams : Interface {
    /// Returns where the mission's marker is shown. If none, the marker is at the trigger.
    virtual std::optional<Vector3> PointOfInterest() const = 0;
};

/// Placed in a location, one for each mission. Each type of trigger is its own class.
class AMissionTrigger : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(AMissionTrigger, Component, (missionId, Required()))

    /// Returns what the provider watches, such as a point and a radius.
    virtual std::shared_ptr<const IMissionTriggerParams> Params() const = 0;
};

/// Handles one type of trigger. Its mission begins when the provider flags the entity of the trigger as completed.
struct IMissionTriggerProvider : Interface {
    /// The exact class of the component.
    virtual const std::type_info& TriggerType() const = 0;
    /// The marker is shown within this distance, in metres.
    virtual float MarkerDistance() const { return 20; }

    // Called when a location is set up: the first for a trigger that was completed on an earlier visit, the second for
    // any other.
    virtual void InitIfCompleted(MissionTriggerEntity& /*trigger*/) {}
    virtual void Init(MissionTriggerEntity& /*trigger*/) {}

    /// Called in every frame until the trigger is completed.
    virtual void Execute(MissionTriggerEntity& /*trigger*/) {}
    virtual void Complete(MissionTriggerEntity& /*trigger*/) {}
};

struct IMissionTriggerProvidersLibrary : Interface {
    /// Throws if the type has no provider.
    virtual IMissionTriggerProvider& Get(const AMissionTrigger& missionTrigger) const = 0;
};
