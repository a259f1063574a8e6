#pragma once

#include "engine/files/player_prefs.h"

/// A switch of the player's that is on by default. It is read only once.
class PrefToggle {
public:
    PrefToggle(IPlayerPrefsManager& prefs, const char* key) : prefs_(prefs), key_(key) {}

    bool Get() const {
        if (!value_) value_ = prefs_.GetValue(key_, true);
        return *value_;
    }
    void Set(bool value) {
        prefs_.SetValue(key_, value);
        value_ = value;
    }

private:
    IPlayerPrefsManager& prefs_;
    const char* key_;
    mutable std::optional<bool> value_;
};
