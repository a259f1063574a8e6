// The program's log.
#pragma once

#include "engine/data/text.h"
#include "engine/streams/observers.h"

#include <exception>

/// `Exception`: the message of an exception, such as one that ended a hook.
ENUM(ELogLevel, Info, Warning, Error, Exception)

struct LogMessage {
    ELogLevel level;
    std::string text;
};

/// Begin each line with the class that writes it: `Log::Error("[Shop] No container with uid {0}", uid)`. All threads
/// may write. Lines of other threads are delivered with the next line or `Flush` of the main thread.
namespace Log {

template <class... Args>
void Info(std::string_view format, const Args&... args);
template <class... Args>
void Warning(std::string_view format, const Args&... args);
template <class... Args>
void Error(std::string_view format, const Args&... args);

inline void Exception(const std::exception& exception);

void Write(ELogLevel level, std::string text);
void Flush();

/// Called on the main thread for every line that is written.
Subscription OnMessage(std::function<void(const LogMessage&)> observer);

/// Receives each line instead of the console and the observers. Calls `write` to pass the line on to them, or drops it.
/// Set null to remove the handler.
using Handler = std::function<void(const LogMessage& message, const std::function<void(const LogMessage&)>& write)>;
void SetHandler(Handler handler);

/// Lines go to the standard error stream unless this is off. Tests that expect an error use `LogCapture`.
void ToConsole(bool on);

template <class... Args>
void Info(std::string_view format, const Args&... args) {
    Write(ELogLevel::Info, Format(format, args...));
}
template <class... Args>
void Warning(std::string_view format, const Args&... args) {
    Write(ELogLevel::Warning, Format(format, args...));
}
template <class... Args>
void Error(std::string_view format, const Args&... args) {
    Write(ELogLevel::Error, Format(format, args...));
}
inline void Exception(const std::exception& exception) { Write(ELogLevel::Exception, exception.what()); }

} // namespace Log

/// Collects the log for as long as it lives, instead of writing it to the console.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();
    const std::vector<LogMessage>& Messages() const { return messages_; }
    /// Includes exceptions.
    std::vector<std::string> Errors() const;
    bool Has(std::string_view part) const;

private:
    std::vector<LogMessage> messages_;
    Subscription subscription_;
};
