#pragma once

#include <map>
#include <string>

#include "core/files.h"
#include "core/value.h"

// Finds where an author wrote what a fault's path names. Paths count definitions in their normal
// order, which is not that of the files, so this goes by ids.
class SourceLines {
 public:
  SourceLines(const Files& files, const std::string& root, const Value& raw_bundle);

  // What is wrong with the game's own content, as loading it has told: a line for each fault.
  static std::string tell(const Value& errors);
  // "dungeons.den.rooms: missing_id: No such room. (dungeons.json:12)"
  std::string describe(const Value& error);
  // " (rooms.json:12)", just the file when the line cannot be told, or "" without a bundle.
  std::string find(const Value& error);

 private:
  // A member to look for in a file; without a value any of that name will do. In conversations,
  // `answer` is one that stands behind it.
  struct Mark {
    std::string file;
    std::string name;
    std::string value;
    std::string answer = "";
  };
  Mark mark(const Value& error) const;
  const std::string& text_of(const std::string& file);

  const Files& files_;
  const std::string root_;
  const Value raw_;
  const Value normal_;
  std::map<std::string, std::string> texts_;
};
