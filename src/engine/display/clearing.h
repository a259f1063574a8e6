// Keeps in sight whom the player plays, and what he aims at.
#pragma once

#include "engine/math/math.h"

/// Round two lines from the eye everything that may fade does so, and so does what the eye would stand in.
struct Clearing {
    Vector3 player, target; // where the lines end
    float radius = 0;       // metres; 0: nothing fades
    float ground = -1e9f;   // what lies lower never stands in the way

    /// How much of an instance is to be seen where it is in the way, and elsewhere.
    struct Presence {
        float least = 1, most = 1;
    };
    std::vector<Presence> presence; // for each instance of the picture
};
