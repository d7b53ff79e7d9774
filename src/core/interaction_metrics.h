#pragma once

#include <string>

#include "core/value.h"

// Hands what the game has measured to the recorder in its page.
struct InteractionMetrics {
  // Set when the page asks for measurements; until then a mark costs nothing.
  static inline bool enabled = false;

  static void mark(const std::string& key, const Value& detail = {});
};
