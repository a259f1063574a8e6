/*
 * Tests how the localizer reads locale files, switches between them and updates the texts on scene
 * objects. Each test writes its own JSON files to a temporary folder, from which Resources loads
 * them by a path without the extension. Initialize has to come before the first lookup, and errors
 * are read from the captured log.
 */
#include "engine/engine.h"
#include "engine/files/killed_files.h"
#include "engine/log/log.h"
#include "foundation/localization/localized_objects.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

// The folder must stay the first member, as files and resources are built from its path, and the
// localizer from resources.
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
    // A lookup before Initialize is an error of the caller, not an empty text.
    EXPECT_THROW(localizer.ToLocString(ELocalizationKey::btn_end), std::logic_error);
    localizer.Initialize({"en", {"locales/en", "locales/de"}}, "de");
    // Only the null is reported. The odd case of BTN_End and the unknown key pass without an
    // error.
    EXPECT_THAT(log.Errors(), ElementsAre("Error parse json, locale: en, key: btn_start"));
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::btn_end), "Ende");
    // The German file lacks this key, and the English text does not step in.
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::task_1), "");

    int changes = 0;
    auto subscription = localizer.OnLocaleChanged([&] { changes++; });
    EXPECT_FALSE(localizer.SwitchCulture("fr"));
    EXPECT_TRUE(localizer.RevertToDefaultCulture());
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::btn_end), "End");
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::task_1), "Task");
    // The failed switch to "fr" tells no listener, so only the return to the default counts.
    EXPECT_EQ(changes, 1);
}

TEST_F(LocalizerTest, AnUnknownLanguageTakesTheDefault) {
    Write("en", R"({"btn_end": "End"})");
    localizer.Initialize({"en", {"locales/en"}}, "fi");
    EXPECT_EQ(localizer.CurrentLocale(), "en");
    // Both keys are the same once case is ignored, and such a double makes the whole file invalid.
    Write("sv", R"({"btn_end": "Slut", "Btn_End": "Slut"})");
    EXPECT_THROW(localizer.Initialize({"en", {"locales/sv"}}, "sv"), DataError);
}

TEST_F(LocalizerTest, ObjectsShowTheirTextInEachLanguage) {
    Write("en", R"({"task_1": "{0} of {1}", "btn_end": "End"})");
    Write("de", R"({"task_1": "{0} von {1}"})");
    localizer.Initialize({"en", {"locales/en", "locales/de"}}, "en");
    Engine engine;
    auto show = [&](ELocalizationKey key) -> Text& {
        SceneObject& object = engine.scenes.Create("text");
        // Stays inactive until the key and the localizer are set, so that the component does not
        // become active without them.
        object.SetActive(false);
        Text& text = object.Add<Text>();
        auto& localized = object.Add<LocalizedText>();
        localized.localizationKey = key;
        localized.Construct(localizer);
        object.SetActive(true);
        return text;
    };
    Text &task = show(ELocalizationKey::task_1), &end = show(ELocalizationKey::btn_end);
    SetLocalizationParameters(task, {"2", "3"});
    EXPECT_EQ(task.Value(), "2 of 3");
    EXPECT_EQ(end.Value(), "End");
    localizer.SwitchCulture("de");
    // The parameters outlive the switch and fill the new language's pattern.
    EXPECT_EQ(task.Value(), "2 von 3");
    // On screen a missing text shows as a red mark, while ToLocString gives an empty string.
    EXPECT_EQ(end.Value(), "<color=red>1</color>");
    task.GetObject().Destroy();
    engine.Step(0.1f);
    // Nothing is expected afterwards: the switch just has to get through after one of the texts
    // was destroyed.
    localizer.SwitchCulture("en");
}

TEST_F(LocalizerTest, WithoutLocalesItStaysEmpty) {
    localizer.Initialize({"en", {}}, "en");
    EXPECT_EQ(localizer.CurrentLocale(), "");
    EXPECT_EQ(log.Errors().size(), 1u);
}

} // namespace
