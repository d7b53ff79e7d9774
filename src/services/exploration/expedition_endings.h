#pragma once

#include <cstdint>
#include <string>

// The ways in which an expedition ends.
struct ExpeditionEndings {
  // What the player reads after somebody has carried the prince home.
  static std::string rescue_description(int64_t day, bool day_ends);
};
