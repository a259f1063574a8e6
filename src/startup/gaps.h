// What the game still lacks, for `./play --headless --gaps`.
#pragma once

#include "startup/program.h"

/// Runs the program through all its scenes and lists what their containers leave out.
std::string GapsOfProgram();
