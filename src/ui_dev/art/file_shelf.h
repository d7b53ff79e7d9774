#pragma once

#include <cstddef>
#include <list>
#include <string>
#include <utility>

// Keeps the files that were used last, as they came, so that a picture needn't be fetched twice.
class FileShelf {
 public:
  static constexpr size_t PAYLOAD_LIMIT = 24;
  static constexpr size_t PAYLOAD_MAX_BYTES = 8 * 1024 * 1024;

  // Takes a file that has room at all, in place of those that were unused for longest.
  void keep(const std::string& path, std::string file);
  // The file, which counts as used then; none if it isn't there.
  const std::string* use(const std::string& path);
  void forget(const std::string& path);

 private:
  std::list<std::pair<std::string, std::string>> files_;  // the last one was used last
  size_t bytes_ = 0;
};
