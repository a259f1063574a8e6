/*
 * Implements the steps of `IFiles` with POSIX calls and the standard library, and builds safe
 * saving on top of them. `WriteSafely` writes a temporary file, flushes it, renames it over the
 * real one and flushes the folder, in that order. Objects that block a file's name are renamed by
 * `SetAside`, not deleted. Failures become a `FileError`, or a `NoFileError` if the object itself
 * is unsuitable, and `KeepBackup` relies on this difference. `UsualDataFolder` chooses where all
 * this happens and brings along data from former folders.
 */
#include "engine/files/files.h"

#include "engine/data/text.h"
#include "engine/device/this_game.h"

#include <SDL_error.h>
#include <SDL_filesystem.h>
#include <SDL_stdinc.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

template <class Error = FileError>
[[noreturn]] void Fail(std::string_view what, const std::filesystem::path& path, const std::string& reason) {
    throw Error(Format("Cannot {0} {1}", what, path.string()), reason);
}

constexpr size_t LargestFile = 256 * 1024 * 1024;

// Reads `errno`, so call it before anything else can change that value.
std::string LastError() { return std::generic_category().message(errno); }

/// An open file. Opening it never blocks, not even if it is a pipe.
class Descriptor {
public:
    // Without `O_NONBLOCK`, opening a pipe for reading would wait until somebody writes to it.
    Descriptor(const std::filesystem::path& path, int flags)
        : number_(open(path.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0666)) {}
    Descriptor(const Descriptor&) = delete;
    ~Descriptor() {
        if (number_ >= 0) close(number_);
    }
    // The number alone would mislead as a condition: 0 is a valid descriptor, and the -1 of a
    // failure would count as true.
    explicit operator bool() const { return number_ >= 0; }
    operator int() const { return number_; }

private:
    int number_;
};

// Appends without a separator: "save" becomes "save.tmp" in the same folder, so a later rename
// stays on one file system.
std::filesystem::path With(std::string_view ending, std::filesystem::path path) { return path += ending; }

} // namespace

void WriteSafely(IFiles& files, const std::filesystem::path& file, std::string_view text) {
    auto fresh = With(".tmp", file);
    for (auto& path : {fresh, file}) MakeWay(files, path);
    files.Write(fresh, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    // The content must be on the disk before the rename. Otherwise a power cut could leave the new
    // name with incomplete content.
    files.Flush(fresh);
    files.Replace(fresh, file);
    // The rename changes the folder, so the folder has to be flushed as well before the save is
    // sure to last.
    files.Flush(file.parent_path());
}

// If the file is missing, an existing backup stays as it is. A failing disk is reported to the
// caller, and the file is not set aside for it.
void KeepBackup(IFiles& files, const std::filesystem::path& file) {
    try {
        if (auto text = ReadText(files, file)) WriteSafely(files, With(".bak", file), *text);
    } catch (const NoFileError&) {
        SetAside(files, file);
    }
}

std::filesystem::path SetAside(IFiles& files, const std::filesystem::path& path) {
    auto aside = With(".damaged", path);
    // Tries ".damaged", ".damaged2", ".damaged3" and so on until a name is free, so earlier finds
    // are not replaced.
    for (int i = 2; files.Exists(aside); i++) aside = With(Format(".damaged{0}", i), path);
    files.Replace(path, aside);
    return aside;
}

void MakeWay(IFiles& files, const std::filesystem::path& file) {
    if (files.Look(file) == IFiles::EKind::Other) SetAside(files, file);
}

std::optional<std::string> ReadText(const IFiles& files, const std::filesystem::path& file) {
    auto content = files.Read(file);
    return content ? std::optional(std::string(content->begin(), content->end())) : std::nullopt;
}

// The path is made absolute at once, so later changes of the working directory do not matter.
Files::Files(Path dataFolder) : dataFolder_(std::filesystem::absolute(dataFolder)) { MakeFolder(dataFolder_); }

std::filesystem::path Files::UsualDataFolder() {
    std::vector<Path> former; // where the game may have kept its data before
    // SDL uses this variable even if it is empty or a relative path. The standard says to ignore it then.
    if (const char* home = std::getenv("XDG_DATA_HOME"); home && *home != '/') {
        // Remembers the folder that SDL would have used. With "games", started in "/a", this is
        // "/a/games/" plus the game's name.
        former.push_back(std::filesystem::absolute(Format("{0}/{1}", home, ThisGame::Name)));
        // Must happen before SDL is asked, so that it falls back to the folder below the player's
        // home.
        unsetenv("XDG_DATA_HOME");
    }
    char* folder = SDL_GetPrefPath(nullptr, ThisGame::Name); // also creates the folder
    if (!folder)
        throw FileError(
            Format("There is no folder for your saves: {0}.\nStart the game with --data-dir DIR to name one.",
                   SDL_GetError()));
    Path path = folder;
    SDL_free(folder);
    // SDL's path ends with a separator. The first `parent_path` removes only that, and the second
    // goes up one folder.
    former.push_back(path.parent_path().parent_path() / ThisGame::FormerName);
    std::error_code error;
    for (const Path& old : former)
        if (std::filesystem::is_empty(path, error) && std::filesystem::is_directory(old, error)) {
            // Only an empty new folder gives way to a former one; as soon as it contains
            // something, the former folders are left alone.
            std::filesystem::remove(path, error);
            std::filesystem::rename(old, path.parent_path(), error);
            if (error) return old; // the game keeps using the old folder
        }
    return path;
}

IFiles::EKind Files::Look(const Path& path) const {
    std::error_code error;
    // Does not follow a link at the end of the path, so the link itself is judged and counts as
    // `Other`.
    auto type = std::filesystem::symlink_status(path, error).type();
    // A missing file also sets `error`, so this case has to be recognized first.
    if (type == std::filesystem::file_type::not_found) return EKind::Nothing;
    if (error) Fail("look at", path, error.message());
    return type == std::filesystem::file_type::regular ? EKind::File : EKind::Other;
}

std::optional<std::vector<uint8_t>> Files::Read(const Path& file) const {
    Descriptor in(file, O_RDONLY | O_NOFOLLOW);
    // `ENOTDIR` means that a file stands where the path needs a folder, so there cannot be a file
    // below it.
    if (!in && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
    struct stat about {};
    if (!in && errno == ELOOP) Fail<NoFileError>("read", file, "It is a link");
    if (!in && errno == ENXIO) Fail<NoFileError>("read", file, "It is a socket");
    // Asks about the open file, not the path, so the checks below concern the same file that is
    // then read.
    if (!in || fstat(in, &about) != 0) Fail("read", file, LastError());
    if (!S_ISREG(about.st_mode)) Fail<NoFileError>("read", file, "It is no file");
    // Checked before the memory is reserved. A file of exactly 256 MiB is still accepted.
    if (static_cast<size_t>(about.st_size) > LargestFile) Fail<NoFileError>("read", file, "It is too large");
    std::vector<uint8_t> content(static_cast<size_t>(about.st_size));
    // One call may deliver less than requested: 10 bytes may come as 6 and then 4. A signal only
    // repeats the call.
    for (size_t at = 0; at < content.size();) {
        auto count = read(in, content.data() + at, content.size() - at);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("read", file, LastError());
        // Without this check, a file that shrinks while it is read would keep the loop running
        // forever.
        if (count == 0) Fail("read", file, "It became shorter");
        at += static_cast<size_t>(count);
    }
    return content;
}

void Files::Write(const Path& file, std::span<const uint8_t> content) {
    // Removes a link itself, not its target. A folder cannot be removed this way, so the write
    // fails.
    if (unlink(file.c_str()) != 0 && errno != ENOENT) Fail("write", file, LastError());
    // `O_EXCL` insists on a new file, so nothing that appears under this name after the `unlink`
    // is written to.
    Descriptor out(file, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW);
    if (!out) Fail("write", file, LastError());
    while (!content.empty()) {
        auto count = write(out, content.data(), content.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("write", file, LastError());
        content = content.subspan(static_cast<size_t>(count));
    }
}

void Files::Flush(const Path& path) {
    // Opened for reading because a folder cannot be opened for writing, and `fsync` does not need
    // it.
    Descriptor descriptor(path, O_RDONLY);
    if (!descriptor || fsync(descriptor) != 0) Fail("flush", path, LastError());
}

void Files::Move(const Path& from, const Path& to) {
    if (Exists(to)) Fail("move", from, to.string() + " exists");
    Replace(from, to);
}

// Works for folders and links too, which `SetAside` needs.
void Files::Replace(const Path& from, const Path& to) {
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (error) Fail("move", from, error.message());
}

void Files::Delete(const Path& file) {
    std::error_code error;
    std::filesystem::remove(file, error);
    if (error) Fail("delete", file, error.message());
}

void Files::MakeFolder(const Path& folder) {
    std::error_code error;
    // An existing folder is no error, so the constructor can call this at every start.
    std::filesystem::create_directories(folder, error);
    if (error) Fail("make", folder, error.message());
}
