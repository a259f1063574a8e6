// For tests: all combinations in which the game can be put together.
#pragma once

#include "model/records/keys.h"
#include "model/records/match_mode.h"
#include "startup/program.h"

struct Composition {
    EMatchMode mode;
    EBuildType build;
};
std::string ToText(const Composition& composition);

/// Goes through all scenes in each match mode and build type. Calls `visit` for each container as soon as it runs.
void EachContainer(const std::function<void(Container& container, const Composition& composition)>& visit);
