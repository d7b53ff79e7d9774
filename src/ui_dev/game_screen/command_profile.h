#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

// How long a command of the screen took, for those who watch the game's page: until the player was
// kept from pressing more, until it was done, and until its outcome was shown.
class CommandProfile {
 public:
  explicit CommandProfile(const std::string& label);

  // Notes how long the part took that is over now.
  void end_part(const char* name);
  // Tells all of it, and where in the game that was.
  void publish(const Value& answer, const Value& model);

 private:
  static inline int64_t count_ = 0;

  int64_t part_began_;
  double total_ = 0;
  Value record_;
};
