#pragma once

#include <string_view>

#include "core/value.h"

// The conversations of the later chapters: what their choices may ask about and change.
class Chapter2DialogueRuntime {
 public:
  // Whether all conditions hold, each {path, op, value}. A path begins with the document that it
  // asks: "R." the chapter, "Q." its domain, "BUILD." the prince, as `dialogue_build` of the
  // chapter has him or else as he is stored.
  static bool _conditions_match(const Value& conditions, const Value& chapter, const Value& domain);
  static Value _path_value(const Value& chapter, const Value& domain, std::string_view path);
  // Puts a value at a place such as "pursuer.prepared". Whatever leads there must exist already;
  // otherwise nothing changes and the answer is false.
  static bool _set_path(Value& target, std::string_view path, const Value& value);
};
