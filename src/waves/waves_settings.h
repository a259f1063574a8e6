#pragma once

#include "model/records/wave.h"

/// The waves that the player has to survive.
class IWavesSettingsBase {
public:
    virtual ~IWavesSettingsBase() = default;
    virtual const Wave& GetFirstWave() const = 0;
    /// Null if no wave has that number.
    virtual const Wave* TryGetWaveByIndex(int index) const = 0;
};
