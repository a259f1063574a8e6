// The light of a room, of a street, and of who goes through the dark.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

/// Hangs in the middle of a room, at its ceiling. By day nothing is seen of it.
class RoomLamp final : public Component {
public:
    Vector3 room{6.6f, 3, 4.6f}; // its size
    Color color{1, 1, 1};        // of its light

    DERIVED_FIELDS(RoomLamp, Component, room, color)
};

/// Lights the ground around it by night.
class Lantern final : public Component {
public:
    float strength = 1;

    DERIVED_FIELDS(Lantern, Component, strength)
};

/// Goes with whoever sees, and lights what he looks at, however he holds it. By day little is seen of it.
class Torch final : public Component {
public:
    float strength = 1;

    DERIVED_FIELDS(Torch, Component, strength)
};
