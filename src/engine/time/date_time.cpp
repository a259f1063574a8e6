/*
 * Formats UTC times as text, and pairs the clock's time with the local offset.
 */
#include "engine/time/date_time.h"

#include <ctime>

std::string UtcText(int64_t unixSeconds) {
    time_t seconds = unixSeconds;
    tm parts{};
    char text[32];
    return {text, std::strftime(text, sizeof text, "%m/%d/%Y %H:%M:%S", gmtime_r(&seconds, &parts))};
}

DateTimeOffset DateTimeService::Now() const {
    auto now = clock_.UtcNow();
    time_t seconds = std::chrono::system_clock::to_time_t(now);
    tm local{};
    localtime_r(&seconds, &local);
    // The offset that applies at this very moment, so it follows daylight saving time.
    return {now, std::chrono::seconds(local.tm_gmtoff)};
}
