#pragma once

#include <string>

#include "core/files.h"
#include "core/value.h"

// Reads the files of a bundle: the manifest, and all that it names.
struct ContentFiles {
  // {ok, bundle} with {manifest, catalogs, texts, balance, chapter_dialogues} as the files have
  // them, or {ok, errors}. A part of a bundle may lack categories.
  static Value read(const Files& files, const std::string& root, bool is_part = false);
  // Where the manifest's file of that name lies.
  static std::string join(const std::string& root, const std::string& path);
};
