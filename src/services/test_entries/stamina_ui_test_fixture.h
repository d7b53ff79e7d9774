#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// A dungeon's entry with little strength left: one step before the end with "exhaust", and with
// everything that gives new strength otherwise.
struct StaminaUiTestFixture {
  static void apply(const ContentDB& content, Value& run, const std::string& mode);
};
