#pragma once

#include "engine/interface.h"

/// How fast the game as a whole progresses.
struct IProgressSettingsBase : Interface {
    /// Multiplies all experience that the player gains.
    virtual float ExperienceCoefficient() const = 0;
    // How fast the player gets thirsty and hungry.
    virtual float ThirstCoefficient() const = 0;
    virtual float HungerCoefficient() const = 0;
};
