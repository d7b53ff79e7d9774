#include "core/disk_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <utility>

#include "core/file_path.h"

namespace {

// The text goes here first; a leftover of an interrupted write is simply written over.
constexpr char kUnfinished[] = ".unfinished";

// Finds the game's word for a system error, or takes the given one where it has none.
FileError file_error(int system_error, FileError otherwise) {
  switch (system_error) {
    case 0:
      return FileError::kNone;
    case ENOENT:
    case ENOTDIR:
      return FileError::kNotFound;
    case EEXIST:
    case ENOTEMPTY:
      return FileError::kAlreadyExists;
    case EACCES:
    case EPERM:
    case EROFS:
      return FileError::kNotAllowed;
    case ENOSPC:
    case EDQUOT:
      return FileError::kDiskFull;
    default:
      return otherwise;
  }
}

// Stores the whole text in an open file, down to the disk. Gives the system's error, 0 for none.
int store(int file, const std::string& text) {
  for (size_t done = 0; done < text.size();) {
    const ssize_t count = ::write(file, text.data() + done, text.size() - done);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return count < 0 ? errno : ENOSPC;
    done += static_cast<size_t>(count);
  }
  return ::fsync(file) == 0 ? 0 : errno;
}

// Makes sure that a new name in a folder outlasts a power cut, where the file system can promise
// it.
FileError flush_folder_of(const std::string& path) {
  const int folder = ::open(path.substr(0, path.rfind('/')).c_str(), O_RDONLY);
  if (folder < 0) return FileError::kNone;
  const int error = ::fsync(folder) == 0 || errno == EINVAL ? 0 : errno;
  ::close(folder);
  return file_error(error, FileError::kCannotWrite);
}

}  // namespace

DiskFiles::DiskFiles(const std::string& folder)
    : folder_(std::filesystem::absolute(folder).lexically_normal().string()) {
  while (folder_.size() > 1 && folder_.back() == '/') folder_.pop_back();
}

// Finds the path on the machine; "" for one that would lead out of the folder, which no file has.
std::string DiskFiles::absolute(const std::string& path) const {
  const std::optional<std::string> plain = plain_path(path);
  if (!plain) return "";
  return plain->empty() ? folder_ : folder_ + "/" + *plain;
}

// Reads a whole file.
FileText DiskFiles::read(const std::string& path) const {
  const int file = ::open(absolute(path).c_str(), O_RDONLY);
  if (file < 0) return {file_error(errno, FileError::kCannotOpen), ""};
  std::string text;
  struct stat about {};
  if (::fstat(file, &about) == 0 && about.st_size > 0) {
    text.reserve(static_cast<size_t>(about.st_size) + 1);
  }
  FileError error = FileError::kNone;
  char part[65536];
  for (;;) {
    const ssize_t count = ::read(file, part, sizeof part);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) error = FileError::kCannotRead;
    if (count <= 0) break;
    text.append(part, static_cast<size_t>(count));
  }
  ::close(file);
  if (error != FileError::kNone) return {error, ""};
  return {error, std::move(text)};
}

// Tells whether there is a file or folder.
bool DiskFiles::exists(const std::string& path) const {
  return ::access(absolute(path).c_str(), F_OK) == 0;
}

// Lists a folder.
std::vector<std::string> DiskFiles::list(const std::string& path) const {
  std::vector<std::string> names;
  std::error_code error;
  std::filesystem::directory_iterator entry(absolute(path), error);
  for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
    names.push_back(entry->path().filename().string());
  }
  std::sort(names.begin(), names.end());
  return names;
}

// Writes a new file beside the old one and swaps them when it is safely on the disk.
FileError DiskFiles::write(const std::string& path, const Value& text) {
  const std::string target = absolute(path);
  if (target.empty()) return FileError::kNotAllowed;
  const std::string unfinished = target + kUnfinished;
  const int file = ::open(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
  if (file < 0) return file_error(errno, FileError::kCannotCreate);
  int error = store(file, text.as_text());
  if (::close(file) != 0 && error == 0) error = errno;
  if (error == 0 && ::rename(unfinished.c_str(), target.c_str()) != 0) error = errno;
  if (error != 0) {
    ::unlink(unfinished.c_str());
    return file_error(error, FileError::kCannotWrite);
  }
  return flush_folder_of(target);
}

// Removes a file or an empty folder.
FileError DiskFiles::remove(const std::string& path) {
  const int error = std::remove(absolute(path).c_str()) == 0 ? 0 : errno;
  return file_error(error, FileError::kFailed);
}

// Moves a file and makes the move last.
FileError DiskFiles::rename(const std::string& from, const std::string& to) {
  const std::string target = absolute(to);
  if (::rename(absolute(from).c_str(), target.c_str()) != 0) {
    return file_error(errno, FileError::kFailed);
  }
  return flush_folder_of(target);
}

// Creates a folder and those above it.
FileError DiskFiles::make_folder(const std::string& path) {
  const std::string folder = absolute(path);
  if (folder.empty()) return FileError::kNotAllowed;
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error == std::errc::not_a_directory) return FileError::kAlreadyExists;  // as a file
  return file_error(error.value(), FileError::kCannotCreate);
}
