/*
 * Answers file calls from a sorted map instead of a disk. Paths go through absolute() first, so
 * keys and lookups share one form, and a path it can't use turns into "". write() needs the parent
 * folder to be there, while make_folder() adds the whole chain.
 */
#include "core/memory_files.h"

#include "core/file_path.h"

std::string MemoryFiles::absolute(const std::string& path) const {
  const std::optional<std::string> plain = plain_path(path);
  return plain ? "/" + *plain : "";
}

FileText MemoryFiles::read(const std::string& path) const {
  const Entry* const entry = find(path);
  if (!entry) return {FileError::kNotFound, ""};
  if (entry->is_folder) return {FileError::kCannotRead, ""};
  return {FileError::kNone, entry->text};
}

bool MemoryFiles::exists(const std::string& path) const {
  return find(path) != nullptr;
}

std::vector<std::string> MemoryFiles::list(const std::string& path) const {
  std::vector<std::string> names;
  std::string folder = absolute(path);
  if (folder != "/") folder += "/";
  // Sorted keys put everything below the folder in one run. For "/a/", the key "/a/b" gives "b",
  // while "/a/b/c" gives "b/c" and is skipped as lying deeper.
  for (auto entry = entries_.upper_bound(folder); entry != entries_.end(); ++entry) {
    if (!entry->first.starts_with(folder)) break;
    const std::string name = entry->first.substr(folder.size());
    if (name.find('/') == std::string::npos) names.push_back(name);
  }
  return names;
}

FileError MemoryFiles::write(const std::string& path, const Value& text) {
  if (absolute(path).empty()) return FileError::kNotAllowed;
  if (!can_hold(path)) return FileError::kNotFound;
  const Entry* const old = find(path);
  if (old && old->is_folder) return FileError::kCannotWrite;
  entries_[absolute(path)] = {false, text};
  return FileError::kNone;
}

FileError MemoryFiles::remove(const std::string& path) {
  if (!find(path)) return FileError::kNotFound;
  // Nothing is ever listed below a file, so this stops only folders that still hold something.
  if (!list(path).empty()) return FileError::kAlreadyExists;
  entries_.erase(absolute(path));
  return FileError::kNone;
}

FileError MemoryFiles::rename(const std::string& from, const std::string& to) {
  // Folders end here with kCannotRead, so only files can be renamed.
  const FileText moved = read(from);
  if (!moved.ok()) return moved.error;
  const FileError error = write(to, moved.text);
  // The source goes only once the write has succeeded. Renaming a file to itself must not erase
  // it.
  if (error == FileError::kNone && absolute(from) != absolute(to)) entries_.erase(absolute(from));
  return error;
}

FileError MemoryFiles::make_folder(const std::string& path) {
  const std::string folder = absolute(path);
  if (folder.empty()) return FileError::kNotAllowed;
  for (size_t end = 0; end != std::string::npos;) {
    end = folder.find('/', end + 1);
    // For "/a/b" this visits "/a", then "/a/b". Folders already there are kept as they are.
    const Entry& entry = entries_.try_emplace(folder.substr(0, end), Entry{true, ""}).first->second;
    if (!entry.is_folder) return FileError::kAlreadyExists;
  }
  return FileError::kNone;
}

const MemoryFiles::Entry* MemoryFiles::find(const std::string& path) const {
  const auto entry = entries_.find(absolute(path));
  return entry == entries_.end() ? nullptr : &entry->second;
}

bool MemoryFiles::can_hold(const std::string& path) const {
  const std::string whole = absolute(path);
  const Entry* const folder = find(whole.substr(0, whole.rfind('/')));
  return folder && folder->is_folder;
}
