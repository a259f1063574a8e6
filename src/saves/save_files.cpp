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
    WriteSafely(files_, PathOf(Marker), names);
    Finish();
}

void SaveFiles::Finish() {
    auto names = ReadText(files_, PathOf(Marker));
    if (!names) return;
    for (auto name : Split(*names, '\n')) {
        auto fresh = PathOf(std::string(name) + ".tmp");
        if (!name.empty() && files_.Exists(fresh)) files_.Replace(fresh, PathOf(name));
    }
    files_.Flush(files_.DataFolder());
    files_.Delete(PathOf(Marker));
    files_.Flush(files_.DataFolder()); // else it might come back and name half a file of the next save
}

void SaveFiles::SetAside(std::string_view name, bool useBackup) {
    auto copy = [this](const std::string& from, const std::string& to) {
        if (auto content = Read(from)) WriteSafely(files_, PathOf(to), TextOf(*content));
    };
    std::string file(name), backup = file + ".bak", aside = file + ".damaged";
    for (int i = 2; Exists(aside); i++) aside = Format("{0}.damaged{1}", name, i);
    copy(file, aside);
    if (useBackup) {
        copy(backup, file);
    } else {
        copy(backup, aside + ".bak");
        Delete(file);
        Delete(backup);
    }
}
