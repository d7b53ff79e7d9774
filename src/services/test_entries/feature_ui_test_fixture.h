#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// Moments at which a reviewer can begin, by the page's parameter `feature-ui-test`: "demon",
// "guild", "settlement", "stamina-…" (see StaminaUiTestFixture) and "seven-…" (see
// SevenUiTestFixture). All others leave the run as it is.
struct FeatureUiTestFixture {
  static void apply(const ContentDB& content, Value& run);
};
