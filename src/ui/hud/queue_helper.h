#pragma once

#include "engine/interface.h"

/// Runs actions one after another, with pauses, for example to show notices. Each user has its own queue, with one
/// duration and one condition for all actions.
struct IQueueHelper : Interface {
    /// Runs `action` when its turn comes. The next one runs after `duration`.
    virtual void AddToQueue(std::function<void()> action, float duration) = 0;
    /// Also waits until `condition` is true.
    virtual void AddToQueueCondition(std::function<void()> action, std::function<bool()> condition, float duration) = 0;
    virtual void Reset() = 0;
};
