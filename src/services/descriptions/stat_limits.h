#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"

// The prince's stats that count only up to a limit, however much adds to them.
struct StatLimits {
  // "最多算到 60%。"; "" for a stat without a limit.
  static std::string describe(std::string_view stat);
  // A line for each limit that the prince would pass with a thing, and how far he is now. Of an
  // upgrade only that counts which the level has more than the one before.
  static Value lines(const ContentDB& content, const Value& chapter, const Value& definition,
                     int64_t level = 1);
};
