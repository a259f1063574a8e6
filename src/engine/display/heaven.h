// What hangs in the sky and goes along with the camera.
#pragma once

#include "engine/display/picture.h"

/// Sun, moon and stars.
std::vector<Picture::Particle> LightsInTheSky(const Picture& picture);
std::vector<Picture::Instance> CloudsInTheSky(const Picture& picture);
