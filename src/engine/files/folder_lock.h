// Makes sure that only one game uses a folder.
#pragma once

#include <filesystem>

/// Locks a folder, which must exist, for this process. The system unlocks it when the process ends, even after a crash.
class FolderLock {
public:
    /// Throws `FileError` if another process has locked it.
    explicit FolderLock(const std::filesystem::path& folder);
    FolderLock(const FolderLock&) = delete;
    ~FolderLock();

private:
    int folder_;
};
