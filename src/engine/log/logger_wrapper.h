// Limits floods of log lines, for the device and for services that send them.
#pragma once

#include "engine/log/log.h"

#include <chrono>

/// Lets `quota` lines pass in 100 ms. The first line after that begins the next 100 ms.
class LogWindow {
public:
    using Clock = std::chrono::steady_clock;
    LogWindow(int quota, Clock::time_point now) : quota_(quota), begin_(now) {}
    bool Passes(Clock::time_point now);

private:
    int quota_, passed_ = 0;
    Clock::time_point begin_;
};

/// While this object exists, the log takes 10 lines and one exception in each 100 ms. All others are lost.
class LoggerWrapper {
public:
    LoggerWrapper();
    LoggerWrapper(const LoggerWrapper&) = delete;
    LoggerWrapper& operator=(const LoggerWrapper&) = delete;
    ~LoggerWrapper() { Log::SetHandler(nullptr); }

private:
    LogWindow lines_, exceptions_;
};
