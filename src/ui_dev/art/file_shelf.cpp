/*
 * Orders the files by use: keep and use both put theirs at the end, so keep can drop from the
 * front until the count and the bytes fit.
 */
#include "ui_dev/art/file_shelf.h"

#include <algorithm>

void FileShelf::keep(const std::string& path, std::string file) {
  // Turned away first, so an older file of that path stays.
  if (file.size() > PAYLOAD_MAX_BYTES) return;
  forget(path);
  bytes_ += file.size();
  files_.emplace_back(path, std::move(file));
  while (files_.size() > PAYLOAD_LIMIT || bytes_ > PAYLOAD_MAX_BYTES) {
    forget(std::string(files_.front().first));
  }
}

const std::string* FileShelf::use(const std::string& path) {
  const auto found = std::ranges::find(files_, path, &std::pair<std::string, std::string>::first);
  if (found == files_.end()) return nullptr;
  // Moves the node without copying, so found stays valid.
  files_.splice(files_.end(), files_, found);
  return &found->second;
}

void FileShelf::forget(const std::string& path) {
  const auto found = std::ranges::find(files_, path, &std::pair<std::string, std::string>::first);
  if (found == files_.end()) return;
  bytes_ -= found->second.size();
  files_.erase(found);
}
