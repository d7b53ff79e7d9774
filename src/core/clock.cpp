#include "core/clock.h"

#include <ctime>

// Gives the UTC date and time as "YYYY-MM-DD HH:MM:SS".
std::string Clock::utc_text() {
  const std::time_t seconds = static_cast<std::time_t>(unix_seconds());
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  char text[64];
  return std::string(text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts));
}
