#pragma once

#include "core/disk_files.h"

// The player's own folder in the browser. The page keeps it in the browser's database, and brings
// that up to date after each change: see web/user_folder.js.
class BrowserFiles : public DiskFiles {
 public:
  using DiskFiles::DiskFiles;

  FileError write(const std::string& path, const Value& text) override;
  FileError remove(const std::string& path) override;
  FileError rename(const std::string& from, const std::string& to) override;
  FileError make_folder(const std::string& path) override;
};
