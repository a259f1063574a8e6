/*
 * Turns seconds into text, either padded like a clock or with a letter for each unit. The integer
 * functions forward to those for double, which raise negative input to 0 and split it with Span.
 * The largest unit that is not zero picks the pattern; smaller units then appear even if they are
 * zero.
 */
#include "engine/data/time_texts.h"

#include "engine/data/text.h"

namespace {

struct Span {
    int64_t days, hours, minutes, seconds;
    // Days do not wrap: 90061 gives 1 day, 25 % 24 = 1 hour, 1501 % 60 = 1 minute and 1 second.
    explicit Span(int64_t total)
        : days(total / 86400), hours(total / 3600 % 24), minutes(total / 60 % 60), seconds(total % 60) {}
};

} // namespace

std::string TimeUtils::SecondsToString(int64_t seconds) { return TimeSpanToString(static_cast<double>(seconds)); }

std::string TimeUtils::TimeSpanToString(double seconds) {
    seconds = std::max(seconds, 0.);
    // Below ten seconds the value is rounded, so 4.6 gives "05"; from ten on the fraction is
    // dropped, so 10.9 gives "10".
    if (seconds < 10) return Format("{0:D2}", static_cast<int>(std::nearbyint(seconds)));
    Span span(static_cast<int64_t>(seconds));
    if (span.days) return Format("{0:D2}:{1:D2}:{2:D2}:{3:D2}", span.days, span.hours, span.minutes, span.seconds);
    if (span.hours) return Format("{0:D2}:{1:D2}:{2:D2}", span.hours, span.minutes, span.seconds);
    if (span.minutes) return Format("{0:D2}:{1:D2}", span.minutes, span.seconds);
    return Format("{0:D2}", span.seconds);
}

std::string TimeUtils::SecondsToFormattedString(int64_t seconds) {
    return TimeSpanToFormattedString(static_cast<double>(seconds));
}

std::string TimeUtils::TimeSpanToFormattedString(double seconds) {
    Span span(static_cast<int64_t>(std::max(seconds, 0.)));
    if (span.days) return Format("{0:D}d {1:D}h {2:D}m {3:D}s", span.days, span.hours, span.minutes, span.seconds);
    if (span.hours) return Format("{0:D}h {1:D}m {2:D}s", span.hours, span.minutes, span.seconds);
    if (span.minutes) return Format("{0:D}m {1:D}s", span.minutes, span.seconds);
    return Format("{0:D}s", span.seconds);
}

std::string ExtensionFormat::TimeLeftFormat(int seconds) { return Format("{0}:{1:D2}", seconds / 60, seconds % 60); }
