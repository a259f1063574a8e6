#include "engine/files/killed_files.h"
#include "engine/log/log.h"
#include "foundation/localization/localizer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct LocalizerTest : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    Resources resources{folder.Path()};
    Localizer localizer{resources};
    LogCapture log;

    void Write(const char* locale, const char* json) {
        files.MakeFolder(folder.Path() / "locales");
        WriteSafely(files, folder.Path() / "locales" / (std::string(locale) + ".json"), json);
    }
};

TEST_F(LocalizerTest, TextsOfTheCurrentLocale) {
    Write("en", R"({"BTN_End": "End", "btn_start": null, "nobody knows": "x", "task_1": "Task"})");
    Write("de", R"({"btn_end": "Ende"})");
    EXPECT_THROW(localizer.ToLocString(ELocalizationKey::btn_end), std::logic_error);
    localizer.Initialize({"en", {"locales/en", "locales/de"}}, "de");
    EXPECT_THAT(log.Errors(), ElementsAre("Error parse json, locale: en, key: btn_start"));
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::btn_end), "Ende");
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::task_1), "");

    int changes = 0;
    auto subscription = localizer.OnLocaleChanged([&] { changes++; });
    EXPECT_FALSE(localizer.SwitchCulture("fr"));
    EXPECT_TRUE(localizer.RevertToDefaultCulture());
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::btn_end), "End");
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::task_1), "Task");
    EXPECT_EQ(changes, 1);
}

TEST_F(LocalizerTest, AnUnknownLanguageTakesTheDefault) {
    Write("en", R"({"btn_end": "End"})");
    localizer.Initialize({"en", {"locales/en"}}, "fi");
    EXPECT_EQ(localizer.CurrentLocale(), "en");
    Write("sv", R"({"btn_end": "Slut", "Btn_End": "Slut"})");
    EXPECT_THROW(localizer.Initialize({"en", {"locales/sv"}}, "sv"), DataError);
}

TEST_F(LocalizerTest, WithoutLocalesItStaysEmpty) {
    localizer.Initialize({"en", {}}, "en");
    EXPECT_EQ(localizer.CurrentLocale(), "");
    EXPECT_EQ(log.Errors().size(), 1u);
}

} // namespace
