#include "core/borrowed_files.h"

Files& BorrowedFiles::claim() {
  lock_.emplace(folder_.absolute(""));
  return lock_->is_held() ? folder_ : *this;
}

// Copies a file, or a folder with all that is in it.
void BorrowedFiles::copy(const Files& files, const std::string& path) {
  const FileText file = files.read(path);
  if (file.ok()) {
    write(path, file.text);
    return;
  }
  make_folder(path);
  for (const std::string& name : files.list(path)) copy(files, path + "/" + name);
}
