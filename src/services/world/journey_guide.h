#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Tells the player what would come of it.
struct JourneyGuide {
  // What one more point of training would change in the prince; "" for what can't be trained.
  static std::string training_preview(const ContentDB& content, const Value& chapter,
                                      const std::string& attribute);
};
