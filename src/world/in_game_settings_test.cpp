/*
 * Checks how stored settings and defaults combine, by starting the service again and again over
 * the same prefs in memory.
 */
#include "world/in_game_settings.h"

#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

struct Defaults final : IDefaultInGameSettingsBase {
    InGameSettingsVo settings{.CameraSensitivity = 3, .AntiAliasingType = EAntiAliasingType::AntiAliasing2X};
    const InGameSettingsVo& GetDefaultSettings() const override { return settings; }
};

struct InGameSettings : testing::Test {
    InMemoryPlayerPrefsManager prefs;
    Defaults defaults;

    // Each call makes a new service, as a restart of the game would, so only `prefs` carries
    // settings from one call to the next. The result is a copy, because the service ends here.
    InGameSettingsVo Start() {
        InGameSettingsService service(prefs, defaults);
        service.Initialize();
        return service.Settings();
    }
};

TEST_F(InGameSettings, AreTheDefaultsUntilChanged) {
    EXPECT_EQ(Start().CameraSensitivity, 3);
    defaults.settings.CameraSensitivity = 5;
    EXPECT_EQ(Start().CameraSensitivity, 5);

    InGameSettingsService service(prefs, defaults);
    service.SaveSettings(
        {.MusicVolume = 0.5f, .CameraSensitivity = 2, .AntiAliasingType = EAntiAliasingType::AntiAliasing4X});
    Json stored = Json::Parse(prefs.GetValue<std::string>("InGameSettings"));
    // Fields left at zero or false are written too: three switches, two volumes, two distances,
    // the sensitivity and the anti-aliasing type.
    EXPECT_EQ(stored.Entries().size(), 9u);
    EXPECT_EQ(stored["AntiAliasingType"], Json(4));

    // The saved 2 wins over the present default of 5.
    EXPECT_EQ(Start().CameraSensitivity, 2);
    EXPECT_EQ(Start().AntiAliasingType, EAntiAliasingType::AntiAliasing4X);

    prefs.SetValue("InGameSettings", R"({ "MusicVolume": 0.5 })"); // saved before there were other options
    EXPECT_EQ(Start().MusicVolume, 0.5f);
    EXPECT_EQ(Start().CameraSensitivity, 5);
}

TEST_F(InGameSettings, AreTheDefaultsIfTheStoredOnesAreBroken) {
    LogCapture log;
    // The text breaks off before the value, so parsing fails and the defaults stay.
    prefs.SetValue("InGameSettings", "{\"MusicVolume\": ");
    EXPECT_EQ(Start().CameraSensitivity, 3);
    EXPECT_EQ(log.Errors().size(), 1u);
}

} // namespace
