/*
 * Checks the level calculator against a small table, and the daily service against a clock that
 * the tests set by hand. The daily tests store a date, move the clock and ask whether the day
 * still counts as handled; some call Initialize in between, which changes the outcome.
 */
#include "player/progress/daily_service.h"
#include "player/progress/player_level_calculator.h"
#include "services/services_harness.h"

namespace {

// Level 1 ends before 100 points, level 2 before 250. The calculator keeps a reference, so a test
// can change the rows afterwards.
struct Progression final : IPlayerXpProgressionVo {
    std::vector<PlayerLevelProgression> rows{{1, 100}, {2, 250}, {3, 500}};
    const std::vector<PlayerLevelProgression>& PlayerXpProgressions() const override { return rows; }
};

TEST(PlayerLevelCalculatorTest, FindsLevelAndProgress) {
    Progression progression;
    PlayerLevelCalculator calculator(progression);
    // 50 points give 50 / 99, rounded to 0.51. At 99 the quotient is 1, whose fraction is 0. 600
    // points stay on the last level and give 350 / 249 = 1.41, of which 0.41 is kept.
    struct {
        int xp, level;
        float progress;
    } cases[] = {
        {0, 1, 0}, {50, 1, 0.51f}, {99, 1, 0}, {100, 2, 0}, {175, 2, 0.5f}, {499, 3, 0}, {600, 3, 0.41f},
    };
    for (auto& [xp, level, progress] : cases) {
        EXPECT_EQ(calculator.CalcCurrentPlayerLevelByXp(xp), level) << xp;
        EXPECT_FLOAT_EQ(calculator.CalcPlayerLevelProgress(xp), progress) << xp;
    }
    // First and last point are both 0 here, which would otherwise divide by zero.
    progression.rows = {{1, 1}};
    EXPECT_EQ(calculator.CalcPlayerLevelProgress(0), 0) << "a level of one point";
    progression.rows.clear();
    EXPECT_EQ(calculator.CalcCurrentPlayerLevelByXp(7), 0);
}

struct DailyServiceTest : ServicesFixture {
    DailyService daily{prefs, dateTime};
    void Now(int64_t seconds) { clock.UtcNow(std::chrono::system_clock::time_point(std::chrono::seconds(seconds))); }
};

TEST_F(DailyServiceTest, ADayIsTwentyFourHours) {
    constexpr int64_t Then = 1797587359; // 18 December 2026, 09:49:19
    EXPECT_FALSE(daily.IsDailyHandled());
    Now(Then);
    daily.SetHandledForToday();
    EXPECT_EQ(prefs.GetValue<std::string>("daily_event_date"), "12/18/2026 09:49:19 +00:00");
    // A clock before the stored time still counts as handled. The day ends at exactly 86400
    // seconds.
    for (auto [passed, handled] : {std::pair(-9999, true), {0, true}, {86399, true}, {86400, false}}) {
        Now(Then + passed);
        EXPECT_EQ(daily.IsDailyHandled(), handled) << passed;
    }
    // The same instant written with another offset, so the limits below stay the same.
    prefs.SetValue("daily_event_date", "12/18/2026 12:49:19 +03:00");
    Now(Then + 86399);
    EXPECT_TRUE(daily.IsDailyHandled());
    Now(Then + 86400);
    EXPECT_FALSE(daily.IsDailyHandled());
}

TEST_F(DailyServiceTest, AClockSetBackDelaysTheNextDayByOneDayAtMost) {
    constexpr int64_t Now2030 = 1893456000, Now2026 = 1797587359;
    Now(Now2030);
    daily.SetHandledForToday();
    Now(Now2026);
    // Without this call the date stored in 2030 would lie ahead for years and keep the day
    // handled.
    daily.Initialize();
    EXPECT_TRUE(daily.IsDailyHandled());
    Now(Now2026 + 86400);
    EXPECT_FALSE(daily.IsDailyHandled());
}

TEST_F(DailyServiceTest, ADayEndsEvenWithoutPlaying) {
    constexpr int64_t Evening = 1797624000, Midnight = 1797638400; // 18 December 2026, 20:00, and the next midnight
    Now(Evening);
    daily.SetHandledForToday();
    for (auto [when, handled] : {std::pair(Midnight - 1, true), {Midnight, false}}) {
        Now(when);
        // Only four hours lie between evening and midnight, so it is Initialize that ends the day
        // here, not the 24 hours.
        daily.Initialize();
        EXPECT_EQ(daily.IsDailyHandled(), handled) << when;
    }
}

TEST_F(DailyServiceTest, AnUnreadableDateCountsAsANewDay) {
    LogCapture log;
    prefs.SetValue("daily_event_date", "yesterday");
    EXPECT_FALSE(daily.IsDailyHandled());
    // The bad date is logged once and doesn't throw.
    EXPECT_EQ(log.Errors().size(), 1u);
}

} // namespace
