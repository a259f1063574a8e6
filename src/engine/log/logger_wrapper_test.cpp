/*
 * Tests the quota of a window with made-up times, the wrapper with the real clock, and the
 * escaping of control characters in logged lines.
 */
#include "engine/log/logger_wrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

TEST(LogWindowTest, OnlyTenLinesPassInAHundredMilliseconds) {
    auto start = LogWindow::Clock::now();
    LogWindow window(10, start);
    auto passed = [&](int count, int milliseconds) {
        int n = 0;
        for (int i = 0; i < count; i++) n += window.Passes(start + std::chrono::milliseconds(milliseconds));
        return n;
    };
    EXPECT_EQ(passed(15, 50), 10);
    EXPECT_EQ(passed(1, 99), 0);
    EXPECT_EQ(passed(15, 150), 10); // begins a new period
    // The period began with the line at 150, so at 240 it is 90 ms old and still full.
    EXPECT_EQ(passed(1, 240), 0);
    EXPECT_EQ(passed(15, 600'000), 10);
}

TEST(LoggerWrapperTest, ManyLinesDoNotHideAnException) {
    LogCapture log;
    {
        LoggerWrapper wrapper;
        for (int i = 0; i < 1000; i++) Log::Info("line");
        // No exact number, as it depends on how long the loop takes.
        EXPECT_LT(log.Messages().size(), 1000u);
        Log::Exception(std::runtime_error("broken"));
        EXPECT_TRUE(log.Has("broken"));
    }
    size_t before = log.Messages().size();
    for (int i = 0; i < 1000; i++) Log::Info("line");
    EXPECT_EQ(log.Messages().size(), before + 1000);
}

TEST(LogTest, LinesContainNoControlCharacters) {
    LogCapture log;
    // The literal is split because "1" would otherwise be read as another digit of \x9B.
    Log::Error("{0}", "a\x1B[2Jb\x7F\xC2\x9B"
                      "1mc\rd\te\n\u00E4\u2026");
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"a\\x1B[2Jb\\x7F\\x9B1mc\\x0Dd\te\n\u00E4\u2026"});
}

} // namespace
