// Things that happen once a day.
#pragma once

#include "engine/container/service.h"
#include "engine/files/player_prefs.h"
#include "engine/time/date_time.h"

struct IDailyService : Interface {
    /// Whether the event has happened within the last 24 hours.
    virtual bool IsDailyHandled() const = 0;
    virtual void SetHandledForToday() = 0;
};

class DailyService final : public Implements<IDailyService, IInitializable> {
public:
    DailyService(IPlayerPrefsManager& playerPrefs, IDateTimeService& dateTime)
        : playerPrefs_(playerPrefs), dateTime_(dateTime) {}
    /// Called when a match starts. If the event happened on an earlier day in UTC, it can happen again at once, as the
    /// countdown has promised. If its time is in the future, because the clock was set back, it is replaced by the
    /// present time. Otherwise the event might not happen for years.
    void Initialize() override;
    bool IsDailyHandled() const override;
    void SetHandledForToday() override;

private:
    /// None if it has never happened, or if the time cannot be read.
    std::optional<int64_t> HandledAt() const;

    IPlayerPrefsManager& playerPrefs_;
    IDateTimeService& dateTime_;
};
