#pragma once

#include <string_view>

// How somebody lives through his days, day after day the same.
struct Habit {
  std::string_view name;
  std::string_view way;     // see `Taste`
  bool has_company = true;  // Hearn, as soon as he can be had, and a sword for hire
  bool travels = true;
  bool grows_badly = false;  // takes the worst that each level offers
};
