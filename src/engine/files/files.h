// Whole files, for what must outlive the program: saves, preferences, identifiers.
#pragma once

/// A file that could not be read, written, moved or deleted; the text names it and the reason.
struct FileError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What stands there is none of the game's files, and trying again does not help: a folder, a link, a pipe, or more
/// than the game ever writes.
struct NoFileError : FileError {
    using FileError::FileError;
};

/// Single steps on the disk. The process may be killed, or the power cut, between any two of them: a save is safe
/// when each state in between still loads. Failures throw `FileError`. A player's folder may come from somebody else:
/// nothing is read or written through a link.
class IFiles {
public:
    using Path = std::filesystem::path;
    virtual ~IFiles() = default;

    /// The player's persistent data. It exists; all paths below are whole paths.
    virtual const Path& DataFolder() const = 0;

    enum class EKind { Nothing, File, Other };
    /// What stands there; a folder or a link is something other than a file. An error if nobody can tell.
    virtual EKind Look(const Path& path) const = 0;
    bool Exists(const Path& path) const { return Look(path) != EKind::Nothing; }
    /// None if there is no such file. `NoFileError` for anything else.
    virtual std::optional<std::vector<uint8_t>> Read(const Path& file) const = 0;
    /// A new file in place of the one that was there: a kill in the middle leaves half of it. See `WriteSafely`.
    virtual void Write(const Path& file, std::span<const uint8_t> content) = 0;
    /// Returns once the file is on the disk; for a folder, once its names are.
    virtual void Flush(const Path& path) = 0;
    /// An error if something stands at the new place.
    virtual void Move(const Path& from, const Path& to) = 0;
    /// Moves in one step over the file that stands there, if any.
    virtual void Replace(const Path& from, const Path& to) = 0;
    /// Nothing happens if there is no such file.
    virtual void Delete(const Path& file) = 0;
    /// With all folders above it.
    virtual void MakeFolder(const Path& folder) = 0;
};

std::optional<std::string> ReadText(const IFiles& files, const std::filesystem::path& file);

/// Through a temporary file beside it: whenever the process ends, the file holds the old content or the new one.
void WriteSafely(IFiles& files, const std::filesystem::path& file, std::string_view text);
/// Copies the file, if there is one, to ".bak" beside it.
void KeepBackup(IFiles& files, const std::filesystem::path& file);

// A folder may hold anything under the names of the game's files. It is kept, but never stands in the way for long.

/// Moves what stands there to a name of its own beside it, "save.damaged" or "save.damaged2", and gives that name.
std::filesystem::path SetAside(IFiles& files, const std::filesystem::path& path);
/// For whoever is about to write a file: what is none is set aside. The functions above do that by themselves.
void MakeWay(IFiles& files, const std::filesystem::path& file);

class Files final : public IFiles {
public:
    /// Makes the data folder if need be.
    explicit Files(Path dataFolder = UsualDataFolder());
    /// Where this platform keeps a player's data.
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
