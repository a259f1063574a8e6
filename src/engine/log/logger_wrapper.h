// Keeps floods of log lines from the device and from those who send them away.
#pragma once

#include "engine/log/log.h"

/// Lets so many pass in each stretch of 100 ms. A stretch begins with the first one after the last stretch is over.
class LogWindow {
public:
    using Clock = std::chrono::steady_clock;
    LogWindow(int quota, Clock::time_point now) : quota_(quota), begin_(now) {}
    bool Passes(Clock::time_point now);

private:
    int quota_, passed_ = 0;
    Clock::time_point begin_;
};

/// While it lives, 10 lines pass in 100 ms and, counted apart, one exception. The others are lost.
class LoggerWrapper {
public:
    LoggerWrapper();
    LoggerWrapper(const LoggerWrapper&) = delete;
    LoggerWrapper& operator=(const LoggerWrapper&) = delete;
    ~LoggerWrapper() { Log::SetHandler(nullptr); }

private:
    LogWindow lines_, exceptions_;
};
