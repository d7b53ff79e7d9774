#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What the player sees, in some twenty lines: where he is and how he is, what he is told, and what
// he can do, with numbers to choose by.
struct TextPage {
  static std::string of(const ContentDB& content, const Value& run, const Value& steps);
};
