/*
 * Counts the sessions of a log sender and filters the program's log for it. The constructor raises
 * and saves the session number, then subscribes to the log; each message has to pass the exception
 * flag and Takes before it reaches the sender.
 */
#include "services/logging/log_sink.h"

std::string_view TagOf(std::string_view line) {
    size_t begin = line.find('[');
    // Searches from the opening bracket, so "] [Shop] opens" gives "Shop". An opening bracket that
    // is never closed gives an empty tag.
    size_t end = begin == line.npos ? line.npos : line.find(']', begin);
    return end == line.npos ? "" : line.substr(begin + 1, end - begin - 1);
}

LogSink::LogSink(IPlayerPrefsManager& prefs, const char* sessionKey, std::vector<std::string> deniedNames,
                 std::function<void(const LogMessage&)> take)
    : sessionNumber_(prefs.GetValue(sessionKey, 0) + 1), deniedNames_(std::move(deniedNames)) {
    prefs.SetValue(sessionKey, sessionNumber_);
    prefs.Save();
    lines_ = Log::OnMessage([this, take = std::move(take)](const LogMessage& message) {
        if (hasException_) return;
        // Set after the check above, so the first exception is still forwarded and everything
        // after it is not.
        hasException_ = message.level == ELogLevel::Exception;
        if (Takes(message)) take(message);
    });
}

bool LogSink::Takes(const LogMessage& message) const {
    // Errors and exceptions pass without a tag, and warnings are dropped even with one. Only Info
    // lines are judged by their tag.
    if (message.level != ELogLevel::Info) return message.level != ELogLevel::Warning;
    std::string_view tag = TagOf(message.text);
    return !tag.empty() && std::ranges::find(deniedNames_, tag) == deniedNames_.end();
}

std::string LogText::Os(const IDevice& device) { return ToLower(NameOf(device.Info().platform)); }
std::string LogText::Battery(const IDevice& device) { return Format("{0}", device.Battery()); }
std::string LogText::Online(const IDevice& device) { return device.IsOnline() ? "True" : "False"; }
