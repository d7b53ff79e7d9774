#pragma once

#include <string>

#include "core/file_error.h"
#include "core/value.h"

// The files that saves lie in: in the player's own folder or, on a portal that keeps saves itself,
// in that portal's storage. Each path finds its way alone.
struct SaveFiles {
  // {ok, text}
  static Value read(const std::string& path);
  // {ok}
  static Value write(const std::string& path, const Value& text);
  static FileError remove(const std::string& path);
  // Moves a file to a free name.
  static FileError rename(const std::string& from, const std::string& to);
  static bool exists(const std::string& path);
  // Creates the folder that saves lie in. The portal has none; it only has to be reachable.
  static FileError make_folder(const std::string& path);

  // Puts a file's text in the place of another one's, verifies it, and removes the first file.
  static FileError replace(const std::string& source, const std::string& target);
};
