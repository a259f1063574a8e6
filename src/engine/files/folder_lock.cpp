#include "engine/files/folder_lock.h"

#include "engine/data/text.h"
#include "engine/files/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

FolderLock::FolderLock(const std::filesystem::path& folder)
    : folder_(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    // Some file systems have no locks. There, nothing stops a second game from using the folder.
    if (flock(folder_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
    close(folder_);
    throw FileError(Format("The game is already running: it keeps its saves in {0}", folder.string()));
}

FolderLock::~FolderLock() {
    if (folder_ >= 0) close(folder_);
}
