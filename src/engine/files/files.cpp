#include "engine/files/files.h"

#include "engine/data/text.h"
#include "engine/device/this_game.h"

#include <SDL_filesystem.h>
#include <SDL_stdinc.h>

#include <fcntl.h>
#include <fstream>
#include <unistd.h>

namespace {

[[noreturn]] void Fail(std::string_view what, const std::filesystem::path& path, const std::string& reason) {
    throw FileError(Format("Cannot {0} {1}: {2}", what, path.string(), reason));
}

std::string LastError() { return std::generic_category().message(errno); }

} // namespace

void WriteSafely(IFiles& files, const std::filesystem::path& file, std::string_view text) {
    auto fresh = file;
    fresh += ".tmp";
    files.Write(fresh, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    files.Flush(fresh);
    files.Replace(fresh, file);
    files.Flush(file.parent_path());
}

std::optional<std::string> ReadText(const IFiles& files, const std::filesystem::path& file) {
    auto content = files.Read(file);
    return content ? std::optional(std::string(content->begin(), content->end())) : std::nullopt;
}

Files::Files(Path dataFolder) : dataFolder_(std::filesystem::absolute(dataFolder)) { MakeFolder(dataFolder_); }

std::filesystem::path Files::UsualDataFolder() {
    char* folder = SDL_GetPrefPath(nullptr, ThisGame::Name); // makes it
    if (!folder) throw FileError("This platform names no folder for the player's data");
    Path path = folder;
    SDL_free(folder);
    Path former = path.parent_path().parent_path() / ThisGame::FormerName;
    std::error_code error;
    if (std::filesystem::is_empty(path, error) && std::filesystem::is_directory(former, error)) {
        std::filesystem::remove(path, error);
        std::filesystem::rename(former, path.parent_path(), error);
        if (error) return former; // the game goes on where it lies
    }
    return path;
}

bool Files::Exists(const Path& path) const {
    std::error_code error;
    return std::filesystem::exists(path, error);
}

std::optional<std::vector<uint8_t>> Files::Read(const Path& file) const {
    if (!Exists(file)) return std::nullopt;
    std::error_code error;
    auto size = std::filesystem::file_size(file, error);
    if (error) Fail("read", file, error.message());
    std::vector<uint8_t> content(size);
    std::ifstream in(file, std::ios::binary);
    if (!in.read(reinterpret_cast<char*>(content.data()), static_cast<std::streamsize>(size)))
        Fail("read", file, LastError());
    return content;
}

void Files::Write(const Path& file, std::span<const uint8_t> content) {
    std::ofstream out(file, std::ios::binary | std::ios::trunc);
    out.write(reinterpret_cast<const char*>(content.data()), static_cast<std::streamsize>(content.size()));
    out.close();
    if (!out) Fail("write", file, LastError());
}

void Files::Flush(const Path& path) {
    int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) Fail("flush", path, LastError());
    bool flushed = fsync(descriptor) == 0;
    auto reason = LastError();
    close(descriptor);
    if (!flushed) Fail("flush", path, reason);
}

void Files::Move(const Path& from, const Path& to) {
    if (Exists(to)) Fail("move", from, to.string() + " exists");
    Replace(from, to);
}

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
    std::filesystem::create_directories(folder, error);
    if (error) Fail("make", folder, error.message());
}
