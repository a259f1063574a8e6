#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"

/// Whether the player has completed the tutorial. The wave mode has none.
struct ITutorialService : Interface {
    virtual bool IsTutorialCompleted() const = 0;
    virtual Subscription OnCompleted(std::function<void()> callback) = 0;
    /// Lets the next start of the game skip the tutorial. Logs an error if the tutorial has been completed.
    virtual void Start() = 0;
    virtual void Complete() = 0;
};
