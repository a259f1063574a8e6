// Shared by both log senders: which lines they send, and what they add about the device.
#pragma once

#include "engine/data/fields.h"
#include "engine/device/device.h"
#include "engine/files/player_prefs.h"
#include "engine/log/log.h"

/// Takes errors, and lines with a tag such as "[TravelService] …" unless the tag is denied. Stops after the first
/// exception, because the exception may be the cause of all later errors.
class LogSink {
public:
    /// `sessionKey` is the preference that counts the starts of the game.
    LogSink(IPlayerPrefsManager& prefs, const char* sessionKey, std::vector<std::string> deniedNames,
            std::function<void(const LogMessage&)> take);

    int SessionNumber() const { return sessionNumber_; }

private:
    bool Takes(const LogMessage& message) const;

    int sessionNumber_;
    std::vector<std::string> deniedNames_;
    bool hasException_ = false;
    Subscription lines_;
};

/// The name in the first brackets of a line. Empty if there are none.
std::string_view TagOf(std::string_view line);

namespace LogText {

std::string Os(const IDevice& device);
std::string Battery(const IDevice& device);
std::string Online(const IDevice& device);

} // namespace LogText
