// Places where the player comes upon a mission.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/component.h"
#include "missions/missions/mission_types.h"

class IMissionTriggerParams {
public:
    virtual ~IMissionTriggerParams() = default;
    /// Where the mission's marker goes; none: where the trigger stands.
    virtual std::optional<Vector3> PointOfInterest() const = 0;
};

/// Stands in a location. Each kind of trigger is a class of its own.
class AMissionTrigger : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(AMissionTrigger, Component, (missionId, Required()))

    /// As things are now.
    virtual std::shared_ptr<const IMissionTriggerParams> Params() const = 0;
};
