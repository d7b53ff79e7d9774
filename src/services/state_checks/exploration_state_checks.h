#pragma once

#include "core/value.h"

// Examines the document of an expedition; a run without one has null.
struct ExplorationStateChecks {
  // {ok, errors}
  static Value validate(const Value& exploration);
};
