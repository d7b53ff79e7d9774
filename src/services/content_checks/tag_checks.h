#pragma once

#include "services/content_checks/field_checks.h"

// The tags by which a level-up prefers what fits the prince's build.
struct TagChecks : FieldChecks {
  // Level upgrades must also say whether they are plain growth of an attribute.
  static void _validate_content_tags(const ContentPlace& definition, bool with_growth = false);
};
