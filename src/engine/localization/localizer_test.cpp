/*
 * Tests the localizer with JSON files in a temporary folder: which texts load, how the current
 * locale is chosen and switched, and how localized scene objects follow it. Each test writes its
 * files before `Initialize`, which reads them, and checks logged errors through the captured log.
 */
#include "engine/audio/audio_source.h"
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/localization/localized_objects.h"
#include "engine/log/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

// `folder` comes first because the members below take its path, and so it is also destroyed after
// them.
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

TEST_F(LocalizerTest, ReturnsTextsOfTheCurrentLocale) {
    // One entry for each case: a name in mixed case, a value that is no text, an unknown name,
    // which is skipped without an error, and a normal text.
    Write("en", R"({"BTN_End": "End", "btn_start": null, "nobody knows": "x", "task_1": "Task"})");
    Write("de", R"({"btn_end": "Ende"})");
    EXPECT_THROW(localizer.ToLocString(ELocalizationKey::btn_end), std::logic_error);
    localizer.Initialize({"en", {"locales/en", "locales/de"}}, "de");
    EXPECT_THAT(log.Errors(), ElementsAre("Error parse json, locale: en, key: btn_start"));
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::btn_end), "Ende");
    // Only "en" has this text. A gap in the current locale is not filled from the default one.
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::task_1), "");

    int changes = 0;
    auto subscription = localizer.OnLocaleChanged([&] { changes++; });
    // The failed switch must not notify, so the count at the end is 1, from the return to the
    // default.
    EXPECT_FALSE(localizer.SwitchCulture("fr"));
    EXPECT_TRUE(localizer.RevertToDefaultCulture());
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::btn_end), "End");
    EXPECT_EQ(localizer.ToLocString(ELocalizationKey::task_1), "Task");
    EXPECT_EQ(changes, 1);
}

TEST_F(LocalizerTest, AnUnknownLanguageFallsBackToTheDefault) {
    Write("en", R"({"btn_end": "End"})");
    localizer.Initialize({"en", {"locales/en"}}, "fi");
    EXPECT_EQ(localizer.CurrentLocale(), "en");
    // Both names give the same key in lower case, which counts as a second text even though the
    // values are equal.
    Write("sv", R"({"btn_end": "Slut", "Btn_End": "Slut"})");
    EXPECT_THROW(localizer.Initialize({"en", {"locales/sv"}}, "sv"), DataError);
}

TEST_F(LocalizerTest, LocalizedObjectsChangeWithTheLanguage) {
    Write("en", R"({"task_1": "{0} of {1}", "btn_end": "Fx/TreeChop"})");
    Write("de", R"({"task_1": "{0} von {1}"})");
    localizer.Initialize({"en", {"locales/en", "locales/de"}}, "en");
    Engine engine;
    // Builds an object that shows a localized value. The `type_identity` arguments carry the
    // types, as a lambda call cannot name its template arguments directly. The object stays
    // inactive until the key and the localizer are set, so it never becomes active without them.
    auto show = [&]<class Shown, class Localized>(std::type_identity<Shown>, std::type_identity<Localized>,
                                                  ELocalizationKey key) -> Shown& {
        SceneObject& object = engine.scenes.Create("object");
        object.SetActive(false);
        Shown& shown = object.Add<Shown>();
        auto& localized = object.Add<Localized>();
        localized.localizationKey = key;
        localized.Give(localizer);
        object.SetActive(true);
        return shown;
    };
    using enum ELocalizationKey;
    auto& task = show(std::type_identity<Text>(), std::type_identity<LocalizedText>(), task_1);
    auto& end = show(std::type_identity<Text>(), std::type_identity<LocalizedText>(), btn_end);
    auto& picture = show(std::type_identity<Image>(), std::type_identity<LocalizedImage>(), btn_end);
    auto& sound = show(std::type_identity<AudioSource>(), std::type_identity<LocalizedAudioSource>(), btn_end);
    SetLocalizationParameters(task, {"2", "3"});
    EXPECT_EQ(task.Value(), "2 of 3");
    EXPECT_EQ(picture.Sprite()->Name(), "Fx/TreeChop");
    EXPECT_EQ(sound.clip.name, "Fx/TreeChop");

    EXPECT_EQ(log.Errors().size(), 0u);
    // One parameter is too few for "{0} of {1}", so the text shows the unfilled pattern and
    // exactly one error is logged.
    SetLocalizationParameters(task, {"2"});
    EXPECT_EQ(task.Value(), "{0} of {1}");
    EXPECT_THAT(log.Errors(), ElementsAre(testing::HasSubstr("thrown by object: there is no parameter 1")));
    // Restores both parameters, which the switch to "de" below has to fill into the new pattern.
    SetLocalizationParameters(task, {"2", "3"});

    localizer.SwitchCulture("de");
    EXPECT_EQ(task.Value(), "2 von 3");
    // "de" has no `btn_end`: the text shows a red marker, while the picture and the sound become
    // empty.
    EXPECT_EQ(end.Value(), "<color=red>1</color>");
    EXPECT_EQ(picture.Sprite(), nullptr);
    EXPECT_FALSE(sound.clip);
    task.GetObject().Destroy();
    engine.Step(0.1f);
    // Nothing is checked afterwards: the switch only has to run through after one of the localized
    // objects was destroyed.
    localizer.SwitchCulture("en");
}

TEST_F(LocalizerTest, TheLocaleIsEmptyWithoutLocaleFiles) {
    localizer.Initialize({"en", {}}, "en");
    EXPECT_EQ(localizer.CurrentLocale(), "");
    EXPECT_EQ(log.Errors().size(), 1u);
}

} // namespace
