#pragma once

#include "core/failure.h"

// What a rule answers that needs an expedition when there is none.
inline Value no_expedition(const Value& run) {
  return failure("exploration_inactive", "no active exploration", run);
}
