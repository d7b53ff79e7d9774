#pragma once

#include <string>

#include "core/value.h"

// Judges what the simulator answered, for those who prove that battles repeat.
struct SimulationCheck {
  // The first hash of an answer that doesn't fit what it stands for, such as "event_hash"; "" when
  // all fit.
  static std::string wrong_hash(const Value& input, const Value& simulation);
  // Whether two fights of one input went alike, down to the last draw.
  static bool agree(const Value& first, const Value& second);
};
