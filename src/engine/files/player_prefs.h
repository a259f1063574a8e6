// Stores small settings, such as whether the player wants music.
#pragma once

#include "engine/container/service.h"
#include "engine/files/preferences.h"

#include <concepts>
#include <map>
#include <tuple>
#include <variant>

/// The types that a preference can have.
template <class T>
concept PlayerPref = std::same_as<T, int32_t> || std::same_as<T, bool> || std::same_as<T, float> ||
    std::same_as<T, int64_t> || std::same_as<T, std::string>;

/// Values by key. The class that uses a key decides its type and its default.
class IPlayerPrefsManager {
public:
    virtual ~IPlayerPrefsManager() = default;

    template <PlayerPref T>
    void SetValue(std::string_view key, T value) {
        Set(key, Value(std::move(value)));
    }
    void SetValue(std::string_view key, const char* value) { Set(key, Value(std::string(value))); }

    template <PlayerPref T>
    T GetValue(std::string_view key) const {
        return std::get<T>(Get(key, Value(T())));
    }
    template <PlayerPref T>
    T GetValue(std::string_view key, T defaultValue) const {
        return HasKey(key) ? GetValue<T>(key) : std::move(defaultValue);
    }

    virtual bool HasKey(std::string_view key) const = 0;
    virtual void DeleteKey(std::string_view key) = 0;
    /// Deletes all keys, of every class.
    virtual void DeleteAll() = 0;
    /// Changes survive a crash only after this.
    virtual void Save() = 0;

protected:
    using Value = std::variant<int32_t, bool, float, int64_t, std::string>;
    virtual void Set(std::string_view key, Value value) = 0;
    /// Returns a value of the same type as `plain`, which is the zero of that type.
    virtual Value Get(std::string_view key, Value plain) const = 0;
};

/// Keeps the preferences on the disk. Reading a missing key without a default throws.
class PersistancePlayerPrefsManager final : public Implements<IPlayerPrefsManager> {
public:
    explicit PersistancePlayerPrefsManager(IPreferences& preferences) : preferences_(preferences) {}

    bool HasKey(std::string_view key) const override { return preferences_.Has(key); }
    void DeleteKey(std::string_view key) override { preferences_.Delete(key); }
    void DeleteAll() override { preferences_.DeleteAll(); }
    void Save() override { preferences_.Save(); }

protected:
    void Set(std::string_view key, Value value) override;
    Value Get(std::string_view key, Value plain) const override;

private:
    IPreferences& preferences_;
};

/// A missing key reads as zero. For tests and scenarios.
class InMemoryPlayerPrefsManager final : public Implements<IPlayerPrefsManager> {
public:
    bool HasKey(std::string_view key) const override { return values_.contains(key); }
    void DeleteKey(std::string_view key) override;
    void DeleteAll() override { values_.clear(); }
    void Save() override {}

protected:
    void Set(std::string_view key, Value value) override {
        values_.insert_or_assign(std::string(key), std::move(value));
    }
    Value Get(std::string_view key, Value plain) const override;

private:
    std::map<std::string, Value, std::less<>> values_;
};

/// Keys that several services share.
namespace PlayerPrefsKeys {
constexpr const char* MusicOn = "musicon";
constexpr const char* SoundFxOn = "soundfxon";
constexpr const char* VibrationOn = "vibrationon";
} // namespace PlayerPrefsKeys
