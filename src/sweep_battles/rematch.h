#pragma once

#include "core/value.h"

// The same two sides once more, with other luck.
struct Rematch {
  // Whether a battle could have gone either way: fought again, each side wins now and then.
  static bool is_open(const Value& battle_input);
};
