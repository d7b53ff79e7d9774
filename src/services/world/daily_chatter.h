#pragma once

#include <string>

#include "core/value.h"

// The small talk of the people whom the prince meets: a topic for each of them and every day, in an
// order that is another one in each run.
struct DailyChatter {
  // {id, question, answer}; empty for whoever has nothing to say here.
  static Value topic(const std::string& run_id, int64_t day, const std::string& actor_id,
                     const std::string& location_id);
};
