// The places of the game, for what must hold in each of them.
#pragma once

#include "model/records/keys.h"

/// The scenes of all locations but those that are left out, by the tables of the game.
std::vector<std::string> ShippedPlaces(const std::set<ELocationType>& leftOut = {});
/// Those where enemies come.
std::vector<std::string> DangerousPlaces();
