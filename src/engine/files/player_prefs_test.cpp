/*
 * Checks both managers of player preferences: one on top of real files in a temporary folder, the
 * other in memory. A restart is played by destroying one `Preferences` and making another on the
 * same folder.
 */
#include "engine/files/player_prefs.h"
#include "engine/files/preferences_file.h"
#include "engine/files/temporary_folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

// The order of the members matters: they are destroyed from last to first, so the folder is
// deleted after all that uses it.
struct PlayerPrefsTest : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    Clock clock;
    FrameLoop loop{clock};
};

TEST_F(PlayerPrefsTest, EachTypeOfValueIsReadBackAfterARestart) {
    {
        // No frame runs in this test, so `Save` alone writes nothing. The destructor at the end of
        // this block writes the file.
        Preferences preferences(files, loop);
        PersistancePlayerPrefsManager prefs(preferences);
        prefs.SetValue("number", 42);
        prefs.SetValue("flag", true);
        prefs.SetValue("real", 0.5f);
        // Too large for 32 bits, so it would not survive being stored as an integer.
        prefs.SetValue("long", int64_t{-5'000'000'000});
        prefs.SetValue("text", "hello");
        prefs.Save();
    }
    Preferences preferences(files, loop);
    PersistancePlayerPrefsManager prefs(preferences);
    EXPECT_EQ(prefs.GetValue<int>("number"), 42);
    EXPECT_EQ(prefs.GetValue("flag", false), true);
    // A flag is stored as the integer 1, so it can also be read as a number.
    EXPECT_EQ(prefs.GetValue<int>("flag"), 1);
    EXPECT_EQ(prefs.GetValue<float>("real"), 0.5f);
    EXPECT_EQ(prefs.GetValue<int64_t>("long"), -5'000'000'000);
    EXPECT_EQ(preferences.GetText("long"), "-5000000000");
    EXPECT_EQ(prefs.GetValue<std::string>("text"), "hello");

    prefs.SetValue("number", 2);
    EXPECT_FALSE(prefs.GetValue<bool>("number")); // only 1 is true
    EXPECT_THROW(prefs.GetValue<int64_t>("text"), std::invalid_argument);
    prefs.DeleteAll();
    // With a default, the missing key is noticed before `Get` could throw.
    EXPECT_EQ(prefs.GetValue("number", 7), 7);
    EXPECT_THAT([&] { prefs.GetValue<int>("number"); },
                ThrowsMessage<std::invalid_argument>("PlayerPrefs does not contain key number"));
}

TEST_F(PlayerPrefsTest, AnAbsentKeyReadsAsZeroInMemory) {
    InMemoryPlayerPrefsManager prefs;
    EXPECT_EQ(prefs.GetValue<int>("number"), 0);
    EXPECT_EQ(prefs.GetValue("number", 7), 7);
    prefs.SetValue("number", 3);
    prefs.Save();
    EXPECT_EQ(prefs.GetValue("number", 7), 3);
    prefs.DeleteKey("number");
    EXPECT_FALSE(prefs.HasKey("number"));
}

} // namespace
