#pragma once

#include <algorithm>

#include "core/clock.h"

// A clock that shows what it was set to. Sleeping on it takes no time: its microseconds jump ahead,
// by a frame's length at least, so that whoever waits for a moment on it gets there. The date
// stands still.
class SetClock : public Clock {
 public:
  int64_t microseconds() override { return now; }
  int64_t unix_seconds() override { return date; }
  void sleep(int64_t microseconds) override { now += std::max<int64_t>(microseconds, 16667); }

  int64_t now = 0;
  int64_t date = 1767225600;  // 2026-01-01 00:00:00
};
