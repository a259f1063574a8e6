// The files of saves on the disk.
#pragma once

#include "engine/files/files.h"

/// Writes several files as one: whenever the program is killed, the next start finds all of them as they were or all as
/// they were to be. The content before stays beside each as ".bak".
///
/// New content goes to ".tmp" files. Once these are safe, the file "save" names them: from then on they count. They
/// take the places of the old ones, and "save" goes.
class SaveFiles {
public:
    struct File {
        std::string name;
        std::vector<uint8_t> content;
    };

    /// Only files of these names are ever moved into place, whatever the file "save" says.
    SaveFiles(IFiles& files, std::set<std::string, std::less<>> names) : files_(files), names_(std::move(names)) {}

    /// Ends what was interrupted. Nobody knows before what counts.
    void Finish();
    bool Exists(std::string_view name) const { return files_.Exists(PathOf(name)); }
    std::optional<std::vector<uint8_t>> Read(std::string_view name) const { return files_.Read(PathOf(name)); }
    /// After a `FileError` all are as they were, or the next call or start finishes the work.
    void Write(std::span<const File> files);
    void Delete(std::string_view name) { files_.Delete(PathOf(name)); }
    /// For what cannot be read, be it a file or not: it is kept under a name of its own, and its ".bak", or nothing,
    /// takes its place.
    void SetAside(std::string_view name, bool useBackup);
    /// Moves whatever stands under these names, and its ".bak", into a folder of their own, one after another. Gives
    /// the folder.
    std::filesystem::path MoveAway(std::span<const std::string> names);

private:
    std::filesystem::path PathOf(std::string_view name) const { return files_.DataFolder() / name; }

    IFiles& files_;
    std::set<std::string, std::less<>> names_;
};
