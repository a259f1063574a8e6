// Writes, renames and deletes whole files. For data that must survive a crash in the middle, use `WriteSafely`. Every
// function may be called from any thread.
#pragma once

#include "engine/files/files.h"

/// A buffer that is filled, written and reused.
struct DataPool {
    std::vector<uint8_t> Buffer = std::vector<uint8_t>(2 * 1024 * 1024);
    size_t Position = 0; // number of bytes in use

    std::span<const uint8_t> Used() const { return std::span(Buffer).first(Position); }
};

/// For callers that continue if the disk fails: errors while writing or deleting are only logged.
namespace FileHandling {

/// Makes the folder that contains the file.
void CreateDirectoryIfDoesntExist(IFiles& files, const std::filesystem::path& file);
void CreateDirectoryIfDoesntExistAndWriteAllText(IFiles& files, const std::filesystem::path& file,
                                                 std::string_view contents);
void CreateDirectoryIfDoesntExistAndWriteBytes(IFiles& files, const std::filesystem::path& file,
                                               const DataPool& dataPool);
/// Throws if something already has the new name.
void RenameIfExists(IFiles& files, const std::filesystem::path& file, const std::filesystem::path& destination);
void DeleteIfExists(IFiles& files, const std::filesystem::path& file);

} // namespace FileHandling

/// Throws if the disk fails. False means that the path has no folder, or that there is no file to delete.
namespace FileUtils {

/// Makes the folder that contains the file.
bool CreateDirectory(IFiles& files, const std::filesystem::path& file);
bool WriteAllText(IFiles& files, const std::filesystem::path& file, std::string_view text);
bool WriteAllBytes(IFiles& files, const std::filesystem::path& file, std::span<const uint8_t> bytes);
bool DeleteFile(IFiles& files, const std::filesystem::path& file);

} // namespace FileUtils
