#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// What a growth, a passive or a blessing does, a line for each effect.
struct UpgradePresentation {
  static Value effect_lines(const ContentDB& content, const Value& definition, int64_t level = 1);
};
