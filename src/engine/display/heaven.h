// Objects in the sky, which move with the camera.
#pragma once

#include "engine/display/picture.h"

/// Sun, moon and stars.
std::vector<Picture::Particle> LightsInTheSky(const Picture& picture);
std::vector<Picture::Instance> CloudsInTheSky(const Picture& picture);
