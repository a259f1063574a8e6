/*
 * Vibrates the device only while the player's switch for it is on. The switch is tied to an entry
 * in the player preferences, and `Vibrate` asks it anew at each call, so a change counts from the
 * next call on.
 */
#pragma once

#include "engine/container/service.h"
#include "engine/device/device.h"
#include "engine/files/pref_toggle.h"

struct IVibrationService : Interface {
    virtual bool Enabled() const = 0;
    virtual void Enabled(bool enabled) = 0;
    /// Does nothing if the player has switched vibration off.
    virtual void Vibrate() = 0;
};

class VibrationService final : public Implements<IVibrationService> {
public:
    VibrationService(IPlayerPrefsManager& playerPrefsManager, IDevice& device)
        : enabled_(playerPrefsManager, PlayerPrefsKeys::VibrationOn), device_(device) {}
    bool Enabled() const override { return enabled_.Get(); }
    void Enabled(bool enabled) override { enabled_.Set(enabled); }
    void Vibrate() override {
        if (Enabled()) device_.Vibrate();
    }

private:
    PrefToggle enabled_;
    // Not owned: the device has to outlive the service.
    IDevice& device_;
};
