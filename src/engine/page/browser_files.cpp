#include "engine/page/browser_files.h"

#include <emscripten.h>

namespace {

// Asks the page to keep what has changed at a path of the program.
FileError kept(const std::string& path, FileError error) {
  if (!path.empty()) EM_ASM({ userFolder.change(UTF8ToString($0)); }, path.c_str());
  return error;
}

}  // namespace

FileError BrowserFiles::write(const std::string& path, const Value& text) {
  return kept(absolute(path), DiskFiles::write(path, text));
}

FileError BrowserFiles::remove(const std::string& path) {
  return kept(absolute(path), DiskFiles::remove(path));
}

FileError BrowserFiles::rename(const std::string& from, const std::string& to) {
  return kept(absolute(from), kept(absolute(to), DiskFiles::rename(from, to)));
}

FileError BrowserFiles::make_folder(const std::string& path) {
  return kept(absolute(path), DiskFiles::make_folder(path));
}
