#include "engine/page/browser_files.h"

#include <emscripten.h>

namespace {

// Asks the page to keep what has changed.
FileError kept(FileError error) {
  EM_ASM({ userFolder.synchronize(); });
  return error;
}

}  // namespace

FileError BrowserFiles::write(const std::string& path, const std::string& text) {
  return kept(DiskFiles::write(path, text));
}

FileError BrowserFiles::remove(const std::string& path) {
  return kept(DiskFiles::remove(path));
}

FileError BrowserFiles::rename(const std::string& from, const std::string& to) {
  return kept(DiskFiles::rename(from, to));
}

FileError BrowserFiles::make_folder(const std::string& path) {
  return kept(DiskFiles::make_folder(path));
}
