#pragma once

#include <string>

// The right to write into a folder of the machine. One process has it at a time, for as long as
// this object lives.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder);
  FolderLock(const FolderLock&) = delete;
  ~FolderLock();

  bool is_held() const { return is_held_; }

 private:
  int folder_;
  bool is_held_;
};
