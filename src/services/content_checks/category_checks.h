#pragma once

#include "services/content_checks/field_checks.h"

// What the definitions of each category must hold.
struct CategoryChecks : FieldChecks {
  static void _validate_category_schema(std::string_view category, const ContentPlace& definition);
};
