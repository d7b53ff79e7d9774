#include "core/clock.h"

#include <chrono>
#include <cstdio>

// Gives the UTC date and time as "YYYY-MM-DD HH:MM:SS". The C library's own functions would end in
// 2038 in the browser, where its seconds have 32 bits.
std::string Clock::utc_text() {
  const int64_t now = unix_seconds();
  const int64_t day = now / 86400;
  const int second = static_cast<int>(now % 86400);
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
  char text[64];
  std::snprintf(text, sizeof text, "%04d-%02u-%02u %02d:%02d:%02d", static_cast<int>(date.year()),
                static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                second / 3600, second / 60 % 60, second % 60);
  return text;
}
