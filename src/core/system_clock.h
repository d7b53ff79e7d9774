#pragma once

#include "core/clock.h"

// The clock of the machine.
class SystemClock : public Clock {
 public:
  int64_t microseconds() override;
  int64_t unix_seconds() override;
  void sleep(int64_t microseconds) override;
};
