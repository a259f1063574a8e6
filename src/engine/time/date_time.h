// The game's only source of dates.
#pragma once

#include "engine/container/service.h"
#include "engine/time/clock.h"

/// A moment, and the difference between local time and UTC.
struct DateTimeOffset {
    std::chrono::system_clock::time_point utc;
    std::chrono::seconds offset{};

    /// Whole seconds, rounded down.
    int64_t ToUnixTimeSeconds() const {
        return std::chrono::floor<std::chrono::seconds>(utc.time_since_epoch()).count();
    }
    int64_t ToUnixTimeMilliseconds() const {
        return std::chrono::floor<std::chrono::milliseconds>(utc.time_since_epoch()).count();
    }
    static DateTimeOffset FromUnixTimeMilliseconds(int64_t milliseconds) {
        return {std::chrono::system_clock::time_point(std::chrono::milliseconds(milliseconds))};
    }
    bool operator==(const DateTimeOffset& other) const { return utc == other.utc; }
};

/// Returns a text such as "12/18/2026 09:49:19", as in the preferences and on the screen.
std::string UtcText(int64_t unixSeconds);

struct IDateTimeService : Interface {
    virtual DateTimeOffset UtcNow() const = 0;
    /// Returns the current moment in the device's local time.
    virtual DateTimeOffset Now() const = 0;
};

class DateTimeService final : public Implements<IDateTimeService> {
public:
    explicit DateTimeService(Clock& clock) : clock_(clock) {}
    DateTimeOffset UtcNow() const override { return {clock_.UtcNow()}; }
    DateTimeOffset Now() const override;

private:
    const Clock& clock_;
};
