// The locations of the game, for tests that must hold in each of them.
#pragma once

#include "model/records/keys.h"

/// Returns the scenes of all locations, except those in `leftOut`.
std::vector<std::string> ShippedPlaces(const std::set<ELocationType>& leftOut = {});
/// Returns the scenes of the locations where enemies appear.
std::vector<std::string> DangerousPlaces();
