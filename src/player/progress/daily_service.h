// What happens once a day.
#pragma once

#include "engine/container/service.h"
#include "engine/files/player_prefs.h"
#include "engine/time/date_time.h"

class IDailyService {
public:
    virtual ~IDailyService() = default;
    /// Within the last 24 hours.
    virtual bool IsDailyHandled() const = 0;
    virtual void SetHandledForToday() = 0;
};

class DailyService final : public Implements<IDailyService, IInitializable> {
public:
    DailyService(IPlayerPrefsManager& playerPrefs, IDateTimeService& dateTime)
        : playerPrefs_(playerPrefs), dateTime_(dateTime) {}
    /// A match starts. A day in UTC that ended while nobody played is over, as its countdown has promised. If the clock
    /// was set back, the day that was handled is still to come, and would last for years.
    void Initialize() override;
    bool IsDailyHandled() const override;
    void SetHandledForToday() override;

private:
    /// None if there was none yet, or if nobody can read when.
    std::optional<int64_t> HandledAt() const;

    IPlayerPrefsManager& playerPrefs_;
    IDateTimeService& dateTime_;
};
