// What is to be seen from where the eye is: whom the player plays and what he aims at, and how far through water.
#pragma once

#include "engine/math/math.h"

/// Everything below its surface and within its shores lies in it. It hides what is far, and from below also what is
/// above.
struct Water {
    Color color{0, 0, 0, 0}; // clear: there is none
    float surface = 0;       // world height
    float time = 0;          // seconds, by which it ripples
    Rect area;               // seen from above: x and z of the world
};

/// What stands in the way of the eye. Whatever may fade does so as a whole when it comes near a line of sight.
struct Clearing {
    /// How solid something is that is as good as gone, or as good as whole.
    static constexpr float Gone = 0.03f, Whole = 0.99f;
    /// What is in the way is fainter, and drawn over who fades behind it.
    static constexpr float Faint = 0.3f;

    std::array<Vector3, 3> ends; // of the lines from the eye: the player's head, his middle, what he aims at
    float radius = 0;            // metres; 0: nothing fades
    float ground = -1e9f;        // what lies lower never stands in the way

    /// How much of an instance is to be seen when it is in the way, and else.
    struct Presence {
        float least = 1, most = 1;
    };
    std::vector<Presence> presence; // for each instance of the picture
    /// What is made of several instances, as a body is, fades as one, and what hangs on a thing goes with it.
    std::vector<int> things;  // for each instance: which thing it is a part of; -1: it stands alone
    std::vector<int> bearers; // for each thing: an earlier one on which it hangs; -1: none
    Water water;
};
