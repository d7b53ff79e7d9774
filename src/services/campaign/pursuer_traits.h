#pragma once

#include <string>

#include "core/value.h"

// What the prince can learn from his first pursuer. He has one trait at a time.
struct PursuerTraits {
  // The question which of them he takes.
  static Value choice(const Value& traits, const std::string& choice_id);
  static void give(Value& run, const Value& traits, const std::string& trait_id);
};
