// One game in one folder.
#pragma once

/// Holds a folder for this process, which must exist. The system lets it go when the process ends, however it ends.
class FolderLock {
public:
    /// Throws `FileError` if another one holds it.
    explicit FolderLock(const std::filesystem::path& folder);
    FolderLock(const FolderLock&) = delete;
    ~FolderLock();

private:
    int folder_;
};
