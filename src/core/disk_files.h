#pragma once

#include <string>
#include <vector>

#include "core/files.h"

// A folder on the disk, or in the file system that the browser's build brings along.
class DiskFiles : public Files {
 public:
  explicit DiskFiles(const std::string& folder);

  FileText read(const std::string& path) const override;
  bool exists(const std::string& path) const override;
  std::vector<std::string> list(const std::string& path) const override;
  std::string absolute(const std::string& path) const override;
  FileError write(const std::string& path, const Value& text) override;
  FileError remove(const std::string& path) override;
  FileError rename(const std::string& from, const std::string& to) override;
  FileError make_folder(const std::string& path) override;

 private:
  std::string folder_;
};
