#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Compares what a step took from the player with what he was told before.
struct ShownPrice {
  // How the two differ; "" when they don't. The chapter as it was and as it is now.
  static std::string fault(const ContentDB& content, const Value& step, const Value& before,
                           const Value& after);
};
