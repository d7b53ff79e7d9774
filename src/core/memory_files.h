/*
 * Keeps files and folders together in one map, where a folder is an entry of its own with a flag
 * and not just a prefix of other paths.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/files.h"

// Files that are gone with this object. They answer as a disk would.
class MemoryFiles : public Files {
 public:
  FileText read(const std::string& path) const override;
  bool exists(const std::string& path) const override;
  std::vector<std::string> list(const std::string& path) const override;
  std::string absolute(const std::string& path) const override;
  FileError write(const std::string& path, const Value& text) override;
  FileError remove(const std::string& path) override;
  FileError rename(const std::string& from, const std::string& to) override;
  FileError make_folder(const std::string& path) override;

 private:
  struct Entry {
    bool is_folder = false;
    Value text = "";
  };

  // Null when nothing is there. The pointer leads into the map and must not outlive its entry.
  const Entry* find(const std::string& path) const;
  bool can_hold(const std::string& path) const;

  // The root is there from the start.
  std::map<std::string, Entry> entries_ = {{"/", {true, ""}}};  // by absolute path
};
