#pragma once

#include <string>

#include "core/value.h"

// What the fourth phase's screen tells of the world to those who can't see it.
struct Phase4Contract {
  // For the browser's automation, all of it as texts. `move` is the one that waits for a yes.
  static Value page_facts(const Value& snapshot, const Value& move,
                          const std::string& content_hash);
  // For whoever reads the console.
  static Value console_facts(const Value& snapshot, const std::string& content_hash);
};
