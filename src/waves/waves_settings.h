#pragma once

#include "engine/interface.h"
#include "model/records/wave.h"

/// The waves that the player has to survive.
struct IWavesSettingsBase : Interface {
    virtual const Wave& GetFirstWave() const = 0;
    /// Null if no wave has that number.
    virtual const Wave* TryGetWaveByIndex(int index) const = 0;
};
