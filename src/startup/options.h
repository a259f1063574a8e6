// The command line options of ./play.
#pragma once

#include "engine/math/math.h"

/// A picture of a scene: camera, target, hour and weather.
struct Look {
    Vector3 from, to;
    float hour = 12;
    bool rains = false;
};

struct Options {
    bool headless = false;
    bool develop = false; // with the developers' panel
    bool gizmos = false;  // with marks for developers in the world
    bool help = false;
    int frames = -1; // ends after this many frames; −1: never
    std::string dataDir;
    std::string screenshot;
    std::string scene;
    std::vector<Look> looks; // if not empty, takes these pictures and ends
    int width = 1280, height = 720;
    bool hasSize = false; // whether --size was given

    /// Throws `std::invalid_argument` with a message for the user.
    static Options Parse(std::span<const char* const> arguments);
    static std::string_view Help();
};
