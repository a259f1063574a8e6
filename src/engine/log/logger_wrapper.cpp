/*
 * Drops log lines beyond a quota for each period. The handler asks one window for exceptions and
 * another for all other lines, so that a flood of lines cannot use up the quota of exceptions.
 */
#include "engine/log/logger_wrapper.h"

bool LogWindow::Passes(Clock::time_point now) {
    constexpr auto length = std::chrono::milliseconds(100);
    if (now - begin_ > length) {
        begin_ = now;
        passed_ = 0;
    } else if (now - begin_ < length && passed_ >= quota_) {
        return false;
    }
    passed_++;
    return true;
}

LoggerWrapper::LoggerWrapper() : lines_(10, LogWindow::Clock::now()), exceptions_(1, LogWindow::Clock::now()) {
    Log::SetHandler([this](const LogMessage& message, auto& write) {
        LogWindow& window = message.level == ELogLevel::Exception ? exceptions_ : lines_;
        if (window.Passes(LogWindow::Clock::now())) write(message);
    });
}
