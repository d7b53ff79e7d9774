#include "core/system_clock.h"

#include <chrono>
#include <thread>

// Reads the clock that no change of date disturbs.
int64_t SystemClock::microseconds() {
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::microseconds>(now).count();
}

// Reads the calendar clock.
int64_t SystemClock::unix_seconds() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::seconds>(now).count();
}

// Rests; returns at once for 0.
void SystemClock::sleep(int64_t microseconds) {
  if (microseconds > 0) std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
}
