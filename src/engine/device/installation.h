// Data about this installation of the game: its first start, and its version.
#pragma once

#include "engine/container/service.h"
#include "engine/data/version.h"
#include "engine/device/device.h"
#include "engine/files/player_prefs.h"
#include "engine/time/date_time.h"

struct IFirstStartService : Interface {
    /// Call this when the game starts. The action, if any, runs only at the very first start.
    virtual void SaveFirstStart(std::function<void()> firstStartAction) = 0;
    /// None before the first start.
    virtual std::optional<DateTimeOffset> GetFirstStartTimeUtc() = 0;
};

class FirstStartService : public Implements<IFirstStartService> {
public:
    FirstStartService(IPlayerPrefsManager& prefsManager, IDateTimeService& dateTimeService)
        : FirstStartService(prefsManager, dateTimeService, "Game.FirstStartTs", "Game.FirstStartTimeTs") {}

    void SaveFirstStart(std::function<void()> firstStartAction) override;
    std::optional<DateTimeOffset> GetFirstStartTimeUtc() override;

protected:
    FirstStartService(IPlayerPrefsManager& prefsManager, IDateTimeService& dateTimeService, const char* key,
                      const char* timeKey)
        : prefsManager_(prefsManager), dateTimeService_(dateTimeService), key_(key), timeKey_(timeKey) {}
    /// How the preferences store the time.
    virtual void Write(const char* key, const DateTimeOffset& time) {
        prefsManager_.SetValue(key, time.ToUnixTimeMilliseconds());
    }
    virtual DateTimeOffset Read(const char* key) const {
        return DateTimeOffset::FromUnixTimeMilliseconds(prefsManager_.GetValue<int64_t>(key));
    }

    IPlayerPrefsManager& prefsManager_;

private:
    IDateTimeService& dateTimeService_;
    const char *key_, *timeKey_;
    std::optional<DateTimeOffset> firstTimeUtc_;
};

/// Stores the time as a text, "05/27/2024 18:30:05".
class FirstStartStringService final : public FirstStartService {
public:
    FirstStartStringService(IPlayerPrefsManager& prefsManager, IDateTimeService& dateTimeService)
        : FirstStartService(prefsManager, dateTimeService, "Game.FirstStart", "Game.FirstStartTime") {}

protected:
    void Write(const char* key, const DateTimeOffset& time) override;
    DateTimeOffset Read(const char* key) const override;
};

struct IAppVersionService : Interface {
    virtual Version GetVersion() const = 0;
};

/// Stores the running version in the preferences.
class AppVersionService final : public Implements<IAppVersionService, IInitializable> {
public:
    void Initialize() override;
    Version GetVersion() const override { return Version::FromString(device_.Info().appVersion); }

private:
    IPlayerPrefsManager& playerPrefs_ = Need();
    IDevice& device_ = Need();
};
