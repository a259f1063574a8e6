// For tests: the game in all the ways in which it can be put together.
#pragma once

#include "model/records/keys.h"
#include "model/records/match_mode.h"
#include "startup/program.h"

struct Composition {
    EMatchMode mode;
    EBuildType build;
};
std::string ToText(const Composition& composition);

/// Plays through all scenes in each match mode and build type. Visits every container as soon as it runs.
void EachContainer(const std::function<void(Container& container, const Composition& composition)>& visit);
