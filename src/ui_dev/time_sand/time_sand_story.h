#pragma once

#include <string>

#include "core/value.h"

// The talk at the gate after the campaign's last pursuer, where the time sand is turned.
struct TimeSandStory {
  // Whether the run has come to it, and to nothing after it.
  static bool eligible(const Value& run);
  // The run and its victory: each is told a story of its own.
  static std::string identity(const Value& run);
  // What the prince sees when he looks back at the city: the texts of what he has done there.
  static Value look_back(const Value& run);
  // Whether he wears a glass that doesn't sing, and has hidden the one that does.
  static bool is_silent(const Value& run);
};
