// Reads what was saved, from a disk that may refuse for a moment.
#pragma once

#include "engine/loading/loading_chain.h"

class Clock;

constexpr float Patience = 5; // seconds

/// A step that does what may throw a `SaveError`. If it is the disk that refuses, it is asked again for so many
/// seconds, and knows when it is for the last time. After that the road ends with the error.
void ReadPatiently(LoadingChain& chain, const Clock& clock, std::function<void(bool isLast)> read,
                   float patience = Patience);
