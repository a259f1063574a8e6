/*
 * Tests the files on a real disk: single steps, safe saving, the choice of the data folder, its
 * lock, and the preferences built on top. Each test gets a new temporary folder. Preferences are
 * saved by another thread, so tests run frames until the expected text appears, or end the
 * object's life and read the file afterwards. Disk faults come from `FailingFiles`, which wraps
 * the real files, while the checks read through `files` directly and so are not affected by the
 * fault.
 */
#include "engine/device/this_game.h"
#include "engine/files/failing_files.h"
#include "engine/files/folder_lock.h"
#include "engine/files/killed_files.h"
#include "engine/files/preferences_file.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace {

struct FilesTest : testing::Test {
    TemporaryFolder folder;
    // One level below the temporary folder, so tests can also place things outside the data
    // folder.
    Files files{folder.Path() / "data"};
    Clock clock;
    FrameLoop loop{clock};

    void Write(std::string_view name, std::string_view text) { WriteSafely(files, files.DataFolder() / name, text); }
    // A missing file gives "none", which differs from the empty text of an empty file.
    std::string Text(std::string_view name) { return ReadText(files, files.DataFolder() / name).value_or("none"); }
    /// Runs frames until another thread has written this into the preferences.
    void Frames(std::string_view expected) {
        // Runs at least 20 frames even if the text is already right, so that an unwanted write has
        // time to appear. Gives up after 5000.
        for (int i = 0; i < 20 || (i < 5000 && Text("preferences.json") != expected); i++) {
            loop.Step(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_EQ(Text("preferences.json"), expected);
    }
};

TEST_F(FilesTest, WholeFilesAreReadWrittenAndMoved) {
    auto file = files.DataFolder() / "state", other = files.DataFolder() / "deep" / "er" / "state";
    // Zeros and line ends must survive, so content may not be treated as text.
    const uint8_t bytes[] = {0, 255, '\r', '\n', 0};
    EXPECT_FALSE(files.Read(file));
    files.Write(file, {});
    // An empty file is not the same as no file, which would give no value at all.
    EXPECT_EQ(files.Read(file), std::vector<uint8_t>());
    files.Write(file, bytes);
    EXPECT_THROW(files.Move(file, other), FileError); // no such folder
    files.MakeFolder(other.parent_path());
    files.Move(file, other);
    EXPECT_FALSE(files.Exists(file));
    EXPECT_EQ(files.Read(other), std::vector<uint8_t>(std::begin(bytes), std::end(bytes)));

    Write("state", "new");
    EXPECT_THROW(files.Move(file, other), FileError); // never replaces another file
    EXPECT_EQ(files.Read(other)->size(), 5u);
    files.Replace(file, other);
    EXPECT_EQ(files.Read(other)->size(), 3u);
    files.Delete(other);
    // Deleting a file that is already gone must not throw.
    files.Delete(other);
    EXPECT_FALSE(files.Exists(other));
    EXPECT_THROW(files.Write(files.DataFolder(), bytes), FileError);
}

/// Sets an environment variable for a while.
class Variable {
public:
    // Remembers whether the variable was set at all, because an empty value and no value have
    // different effects.
    Variable(const char* name, const std::filesystem::path& value) : name_(name) {
        if (const char* old = std::getenv(name)) old_ = old;
        setenv(name, value.c_str(), 1);
    }
    Variable(const Variable&) = delete;
    // Restores the old state even if the variable was unset in the meantime, as `UsualDataFolder`
    // does.
    ~Variable() {
        if (old_) setenv(name_, old_->c_str(), 1);
        else unsetenv(name_);
    }

private:
    const char* name_;
    std::optional<std::string> old_;
};

TEST_F(FilesTest, SavesDoNotDependOnTheFolderWhereTheGameIsStarted) {
    auto home = folder.Path() / "home", old = std::filesystem::current_path();
    // The working directory belongs to the whole process, so the other tests need the old one
    // back.
    Subscription back([&] { std::filesystem::current_path(old); });
    std::filesystem::current_path(folder.Path());
    // Keeps the test away from the real home of whoever runs it.
    Variable player("HOME", home);
    for (auto* relative : {"", "games"}) {
        Variable data("XDG_DATA_HOME", relative);
        EXPECT_EQ(Files::UsualDataFolder(), home / ".local/share" / ThisGame::Name / "") << relative;
    }

    std::filesystem::remove_all(home);
    auto former = folder.Path() / "games" / ThisGame::Name;
    files.MakeFolder(former);
    WriteSafely(files, former / "save", "mine");
    // A relative value, so `UsualDataFolder` must find the save below the working directory and
    // move it to the home folder.
    Variable data("XDG_DATA_HOME", "games");
    EXPECT_EQ(ReadText(files, Files::UsualDataFolder() / "save"), "mine") << "the former folder is forgotten";
}

/// Another user may have made the folder.
TEST_F(FilesTest, LinksAreNeitherReadNorWritten) {
    auto letter = folder.Path() / "letter", link = files.DataFolder() / "link";
    WriteSafely(files, letter, "mine");
    std::filesystem::create_symlink(letter, link);
    // The link itself counts as existing, whatever it points to.
    EXPECT_TRUE(files.Exists(link));
    EXPECT_THROW(files.Read(link), FileError);
    // `WriteSafely` uses this name for its temporary file. If it wrote through the link, the
    // letter would be lost.
    std::filesystem::create_symlink(letter, files.DataFolder() / "text.tmp");
    Write("text", "new");
    // Writing directly replaces the link by an empty file, and the letter keeps its text.
    files.Write(link, {});
    EXPECT_EQ(ReadText(files, letter), "mine");
    EXPECT_EQ(Text("text"), "new");
    EXPECT_EQ(Text("link"), "");

    ASSERT_EQ(mkfifo((files.DataFolder() / "pipe").c_str(), 0600), 0);
    // Reading the pipe must fail at once and not wait for a writer. The empty name stands for the
    // data folder itself.
    for (auto name : {"pipe", ""}) EXPECT_THROW(files.Read(files.DataFolder() / name), FileError) << name;
    // The link points to itself, so nothing below it can be looked up. Reporting "nothing there"
    // would make a save look as if it never existed.
    std::filesystem::create_symlink("loop", files.DataFolder() / "loop");
    EXPECT_THROW(files.Exists(files.DataFolder() / "loop" / "text"), FileError) << "a loop of links counts as missing";
}

TEST_F(FilesTest, OnlyOneGameCanUseAFolder) {
    {
        FolderLock lock(folder.Path());
        EXPECT_THROW(FolderLock second(folder.Path()), FileError);
    }
    // Succeeds only if the first lock was released at the end of its block.
    FolderLock next(folder.Path());
}

TEST_F(FilesTest, AnInterruptedWriteLeavesTheOldOrTheNewText) {
    KilledFiles::AtEveryStep(
        files, [&] { Write("text", "the old one"); },
        [&](IFiles& killed) { WriteSafely(killed, files.DataFolder() / "text", "the new one"); },
        [&](bool finished) {
            if (finished) EXPECT_EQ(Text("text"), "the new one");
            else EXPECT_TRUE(Text("text") == "the old one" || Text("text") == "the new one") << Text("text");
        });
}

TEST_F(FilesTest, PreferencesKeepTheirValuesAndTypes) {
    {
        Preferences preferences(files, loop);
        preferences.SetInt("int", -7);
        // A whole number could look like an integer in the file, yet it must come back as a float.
        preferences.SetFloat("whole", 5);
        preferences.SetFloat("tenth", 0.1f);
        preferences.SetText("text", "say \"hi\"\n Ä");
        preferences.SetText("number", "42");
        preferences.SetInt("gone", 1);
        preferences.Delete("gone");
        preferences.SetInt("late", 1); // never saved explicitly, but the program ends normally
    }
    // Reads what the first object left behind when it was destroyed.
    Preferences preferences(files, loop);
    EXPECT_EQ(preferences.GetInt("int"), -7);
    EXPECT_EQ(preferences.GetFloat("whole"), 5.f);
    EXPECT_EQ(preferences.GetFloat("tenth"), 0.1f);
    EXPECT_EQ(preferences.GetText("text"), "say \"hi\"\n Ä");
    EXPECT_EQ(preferences.GetText("number"), "42");
    // The text "42" must not turn into a number.
    EXPECT_FALSE(preferences.GetInt("number"));
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_TRUE(preferences.Has("late"));
    preferences.DeleteAll();
    preferences.Save();
    Frames("{}\n");
    EXPECT_FALSE(Preferences(files, loop).Has("int"));
}

/// The data folder contains folders and links with the names of the game's files.
TEST_F(FilesTest, FoldersAndLinksInPlaceOfFilesAreMovedAside) {
    auto path = [this](std::string_view name) { return files.DataFolder() / name; };
    // The second round finds the ".damaged" names taken and has to use ".damaged2".
    for (int round : {1, 2}) {
        for (auto name : {"text", "text.tmp", "text.bak", "text.bak.tmp"}) {
            // Removes the files left by the first round, so that folders can take their names. In
            // the first round there is nothing to remove.
            std::filesystem::remove(path(name));
            files.MakeFolder(path(name) / "mine");
        }
        // Finds a folder instead of a file, so it only sets the folder aside and makes no backup.
        KeepBackup(files, path("text"));
        Write("text", "old");
        // Now there is a file to copy, and the backup must first clear both "text.bak" and
        // "text.bak.tmp".
        KeepBackup(files, path("text"));
        Write("text", "new");
        EXPECT_EQ(Text("text"), "new");
        EXPECT_EQ(Text("text.bak"), "old");
        for (auto name : {"text", "text.tmp", "text.bak", "text.bak.tmp"})
            EXPECT_TRUE(files.Exists(path(name) += round == 1 ? ".damaged" : ".damaged2")) << name;
    }
}

TEST_F(FilesTest, DamagedPreferencesAreKeptAndTheOlderOnesUsed) {
    // The text breaks off in the middle, as after an interrupted write.
    constexpr const char* damaged = "{ \"coins\": 5, ";
    // Plays one start of the game: loads, compares the coins, changes them and saves at the end.
    // Trouble must be reported exactly when an error was logged.
    auto coins = [&](int expected, int written) {
        LogCapture log;
        Preferences preferences(files, loop);
        EXPECT_EQ(preferences.GetInt("coins").value_or(0), expected);
        EXPECT_EQ(preferences.Trouble().empty(), log.Errors().empty());
        preferences.SetInt("coins", written);
    };
    Write("preferences.json", damaged);
    // No older file exists yet, so the first start falls back to 0 and leaves 6. The next one
    // reads 6 and leaves 7.
    coins(0, 6);
    coins(6, 7);
    Write("preferences.json", damaged);
    // Gives 6 and not 7: the older copy dates from before the last session's change.
    coins(6, 8);
    for (auto name : {"preferences.json.damaged", "preferences.json.damaged2"}) EXPECT_EQ(Text(name), damaged);
    coins(8, 8);
}

TEST_F(FilesTest, PreferencesCannotInsertLinesIntoTheLog) {
    LogCapture log;
    // The first text has a list where a value belongs, the second has the same key twice. Both
    // keys contain a line break once the JSON is parsed.
    for (const char* text : {R"({ "a\nerror: [Shop] b": [] })", R"({ "a\nb": 1, "a\nb": 2 })"}) {
        Write("preferences.json", text);
        Preferences(files, loop);
    }
    EXPECT_EQ(log.Messages().size(), 2u);
    for (auto& message : log.Messages()) EXPECT_EQ(message.text.find('\n'), std::string::npos) << message.text;
}

/// The fault may be gone at the next start.
TEST_F(FilesTest, UnreadablePreferencesStayUnchanged) {
    Preferences(files, loop).SetInt("coins", 5);
    std::string before = Text("preferences.json");
    for (bool isForGood : {false, true}) {
        LogCapture log;
        // The very first operation fails. If the fault passes, loading must still find the 5
        // coins; if it stays, there is no value and the trouble is reported.
        FailingFiles disk(files, 0, {"Input/output error", isForGood, false});
        {
            Preferences preferences(disk, loop);
            // The disk works again before the preferences are destroyed, so it is not the fault
            // that keeps the file from being overwritten.
            disk.Heal();
            EXPECT_EQ(preferences.GetInt("coins"), isForGood ? std::nullopt : std::optional(5));
            EXPECT_EQ(preferences.Trouble().empty(), !isForGood);
            // Saving this change would replace the coins that could not be read.
            if (isForGood) preferences.SetInt("sound", 1);
        }
        EXPECT_EQ(Text("preferences.json"), before);
    }
}

TEST_F(FilesTest, PreferencesAreSavedOnceTheDiskWorksAgain) {
    LogCapture log;
    // Enough steps to load without a fault. Only writing can fail, because the last flag excludes
    // reading.
    FailingFiles disk(files, 100, {"No space left on device", true, true});
    Preferences preferences(disk, loop);
    preferences.SetInt("coins", 6);
    disk.FailAfter(0);
    for (int i = 0; i < 3; i++) {
        preferences.Save();
        // No file may appear while the disk is full. This also gives the other thread time to fail
        // before the next attempt.
        Frames("none");
    }
    EXPECT_EQ(log.Errors().size(), 1u) << "the same error was logged again";
    disk.Heal();
    // The coins were set before the failures, so the value must have stayed in memory until now.
    preferences.Save();
    Frames("{\n  \"coins\": 6\n}\n");
}

} // namespace
