// Whole files, for what must outlive the program: saves, preferences, identifiers.
#pragma once

/// A file that could not be read, written, moved or deleted; the text names it and the reason.
struct FileError : std::runtime_error {
    using std::runtime_error::runtime_error;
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

    /// Whether anything stands there, be it a folder or a link. An error if nobody can tell.
    virtual bool Exists(const Path& path) const = 0;
    /// None if there is no such file. An error for what is no plain file, or too large.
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

/// Through a temporary file beside it: whenever the process ends, the file holds the old content or the new one.
void WriteSafely(IFiles& files, const std::filesystem::path& file, std::string_view text);
std::optional<std::string> ReadText(const IFiles& files, const std::filesystem::path& file);

class Files final : public IFiles {
public:
    /// Makes the data folder if need be.
    explicit Files(Path dataFolder = UsualDataFolder());
    /// Where this platform keeps a player's data.
    static Path UsualDataFolder();

    const Path& DataFolder() const override { return dataFolder_; }
    bool Exists(const Path& path) const override;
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
