#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"

/// Whether the player has completed the tutorial. The wave mode has none.
struct ITutorialService : Interface {
    virtual bool IsTutorialCompleted() const = 0;
    virtual Subscription OnCompleted(std::function<void()> callback) = 0;
    /// Runs only once on each installation: logs an error if the tutorial has been completed.
    virtual void Start() = 0;
    virtual void Complete() = 0;
};
