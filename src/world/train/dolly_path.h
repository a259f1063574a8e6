// The track that the train runs on.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/scene_object.h"
#include "world/train/position_units.h"

/// A point of a track, in the track's own space.
struct Waypoint {
    Vector3 position, tangent;
    float roll = 0; // degrees
    FIELDS(Waypoint, position, tangent, roll)
};

class DollyPath final : public Component {
public:
    bool looped = false;
    std::vector<Waypoint> waypoints;
    DERIVED_FIELDS(DollyPath, Component, looped, waypoints)
};

/// A place on a track: where the train stands when it arrives.
class DollyCartPoint final : public Component {
public:
    PositionUnits positionUnits = PositionUnits::Normalized;
    Ref<DollyPath> path;
    float position = 0;
    DERIVED_FIELDS(DollyCartPoint, Component, positionUnits, path, position)
};
