#include "engine/time/date_time.h"

#include <ctime>

DateTimeOffset DateTimeService::Now() const {
    auto now = clock_.UtcNow();
    time_t seconds = std::chrono::system_clock::to_time_t(now);
    tm local{};
    localtime_r(&seconds, &local);
    return {now, std::chrono::seconds(local.tm_gmtoff)};
}
