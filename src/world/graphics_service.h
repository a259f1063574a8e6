// Graphics settings that the player can lower to make the game faster.
#pragma once

#include "engine/interface.h"

struct IGraphicsService : Interface {
    virtual bool ShadowEnabled() const = 0;
    virtual void ShadowEnabled(bool enabled) = 0;
    /// Samples: 0, 2, 4 or 8.
    virtual int AntiAliasing() const = 0;
    virtual void AntiAliasing(int samples) = 0;
    /// How far the player's cameras see.
    virtual float ViewDistance() const = 0;
    virtual void ViewDistance(float distance) = 0;
};
