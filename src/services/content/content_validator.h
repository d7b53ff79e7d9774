#pragma once

#include "core/value.h"

// Examines a whole bundle: every check runs, whatever others have found.
struct ContentValidator {
  // The answer of `validate_bundle` of the content database.
  static Value run(const Value& raw_bundle);
  // The answer to a bundle with these faults.
  static Value failure(Value errors);
};
