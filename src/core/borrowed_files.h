#pragma once

#include <string>

#include "core/memory_files.h"

// A folder as somebody else has it now. What is changed here is gone with this object.
class BorrowedFiles : public MemoryFiles {
 public:
  explicit BorrowedFiles(const Files& files) { copy(files, ""); }

  bool outlast_the_visit() const override { return false; }

 private:
  void copy(const Files& files, const std::string& path);
};
