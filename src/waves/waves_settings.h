#pragma once

#include "engine/interface.h"
#include "model/records/wave.h"

/// The waves that the player has to survive.
struct IWavesSettingsBase : Interface {
    virtual const Wave& GetFirstWave() const = 0;
    /// Null if no wave has that number.
    virtual const Wave* TryGetWaveByIndex(int index) const = 0;
};

/// The best weapon for beating this wave or one before it. Players who have missed a weapon get it with the next wave
/// that they beat.
EObjectType BestWeapon(const IWavesSettingsBase& waves, int index);
