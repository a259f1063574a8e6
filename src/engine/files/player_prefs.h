// The one store of small settings and flags, under typed keys.
#pragma once

#include "engine/container/service.h"
#include "engine/files/preferences.h"

/// What a preference can be.
template <class T>
concept PlayerPref = std::same_as<T, int32_t> || std::same_as<T, bool> || std::same_as<T, float> ||
    std::same_as<T, int64_t> || std::same_as<T, std::string>;

/// Who owns a key decides its type and its default.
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
    /// The default if the key is absent.
    template <PlayerPref T>
    T GetValue(std::string_view key, T defaultValue) const {
        return HasKey(key) ? GetValue<T>(key) : std::move(defaultValue);
    }

    virtual bool HasKey(std::string_view key) const = 0;
    virtual void DeleteKey(std::string_view key) = 0;
    /// Also those of everybody else.
    virtual void DeleteAll() = 0;
    /// Only now are changes sure to outlive a crash.
    virtual void Save() = 0;

protected:
    using Value = std::variant<int32_t, bool, float, int64_t, std::string>;
    virtual void Set(std::string_view key, Value value) = 0;
    /// Of the same type as `plain`, which is the type's zero value.
    virtual Value Get(std::string_view key, Value plain) const = 0;
};

/// Reading an absent key without a default is an error.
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

/// An absent key reads as zero. For tests and scenarios.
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

/// The keys that several services share.
namespace PlayerPrefsKeys {
constexpr const char* MusicOn = "musicon";
constexpr const char* SoundFxOn = "soundfxon";
constexpr const char* VibrationOn = "vibrationon";
} // namespace PlayerPrefsKeys
