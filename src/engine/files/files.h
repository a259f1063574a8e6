// Whole files, for data that must outlive the program: saves, preferences, identifiers.
#pragma once

#include "engine/interface.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <stdexcept>
#include <vector>

/// A file could not be read, written, moved or deleted. The text names the file and the reason.
struct FileError : std::runtime_error {
    explicit FileError(const std::string& text) : std::runtime_error(text), reason(text) {}
    FileError(const std::string& failure, const std::string& why)
        : std::runtime_error(failure + ": " + why), reason(why) {}
    std::string reason; // what a player needs to know, such as "No space left on device"
};

/// Something at this path is not a file of the game: a folder, a link, a pipe, or more data than the game ever writes.
/// Trying again does not help.
struct NoFileError : FileError {
    using FileError::FileError;
};

/// Single steps on the disk. The process may be killed, or the power cut, between any two of them, so a save is only
/// safe if every state in between can be loaded. Failures throw `FileError`. A player's folder may come from somebody
/// else, so links are never followed.
struct IFiles : Interface {
    using Path = std::filesystem::path;

    /// The folder for the player's data. It exists. All paths below are full paths.
    virtual const Path& DataFolder() const = 0;

    enum class EKind { Nothing, File, Other };
    /// What is at this path. A folder or a link counts as something other than a file. Throws if this cannot be found
    /// out.
    virtual EKind Look(const Path& path) const = 0;
    bool Exists(const Path& path) const { return Look(path) != EKind::Nothing; }
    /// None if there is no such file. Throws `NoFileError` if it is something other than a file.
    virtual std::optional<std::vector<uint8_t>> Read(const Path& file) const = 0;
    /// Replaces the file. A crash in the middle leaves half of it; see `WriteSafely`.
    virtual void Write(const Path& file, std::span<const uint8_t> content) = 0;
    /// Waits until the file is on the disk. For a folder, waits until its list of files is on the disk.
    virtual void Flush(const Path& path) = 0;
    /// Throws if something already has the new name.
    virtual void Move(const Path& from, const Path& to) = 0;
    /// Moves the file in one step. A file that already has the new name is replaced.
    virtual void Replace(const Path& from, const Path& to) = 0;
    /// Does nothing if there is no such file.
    virtual void Delete(const Path& file) = 0;
    /// Also makes all folders above it.
    virtual void MakeFolder(const Path& folder) = 0;
};

std::optional<std::string> ReadText(const IFiles& files, const std::filesystem::path& file);

/// Writes a temporary file, then moves it over `file`. Even after a crash, the file has either the old content or the
/// new one.
void WriteSafely(IFiles& files, const std::filesystem::path& file, std::string_view text);
/// Copies the file, if there is one, to ".bak" beside it.
void KeepBackup(IFiles& files, const std::filesystem::path& file);

// A folder or a link may have the name of one of the game's files. These functions rename it, so that nothing is lost.

/// Renames the object at this path, for example to "save.damaged" or "save.damaged2", and returns its new path.
std::filesystem::path SetAside(IFiles& files, const std::filesystem::path& path);
/// Calls `SetAside` if the object at this path is not a file. Call this before writing a file. `WriteSafely` and
/// `KeepBackup` already do so.
void MakeWay(IFiles& files, const std::filesystem::path& file);

class Files final : public IFiles {
public:
    /// Makes the data folder if it does not exist.
    explicit Files(Path dataFolder = UsualDataFolder());
    /// The folder where this platform keeps a player's data.
    static Path UsualDataFolder();

    const Path& DataFolder() const override { return dataFolder_; }
    EKind Look(const Path& path) const override;
    std::optional<std::vector<uint8_t>> Read(const Path& file) const override;
    void Write(const Path& file, std::span<const uint8_t> content) override;
    void Flush(const Path& path) override;
    void Move(const Path& from, const Path& to) override;
    void Replace(const Path& from, const Path& to) override;
    void Delete(const Path& file) override;
    void MakeFolder(const Path& folder) override;

private:
    Path dataFolder_;
};
