/*
 * Computes the time left from the UTC clock in Unix seconds.
 */
#include "model/systems/countdown_systems.h"

float CalcCountdownByEndTimestamp(int64_t end, const IDateTimeService& dateTimeService) {
    // With end 100 and present time 130, the difference of -30 becomes 0.
    return static_cast<float>(std::max<int64_t>(end - dateTimeService.UtcNow().ToUnixTimeSeconds(), 0));
}
