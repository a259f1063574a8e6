// Whole files for those who go on when the disk refuses. What must survive a kill in the middle uses `WriteSafely`.
// All of it may be called from any thread.
#pragma once

#include "engine/files/files.h"

/// A buffer that is filled, written and used again.
struct DataPool {
    std::vector<uint8_t> Buffer = std::vector<uint8_t>(2 * 1024 * 1024);
    size_t Position = 0; // so many bytes are in use

    std::span<const uint8_t> Used() const { return std::span(Buffer).first(Position); }
};

/// Writing and deleting only log a failure.
namespace FileHandling {

/// The folder that the file stands in.
void CreateDirectoryIfDoesntExist(IFiles& files, const std::filesystem::path& file);
void CreateDirectoryIfDoesntExistAndWriteAllText(IFiles& files, const std::filesystem::path& file,
                                                 std::string_view contents);
void CreateDirectoryIfDoesntExistAndWriteBytes(IFiles& files, const std::filesystem::path& file,
                                               const DataPool& dataPool);
/// An error if something stands at the new place.
void RenameIfExists(IFiles& files, const std::filesystem::path& file, const std::filesystem::path& destination);
void DeleteIfExists(IFiles& files, const std::filesystem::path& file);

} // namespace FileHandling

/// Failures of the disk are errors. False means that there is no folder in the path, or no file to delete.
namespace FileUtils {

/// The folder that the file stands in.
bool CreateDirectory(IFiles& files, const std::filesystem::path& file);
bool WriteAllText(IFiles& files, const std::filesystem::path& file, std::string_view text);
bool WriteAllBytes(IFiles& files, const std::filesystem::path& file, std::span<const uint8_t> bytes);
bool DeleteFile(IFiles& files, const std::filesystem::path& file);

} // namespace FileUtils
