#pragma once

#include <cstdint>

#include "core/value.h"
#include "services/content/content_db.h"

// What a careful player thinks of a step between two runs: the higher, the sooner he takes it. He
// grows evenly where it helps him to survive, and goes back a cycle when one was too hard for him.
struct GrowthSense {
  static int64_t worth(const ContentDB& content, const Value& cycle, const Value& step);
  // The same of somebody who grows by a plan: longer days first, then might and constitution.
  static int64_t planned_worth(const ContentDB& content, const Value& cycle, const Value& step);
};
