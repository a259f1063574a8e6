/*
 * Checks how versions are read and compared, and that the time of the first start is saved once
 * and survives a restart. Both first-start services go through the same steps on one set of
 * in-memory preferences, with a clock that the test sets by hand.
 */
#include "engine/device/installation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ThrowsMessage;

TEST(VersionTest, ReadsThreeNumbersAndComparesThem) {
    struct Case {
        const char *text, *shown;
    };
    // Parts left out count as 0, and what follows the third number is ignored.
    for (auto& [text, shown] : {Case{"1.7.0", "1.7.0"}, {"1.7", "1.7.0"}, {"2", "2.0.0"}, {"1.2.3.x", "1.2.3"}})
        EXPECT_EQ(ToText(Version::FromString(text)), shown);
    // The last text is too large for a 32-bit number and must be refused, not wrapped.
    for (const char* text : {"", "1.x.0", "1..2", "99999999999"})
        EXPECT_THROW(Version::FromString(text), std::invalid_argument) << text;
    EXPECT_THAT([] { Version::FromString("beta"); },
                ThrowsMessage<std::invalid_argument>("version beta has wrong format"));
    EXPECT_LT((Version{0, 9, 9}), (Version{1, 0, 0}));
    EXPECT_GT((Version{1, 10, 0}), (Version{1, 9, 0}));
}

TEST(InstallationTest, RemembersTheFirstStart) {
    Clock clock;
    DateTimeService time(clock);
    InMemoryPlayerPrefsManager prefs;
    auto first = DateTimeOffset::FromUnixTimeMilliseconds(1'716'834'605'000);
    auto check = [&]<class T>(std::type_identity<T>) {
        clock.UtcNow(first.utc);
        T service(prefs, time);
        // Holds for the second service too, although it shares `prefs` with the first, so neither
        // may read the other's entry.
        EXPECT_EQ(service.GetFirstStartTimeUtc(), std::nullopt);
        int actions = 0;
        service.SaveFirstStart([&] { actions++; });
        clock.UtcNow(first.utc + std::chrono::hours(5));
        T next(prefs, time); // after a restart
        next.SaveFirstStart([&] { actions++; });
        EXPECT_EQ(actions, 1);
        EXPECT_EQ(next.GetFirstStartTimeUtc(), first);
    };
    check(std::type_identity<FirstStartService>());
    check(std::type_identity<FirstStartStringService>());
    // The text ends at whole seconds. That is why `first` has no milliseconds: they would be lost
    // on the way back.
    EXPECT_EQ(prefs.GetValue<std::string>("Game.FirstStartTime"), "05/27/2024 18:30:05");
}

} // namespace
