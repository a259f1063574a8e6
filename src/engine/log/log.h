// The program's log.
#pragma once

#include "engine/data/text.h"
#include "engine/streams/observers.h"

/// An exception is one that nobody caught in time: it ended a hook.
ENUM(ELogLevel, Info, Warning, Error, Exception)

struct LogMessage {
    ELogLevel level;
    std::string text;
};

/// Lines begin with the class that speaks: `Log::Error("[Shop] No container with uid {0}", uid)`.
/// May be called from any thread; a line of another thread reaches the observers with the next line or `Flush` of
/// the main thread.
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

/// Called for every line that is written, on the main thread.
Subscription OnMessage(std::function<void(const LogMessage&)> observer);

/// What becomes of a line before anybody sees it; it may drop the line by not calling `write`. Null puts the plain one
/// back.
using Handler = std::function<void(const LogMessage& message, const std::function<void(const LogMessage&)>& write)>;
void SetHandler(Handler handler);

/// Lines go to the standard error stream unless this is off. Tests that expect an error collect it instead.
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

/// Collects what is logged while it lives, in place of the console.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();
    const std::vector<LogMessage>& Messages() const { return messages_; }
    /// Exceptions included.
    std::vector<std::string> Errors() const;
    bool Has(std::string_view part) const;

private:
    std::vector<LogMessage> messages_;
    Subscription subscription_;
};
