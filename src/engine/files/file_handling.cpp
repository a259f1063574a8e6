/*
 * Builds whole-file operations from the single steps of `IFiles`, with two ways to treat a failing
 * disk. The writing functions of `FileHandling` meet in `WriteOrLog`, which makes the folder,
 * writes, and turns a `FileError` into a log entry. Those of `FileUtils` let the error reach the
 * caller and use the result only for a missing folder or file. Neither group flushes or keeps the
 * old content.
 */
#include "engine/files/file_handling.h"

#include "engine/log/log.h"

namespace {

using Path = std::filesystem::path;

// The result points into `text`, so the text must live until the write is over.
std::span<const uint8_t> Bytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// The result of making the folder is ignored on purpose: a bare file name is still written, unlike
// in `FileUtils::WriteAllBytes`.
void WriteOrLog(IFiles& files, const Path& file, std::span<const uint8_t> content) {
    try {
        FileHandling::CreateDirectoryIfDoesntExist(files, file);
        files.Write(file, content);
    } catch (const FileError& error) {
        Log::Error("{0}", error.what());
    }
}

} // namespace

void FileHandling::CreateDirectoryIfDoesntExist(IFiles& files, const Path& file) {
    FileUtils::CreateDirectory(files, file);
}

void FileHandling::CreateDirectoryIfDoesntExistAndWriteAllText(IFiles& files, const Path& file,
                                                               std::string_view contents) {
    WriteOrLog(files, file, Bytes(contents));
}

void FileHandling::CreateDirectoryIfDoesntExistAndWriteBytes(IFiles& files, const Path& file,
                                                             const DataPool& dataPool) {
    WriteOrLog(files, file, dataPool.Used());
}

// A missing file is no error, but a failed move is thrown, not logged.
void FileHandling::RenameIfExists(IFiles& files, const Path& file, const Path& destination) {
    if (files.Exists(file)) files.Move(file, destination);
}

void FileHandling::DeleteIfExists(IFiles& files, const Path& file) {
    try {
        files.Delete(file);
    } catch (const FileError& error) {
        Log::Error("{0}", error.what());
    }
}

bool FileUtils::CreateDirectory(IFiles& files, const Path& file) {
    Path folder = file.parent_path();
    // A bare name such as "text" has no parent folder. True means that the folder exists now,
    // whether or not it was made here.
    if (folder.empty()) return false;
    if (!files.Exists(folder)) files.MakeFolder(folder);
    return true;
}

bool FileUtils::WriteAllText(IFiles& files, const Path& file, std::string_view text) {
    return WriteAllBytes(files, file, Bytes(text));
}

bool FileUtils::WriteAllBytes(IFiles& files, const Path& file, std::span<const uint8_t> bytes) {
    if (!CreateDirectory(files, file)) return false;
    files.Write(file, bytes);
    return true;
}

bool FileUtils::DeleteFile(IFiles& files, const Path& file) {
    if (!files.Exists(file)) return false;
    files.Delete(file);
    return true;
}
