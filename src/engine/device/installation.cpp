/*
 * Remembers the first start and the running version in the preferences. The presence of a key, not
 * its value, marks a first start.
 */
#include "engine/device/installation.h"

#include "engine/data/text.h"
#include "engine/log/printable.h"

#include <ctime>

void FirstStartService::SaveFirstStart(std::function<void()> firstStartAction) {
    bool first = !prefsManager_.HasKey(key_);
    // Stores true at the first start and false at later ones. Save comes last, so the flag and the
    // time are written together.
    prefsManager_.SetValue(key_, first);
    if (first) {
        if (firstStartAction) firstStartAction();
        Write(timeKey_, dateTimeService_.UtcNow());
    }
    prefsManager_.Save();
}

std::optional<DateTimeOffset> FirstStartService::GetFirstStartTimeUtc() {
    if (!prefsManager_.HasKey(timeKey_)) return {};
    // Read once, then answered from memory.
    if (!firstTimeUtc_) firstTimeUtc_ = Read(timeKey_);
    return firstTimeUtc_;
}

void FirstStartStringService::Write(const char* key, const DateTimeOffset& time) {
    prefsManager_.SetValue(key, UtcText(time.ToUnixTimeSeconds()));
}

DateTimeOffset FirstStartStringService::Read(const char* key) const {
    auto text = prefsManager_.GetValue<std::string>(key);
    tm parts{};
    const char* end = strptime(text.c_str(), "%m/%d/%Y %H:%M:%S", &parts);
    // strptime returns null on a mismatch, otherwise the first unread character, so text after the
    // time is refused too.
    if (!end || *end) throw std::invalid_argument(Format("\"{0}\" is no date and time", Excerpt(text)));
    // timegm takes the parts as UTC; mktime would shift them by the local time zone.
    return DateTimeOffset::FromUnixTimeMilliseconds(int64_t{timegm(&parts)} * 1000);
}

void AppVersionService::Initialize() {
    playerPrefs_.SetValue("AppVersion", device_.Info().appVersion);
    playerPrefs_.Save();
}
