// What the eye can see: things that hide the player or the player's target fade, and water limits the view.
#pragma once

#include "engine/math/math.h"

#include <array>
#include <vector>

/// Everything below `surface` and within `area` is in the water. Water hides distant things. Seen from below, it also
/// hides the things above its surface.
struct Water {
    Color color{0, 0, 0, 0}; // transparent: there is no water
    float surface = 0;       // height in the world
    float time = 0;          // seconds, for the ripples
    Rect area;               // seen from above: x and z of the world
};

/// Decides which things fade because they hide the view. A thing fades as a whole when it comes near a line of sight.
struct Clearing {
    /// Things less solid than `Gone` are not drawn. Things more solid than `Whole` are drawn without transparency.
    static constexpr float Gone = 0.03f, Whole = 0.99f;
    /// Things that hide the view become less solid than this. They are drawn after other fading things, such as
    /// characters.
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
