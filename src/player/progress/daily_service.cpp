/*
 * Remembers when the daily event last happened, as text in the player preferences, and derives
 * from it whether the event may happen again. The system at the end reacts to the daily signal: if
 * the event does not count as handled, it resets the survival points limit and then stores the
 * present time, so that a repeated signal does nothing.
 */
#include "player/progress/daily_service.h"

#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/log/printable.h"
#include "items/transaction_service.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"

#include <ctime>

static constexpr const char* DateKey = "daily_event_date";

/// Reads "12/18/2026 09:49:19 +00:00". None for any other format.
static std::optional<int64_t> ReadSeconds(const std::string& text) {
    tm parts{};
    const char* end = strptime(text.c_str(), "%m/%d/%Y %H:%M:%S %z", &parts);
    if (!end || *end) return std::nullopt;
    // Read before the call of timegm, which overwrites the offset in parts. For 09:49:19 +02:00,
    // timegm takes the clock time as UTC, and subtracting 7200 seconds gives 07:49:19 UTC.
    long offset = parts.tm_gmtoff;
    return int64_t{timegm(&parts)} - offset;
}

std::optional<int64_t> DailyService::HandledAt() const {
    auto text = playerPrefs_.GetValue<std::string>(DateKey, "");
    if (text.empty()) return std::nullopt;
    auto handled = ReadSeconds(text);
    if (!handled) Log::Error("[DailyService] \"{0}\" is no date and time", Excerpt(text));
    return handled;
}

void DailyService::Initialize() {
    constexpr int64_t DayS = 24 * 60 * 60;
    auto handled = HandledAt();
    int64_t now = dateTime_.UtcNow().ToUnixTimeSeconds();
    // An empty optional is less than any number, so a missing time takes neither branch. With an
    // event at 23:00 and a start at 01:00, the days differ and the time is cleared after only two
    // hours.
    if (handled > now) SetHandledForToday();
    else if (handled && *handled / DayS < now / DayS) playerPrefs_.SetValue(DateKey, "");
}

bool DailyService::IsDailyHandled() const {
    auto handled = HandledAt();
    return handled && dateTime_.UtcNow().ToUnixTimeSeconds() - *handled < 24 * 60 * 60;
}

void DailyService::SetHandledForToday() {
    // The offset is appended because ReadSeconds rejects a text without one.
    playerPrefs_.SetValue(DateKey, UtcText(dateTime_.UtcNow().ToUnixTimeSeconds()) + " +00:00");
    playerPrefs_.Save();
}

namespace {

struct SignalHandleDailySystem final : ASingleDestroyedReactiveSystem<SignalEntity> {
    Trigger GetTrigger() const override { return SignalMatcher::SignalHandleDaily().Added(); }
    void ExecuteOne(SignalEntity&) override {
        if (daily_.IsDailyHandled()) return;
        limit_.ResetLimit();
        daily_.SetHandledForToday();
    }

    IDailyService& daily_ = Need();
    ISurvivalPointsLimit& limit_ = Need();
};
REGISTER_GAME_SYSTEM(SignalHandleDailySystem)

} // namespace

REGISTER_SERVICE(DailyService)
