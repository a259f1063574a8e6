/*
 * Replaces a group of files so that a crash leaves them all old or all new. Write prepares the new
 * content beside the old, and the list of names is the point of no return. Finish carries out that
 * list and can be repeated after a crash at any of its steps. The other methods put unreadable
 * files aside under new names instead of deleting them.
 */
#include "saves/save_files.h"

#include "engine/data/text.h"
#include "engine/log/log.h"

static constexpr std::string_view Marker = "save";

static std::string_view TextOf(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

void SaveFiles::Write(std::span<const File> files) {
    Finish(); // first, as the ".tmp" files of an interrupted write are still needed
    std::string names;
    for (auto& [name, content] : files) {
        auto fresh = PathOf(name + ".tmp");
        MakeWay(files_, fresh);
        files_.Write(fresh, content);
        files_.Flush(fresh);
        KeepBackup(files_, PathOf(name));
        names += name + "\n";
    }
    files_.Flush(files_.DataFolder()); // the listed files must be on the disk before the list
    // Before this line a crash leaves the old files valid. After it, Finish will bring in the new
    // ones.
    WriteSafely(files_, PathOf(Marker), names);
    Finish();
}

void SaveFiles::Finish() {
    std::optional<std::string> names;
    try {
        names = ReadText(files_, PathOf(Marker));
    } catch (const NoFileError& error) {
        // The names stay empty here, so an unreadable list replaces nothing.
        Log::Error("[SaveFiles] {0}; kept as {1}", error.what(), ::SetAside(files_, PathOf(Marker)).string());
    }
    if (!names) return;
    for (auto name : Split(*names, '\n')) {
        auto fresh = PathOf(std::string(name) + ".tmp");
        // A missing ".tmp" file means that an earlier, interrupted run has already moved it into
        // place.
        if (!names_.contains(name) || files_.Look(fresh) != IFiles::EKind::File) continue;
        MakeWay(files_, PathOf(name));
        files_.Replace(fresh, PathOf(name));
    }
    // The replaced files must be on the disk before the list goes, or a crash could lose the only
    // note of unfinished work.
    files_.Flush(files_.DataFolder());
    files_.Delete(PathOf(Marker));
    files_.Flush(files_.DataFolder()); // otherwise the list could return after a crash, and name incomplete files
}

void SaveFiles::SetAside(std::string_view name, bool useBackup) {
    std::string backup = std::string(name) + ".bak";
    if (Exists(name)) ::SetAside(files_, PathOf(name)); // from now on, the backup is the save
    if (!useBackup) {
        // Neither file keeps its name then, so a later read finds no save.
        if (Exists(backup)) ::SetAside(files_, PathOf(backup));
    } else if (auto content = Read(backup)) {
        WriteSafely(files_, PathOf(name), TextOf(*content));
    }
}

std::filesystem::path SaveFiles::MoveAway(std::span<const std::string> names) {
    auto folder = PathOf("damaged");
    // Tries "damaged", then "damaged2", "damaged3" and so on, so that earlier damaged saves are
    // not mixed with these.
    for (int i = 2; files_.Exists(folder); i++) folder = PathOf(Format("damaged{0}", i));
    files_.MakeFolder(folder);
    for (auto& name : names)
        if (Exists(name)) files_.Move(PathOf(name), folder / name);
    // A move changes both folders, so both are flushed.
    for (auto& changed : {folder, files_.DataFolder()}) files_.Flush(changed);
    return folder;
}
