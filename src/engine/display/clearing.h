// What the eye can see: things that hide the player or the player's target fade, and water limits the view.
#pragma once

#include "engine/math/math.h"

#include <array>
#include <vector>

/// Everything below its surface and within its shores is in the water. Water hides distant things. Seen from below, it
/// hides what is above it too.
struct Water {
    Color color{0, 0, 0, 0}; // transparent: there is no water
    float surface = 0;       // height in the world
    float time = 0;          // seconds, for the ripples
    Rect area;               // seen from above: x and z of the world
};

/// What hides the view. Things that can fade do so as a whole when they come near a line of sight.
struct Clearing {
    /// Anything less solid than `Gone` counts as gone, anything more solid than `Whole` as whole.
    static constexpr float Gone = 0.03f, Whole = 0.99f;
    /// Things that hide the view are less solid than this, and are drawn over characters that fade behind them.
    static constexpr float Faint = 0.3f;

    std::array<Vector3, 3> ends; // of the lines from the eye: the player's head, the player's middle, and the target
    float radius = 0;            // metres; 0: nothing fades
    float ground = -1e9f;        // anything below this height never hides the view

    /// How solid an instance is: `least` if it hides the view, otherwise `most`.
    struct Presence {
        float least = 1, most = 1;
    };
    std::vector<Presence> presence; // for each instance of the picture
    /// Instances that belong to one thing, such as a body, fade as one. Things that are carried fade with their bearer.
    std::vector<int> things;  // for each instance, the thing that it is a part of; -1: none
    std::vector<int> bearers; // for each thing, an earlier one that carries it; -1: none
    Water water;
};
