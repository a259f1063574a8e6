/*
 * Gives a test its own new folder under a unique name and removes it with everything in it at the
 * end. It cannot be copied, as two owners would delete the same folder.
 */
#pragma once

#include "engine/files/files.h"

#include <fstream>

/// For tests: an empty folder, which is deleted with this object.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::filesystem::path memory = "/dev/shm"; // where flushing costs nothing
        // `mkdtemp` writes the unique name over the six X, so it needs a string that can be
        // changed.
        std::string name =
            ((std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path()) / "grimvaller-XXXXXX")
                .string();
        if (!mkdtemp(name.data())) throw FileError("Cannot make a temporary folder");
        path_ = name;
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        // With an error code, a failed removal does not throw out of the destructor.
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }
    const std::filesystem::path& Path() const { return path_; }
    void Write(const std::filesystem::path& file, std::string_view text) const {
        std::filesystem::create_directories((path_ / file).parent_path());
        // The stream closes at the end of this statement, so the text is in the file when `Write`
        // returns.
        std::ofstream(path_ / file) << text;
    }

private:
    std::filesystem::path path_;
};
