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

class DailyService final : public Implements<IDailyService> {
public:
    DailyService(IPlayerPrefsManager& playerPrefs, IDateTimeService& dateTime)
        : playerPrefs_(playerPrefs), dateTime_(dateTime) {}
    bool IsDailyHandled() const override;
    void SetHandledForToday() override;

private:
    IPlayerPrefsManager& playerPrefs_;
    IDateTimeService& dateTime_;
};
