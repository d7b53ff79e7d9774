#pragma once

#include <string>
#include <vector>

#include "core/file_error.h"
#include "core/value.h"

// A file's whole content, or why there is none. The content is a text that copies share, so files
// that are in memory cost nothing to read, to write and to compare.
struct FileText {
  FileError error = FileError::kNone;
  Value text = "";

  bool ok() const { return error == FileError::kNone; }
};

// A folder full of files, such as the player's own or the one that came with the game. Paths lead
// from that folder down, with "/" between their parts; none leads out of it.
class Files {
 public:
  virtual ~Files() = default;

  virtual FileText read(const std::string& path) const = 0;
  virtual bool exists(const std::string& path) const = 0;
  // The names of the files and folders in a folder, sorted; none if there is no such folder.
  virtual std::vector<std::string> list(const std::string& path) const = 0;
  // The one path among all of this machine that leads to the same file.
  virtual std::string absolute(const std::string& path) const = 0;
  // Whether what is written here is still there at the next start.
  virtual bool outlast_the_visit() const { return true; }

  // Replaces the file only once the whole text is safely stored; a failure leaves the file as it
  // was.
  virtual FileError write(const std::string& path, const Value& text) = 0;
  // Removes a file or an empty folder.
  virtual FileError remove(const std::string& path) = 0;
  // Moves a file, over another one if need be.
  virtual FileError rename(const std::string& from, const std::string& to) = 0;
  // Creates a folder with all those above it; one that exists is fine.
  virtual FileError make_folder(const std::string& path) = 0;
};
