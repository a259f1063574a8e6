/*
 * Records reports in memory and answers the request for a device identifier one frame later.
 */
#include "engine/store/analytics_sdk.h"

void AnalyticsEmulator::ReportEvent(std::string name, Json parameters) {
    events.emplace_back(std::move(name), std::move(parameters));
    // Report 10001 pushes out the first one.
    if (events.size() > Kept) events.pop_front();
}

void AnalyticsEmulator::ReportRevenue(Revenue revenue) { revenues.push_back(std::move(revenue)); }

Subscription AnalyticsEmulator::RequestDeviceId(std::function<void(const std::string&, const std::string&)> done) {
    // A set error wins: the identifier is then passed as empty.
    return timers_.NextFrame(
        [this, done = std::move(done)] { done(deviceIdError.empty() ? deviceId : "", deviceIdError); });
}
