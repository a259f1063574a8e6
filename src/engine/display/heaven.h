// What is in the sky and moves with the camera.
#pragma once

#include "engine/display/picture.h"

/// Sun, moon and stars.
std::vector<Picture::Particle> LightsInTheSky(const Picture& picture);
std::vector<Picture::Instance> CloudsInTheSky(const Picture& picture);
