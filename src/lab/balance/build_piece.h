#pragma once

#include <cstdint>

#include "core/value.h"

// One thing that makes the prince stronger, and the level that it has in a build.
struct BuildPiece {
  Value definition;
  int64_t level = 1;
};
