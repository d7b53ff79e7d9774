#pragma once

#include <string>
#include <vector>

#include "core/disk_files.h"
#include "core/value.h"

// The files that came with the game, with any folder in the place of its content.
class ChosenContent : public DiskFiles {
 public:
  // Lets every call work with the content of a folder, texts included, and answers what is wrong
  // with it. Unchecked, a part of a bundle will do.
  static Value use(const std::string& folder, bool unchecked);

  FileText read(const std::string& path) const override;
  bool exists(const std::string& path) const override;
  std::vector<std::string> list(const std::string& path) const override;

 private:
  explicit ChosenContent(const std::string& folder) : DiskFiles("."), content_(folder) {}

  DiskFiles content_;
};
