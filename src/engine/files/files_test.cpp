#include "engine/files/killed_files.h"
#include "engine/files/preferences.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

struct FilesTest : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path() / "data"};

    void Write(std::string_view name, std::string_view text) { WriteSafely(files, files.DataFolder() / name, text); }
    std::string Text(std::string_view name) { return ReadText(files, files.DataFolder() / name).value_or("none"); }
};

TEST_F(FilesTest, WholeFiles) {
    auto file = files.DataFolder() / "state", other = files.DataFolder() / "deep" / "er" / "state";
    const uint8_t bytes[] = {0, 255, '\r', '\n', 0};
    EXPECT_FALSE(files.Read(file));
    files.Write(file, {});
    EXPECT_EQ(files.Read(file), std::vector<uint8_t>());
    files.Write(file, bytes);
    EXPECT_THROW(files.Move(file, other), FileError); // no such folder
    files.MakeFolder(other.parent_path());
    files.Move(file, other);
    EXPECT_FALSE(files.Exists(file));
    EXPECT_EQ(files.Read(other), std::vector<uint8_t>(std::begin(bytes), std::end(bytes)));

    Write("state", "new");
    EXPECT_THROW(files.Move(file, other), FileError); // never over another file
    EXPECT_EQ(files.Read(other)->size(), 5u);
    files.Replace(file, other);
    EXPECT_EQ(files.Read(other)->size(), 3u);
    files.Delete(other);
    files.Delete(other);
    EXPECT_FALSE(files.Exists(other));
    EXPECT_THROW(files.Write(files.DataFolder(), bytes), FileError);
}

TEST_F(FilesTest, AWriteThatIsKilledLeavesTheOldTextOrTheNew) {
    KilledFiles::AtEveryStep(
        files, [&] { Write("text", "the old one"); },
        [&](IFiles& killed) { WriteSafely(killed, files.DataFolder() / "text", "the new one"); },
        [&](bool finished) {
            if (finished) EXPECT_EQ(Text("text"), "the new one");
            else EXPECT_TRUE(Text("text") == "the old one" || Text("text") == "the new one") << Text("text");
        });
}

TEST_F(FilesTest, PreferencesKeepTheirValuesAndKinds) {
    {
        Preferences preferences(files);
        preferences.SetInt("int", -7);
        preferences.SetFloat("whole", 5);
        preferences.SetFloat("tenth", 0.1f);
        preferences.SetText("text", "say \"hi\"\n Ä");
        preferences.SetText("number", "42");
        preferences.SetInt("gone", 1);
        preferences.Delete("gone");
        EXPECT_TRUE(preferences.Save());
        preferences.SetInt("late", 1); // never saved, but the program ends well
    }
    Preferences preferences(files);
    EXPECT_EQ(preferences.GetInt("int"), -7);
    EXPECT_EQ(preferences.GetFloat("whole"), 5.f);
    EXPECT_EQ(preferences.GetFloat("tenth"), 0.1f);
    EXPECT_EQ(preferences.GetText("text"), "say \"hi\"\n Ä");
    EXPECT_EQ(preferences.GetText("number"), "42");
    EXPECT_FALSE(preferences.GetInt("number"));
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_TRUE(preferences.Has("late"));
    preferences.DeleteAll();
    preferences.Save();
    EXPECT_FALSE(Preferences(files).Has("int"));
}

TEST_F(FilesTest, PreferencesSurviveTrouble) {
    LogCapture log;
    Write("preferences.json", "{ \"coins\": 5, ");
    Preferences preferences(files);
    EXPECT_FALSE(preferences.Has("coins"));
    EXPECT_EQ(Text("preferences.json.broken"), "{ \"coins\": 5, ");
    EXPECT_EQ(log.Errors().size(), 1u);

    preferences.SetInt("coins", 6);
    files.MakeFolder(files.DataFolder() / "preferences.json.tmp"); // stands in the way of the write
    EXPECT_FALSE(preferences.Save());
    std::filesystem::remove(files.DataFolder() / "preferences.json.tmp");
    EXPECT_TRUE(preferences.Save());
    EXPECT_EQ(Preferences(files).GetInt("coins"), 6);
}

} // namespace
