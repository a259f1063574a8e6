// Reads saved data from a disk that may fail for a moment.
#pragma once

#include "engine/loading/loading_chain.h"

class Clock;

constexpr float Patience = 5; // seconds

/// Adds a step that calls `read`. While that throws `SaveOutOfReach`, the step tries again for `patience` seconds, and
/// `isLast` marks the last attempt. If that fails too, or with any other error, the chain fails with the error.
void ReadPatiently(LoadingChain& chain, const Clock& clock, std::function<void(bool isLast)> read,
                   float patience = Patience);
