#include "saves/save_files.h"

#include "engine/data/text.h"

static constexpr std::string_view Marker = "save";

static std::string_view TextOf(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

void SaveFiles::Write(std::span<const File> files) {
    Finish(); // or new content would take the place of one that counts already
    std::string names;
    for (auto& [name, content] : files) {
        auto fresh = PathOf(name + ".tmp");
        files_.Write(fresh, content);
        files_.Flush(fresh);
        if (auto before = Read(name)) WriteSafely(files_, PathOf(name + ".bak"), TextOf(*before));
        names += name + "\n";
    }
    files_.Flush(files_.DataFolder()); // or the list might be on the disk before the files that it names
    WriteSafely(files_, PathOf(Marker), names);
    Finish();
}

void SaveFiles::Finish() {
    auto names = ReadText(files_, PathOf(Marker));
    if (!names) return;
    for (auto name : Split(*names, '\n')) {
        auto fresh = PathOf(std::string(name) + ".tmp");
        if (names_.contains(name) && files_.Exists(fresh)) files_.Replace(fresh, PathOf(name));
    }
    files_.Flush(files_.DataFolder());
    files_.Delete(PathOf(Marker));
    files_.Flush(files_.DataFolder()); // else it might come back and name half a file of the next save
}

void SaveFiles::SetAside(std::string_view name, bool useBackup) {
    std::string file(name), backup = file + ".bak", aside = file + ".damaged";
    for (int i = 2; Exists(aside); i++) aside = Format("{0}.damaged{1}", name, i);
    if (Exists(file)) files_.Replace(PathOf(file), PathOf(aside)); // from now on the backup counts
    if (!useBackup) {
        if (Exists(backup)) files_.Replace(PathOf(backup), PathOf(aside + ".bak"));
    } else if (auto content = Read(backup)) {
        WriteSafely(files_, PathOf(file), TextOf(*content));
    }
}
