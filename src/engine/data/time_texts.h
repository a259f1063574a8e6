// Durations as players read them.
#pragma once

#include <cstdint>
#include <string>

namespace TimeUtils {

/// Two digits for each unit, from the largest one that is needed: "04", "01:15", "01:02:05", and with days
/// "01:01:01:01".
std::string SecondsToString(int64_t seconds);
std::string TimeSpanToString(double seconds);

/// "1m 15s", "1d 1h 1m 1s"
std::string SecondsToFormattedString(int64_t seconds);
std::string TimeSpanToFormattedString(double seconds);

} // namespace TimeUtils

namespace ExtensionFormat {
/// Minutes and seconds, however long: "2:05", "60:00".
std::string TimeLeftFormat(int seconds);
} // namespace ExtensionFormat
