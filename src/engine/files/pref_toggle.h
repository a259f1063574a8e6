#pragma once

#include "engine/files/player_prefs.h"

/// A setting that is on until the player switches it off, such as music. It is read from the preferences only once.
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
