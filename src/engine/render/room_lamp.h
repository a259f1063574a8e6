// The lights of rooms and streets, and the torch that is carried in the dark.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

/// Hangs in the middle of a room, at its ceiling. By day its light is invisible.
class RoomLamp final : public Component {
public:
    Vector3 room{6.6f, 3, 4.6f}; // size of the room
    Color color{1, 1, 1};        // of its light

    DERIVED_FIELDS(RoomLamp, Component, room, color)
};

/// Lights the ground around it at night.
class Lantern final : public Component {
public:
    float strength = 1;

    DERIVED_FIELDS(Lantern, Component, strength)
};

/// Lights the point that the viewer looks at, however the torch is held. By day its light is faint.
class Torch final : public Component {
public:
    float strength = 1;

    DERIVED_FIELDS(Torch, Component, strength)
};
