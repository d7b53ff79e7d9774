#pragma once

#include "core/value.h"

// Examines the world as a run has it.
struct Chapter1StateChecks {
  // {ok, errors}
  static Value validate(const Value& chapter);
};
