// The files of saves on the disk.
#pragma once

#include "engine/files/files.h"

/// Writes several files as one. If the program is killed, the next start finds either all old files or all new files.
/// The old content of each file is kept as ".bak".
///
/// New content goes to ".tmp" files. Once these are safe, the file "save" lists them, and from then on they are valid.
/// They replace the old files, and "save" is deleted.
class SaveFiles {
public:
    struct File {
        std::string name;
        std::vector<uint8_t> content;
    };

    /// Only files with these names are ever replaced, even if the file "save" lists others.
    SaveFiles(IFiles& files, std::set<std::string, std::less<>> names) : files_(files), names_(std::move(names)) {}

    /// Completes an interrupted write. Call it before you read anything.
    void Finish();
    bool Exists(std::string_view name) const { return files_.Exists(PathOf(name)); }
    std::optional<std::vector<uint8_t>> Read(std::string_view name) const { return files_.Read(PathOf(name)); }
    /// After a `FileError` either all files are unchanged, or the next call or start completes the write.
    void Write(std::span<const File> files);
    void Delete(std::string_view name) { files_.Delete(PathOf(name)); }
    /// For a file or folder that cannot be read: keeps it under another name. If `useBackup` is set, the ".bak" file
    /// replaces it.
    void SetAside(std::string_view name, bool useBackup);
    /// Moves the files that exist into a new folder. Returns the folder.
    std::filesystem::path MoveAway(std::span<const std::string> names);

private:
    std::filesystem::path PathOf(std::string_view name) const { return files_.DataFolder() / name; }

    IFiles& files_;
    std::set<std::string, std::less<>> names_;
};
