#pragma once

#include <string>
#include <vector>

#include "core/value.h"

// What authors write for the journal alone: short texts in both languages, and for each stage of a
// story the row that it gives.
//
// A row's definition is {status, target_id, target_kind, next_key, note_key}; what else it may hold
// stands where it is asked for.
struct JournalCopy {
  // The whole file, read at the first use.
  static const Value& file();
  // A text of `strings`; "" when there is none, which the log tells.
  static std::string text(const std::string& key, bool english);
  static std::string fill(const std::string& key, bool english, const std::vector<Value>& words);
  // A text of the content as it reads in that language, whatever the game shows otherwise.
  static std::string translated(const std::string& chinese, bool english);
};
