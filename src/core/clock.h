#pragma once

#include <cstdint>
#include <string>

// Where the game reads the time.
class Clock {
 public:
  virtual ~Clock() = default;

  // Microseconds since some moment; never goes back.
  virtual int64_t microseconds() = 0;
  // Seconds since 1970 by the player's calendar clock.
  virtual int64_t unix_seconds() = 0;
  // Lets time pass; 0 only says that a frame is over.
  virtual void sleep(int64_t microseconds) = 0;

  std::string utc_text();
};
