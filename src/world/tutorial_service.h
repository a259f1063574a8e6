#pragma once

#include "engine/streams/subscription.h"

/// Whether the player has been taught. There is no tutorial in the wave mode.
class ITutorialService {
public:
    virtual ~ITutorialService() = default;
    virtual bool IsTutorialCompleted() const = 0;
    virtual Subscription OnCompleted(std::function<void()> callback) = 0;
    /// Never again on this installation. An error is logged if it is completed.
    virtual void Start() = 0;
    virtual void Complete() = 0;
};
