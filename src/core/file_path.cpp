/*
 * Normalizes a path by its text alone, without asking the file system, so links are not followed.
 */
#include "core/file_path.h"

#include <algorithm>

// Walks along the path's parts. A first "/" means the folder itself.
std::optional<std::string> plain_path(const std::string& path) {
  std::string plain;
  for (size_t start = 0; start <= path.size();) {
    const size_t end = std::min(path.find('/', start), path.size());
    const std::string part = path.substr(start, end - start);
    start = end + 1;
    if (part.empty() || part == ".") continue;
    if (part.find('\0') != std::string::npos) return std::nullopt;
    if (part != "..") {
      plain += (plain.empty() ? "" : "/") + part;
      continue;
    }
    // There is nothing left to drop, so this ".." would climb out: "a/.." gives "", but "a/../.."
    // ends here.
    if (plain.empty()) return std::nullopt;
    const size_t last = plain.rfind('/');
    plain.erase(last == std::string::npos ? 0 : last);
  }
  return plain;
}
