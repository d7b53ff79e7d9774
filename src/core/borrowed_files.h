#pragma once

#include <optional>
#include <string>

#include "core/folder_lock.h"
#include "core/memory_files.h"

// A folder that somebody else has, as it is now. What is changed here is gone with this object.
class BorrowedFiles : public MemoryFiles {
 public:
  explicit BorrowedFiles(Files& folder) : folder_(folder) { copy(folder, ""); }

  bool outlast_the_visit() const override { return false; }
  // The folder itself if nobody has it any more, which this process then does; otherwise this copy.
  Files& claim();

 private:
  void copy(const Files& files, const std::string& path);

  Files& folder_;
  std::optional<FolderLock> lock_;
};
