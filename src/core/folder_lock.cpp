#include "core/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

// Leaves the folder to whoever has it already. A file system that knows no locks stops nobody.
FolderLock::FolderLock(const std::string& folder)
    : folder_(::open(folder.c_str(), O_RDONLY | O_CLOEXEC)),
      is_held_(folder_ < 0 || ::flock(folder_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) {}

// The system takes the right back with the open folder.
FolderLock::~FolderLock() {
  if (folder_ >= 0) ::close(folder_);
}
