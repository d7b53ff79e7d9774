#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What a growth, a passive or a blessing does, a line for each effect.
struct UpgradePresentation {
  static Value effect_lines(const ContentDB& content, const Value& definition, int64_t level = 1);
  // Which of the skills that the prince carries would gain by it, or that none would; "" for what
  // also helps without a certain kind of skill.
  static std::string skills_line(const ContentDB& content, const Value& definition,
                                 const Value& prince);
};
