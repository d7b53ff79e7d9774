#pragma once

#include "core/value.h"

// When those who sell something are willing to.
struct ServiceConditions {
  // {stats, flags}: what the conditions of services can ask about.
  static Value context(const Value& chapter);
};
