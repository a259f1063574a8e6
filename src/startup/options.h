// What can be said after ./play.
#pragma once

#include "engine/math/math.h"

/// A place, seen from anywhere at any hour.
struct Look {
    Vector3 from, to;
    float hour = 12;
    bool rains = false;
};

struct Options {
    bool headless = false;
    bool gizmos = false; // marks for developers in the world
    bool help = false;
    int frames = -1; // end after so many; −1: when the player wants
    std::string dataDir;
    std::string screenshot;
    std::string scene;
    std::vector<Look> looks; // pictures of the scene, in place of playing
    int width = 1280, height = 720;

    /// Throws `std::invalid_argument` with a sentence for the user.
    static Options Parse(std::span<const char* const> arguments);
    static std::string_view Help();
};
