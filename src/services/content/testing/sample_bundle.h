#pragma once

#include <string>

#include "core/files.h"
#include "core/value.h"

// Small bundles of content that pass every check, for tests to load or to break. They have one or
// two definitions of every sort, and what these need.
struct SampleBundle {
  // With a dungeon, the wilderness and a hall whose rooms are fought through in a row.
  static Value chapter_1();
  // The same with a dungeon for each of the later chapters.
  static Value all_chapters();

  // Stores a bundle as the files that its manifest names.
  static void write(const Value& bundle, Files& files, const std::string& root = "content");
};
