#pragma once

#include "services/content_checks/field_checks.h"

// Content of battles is data: nothing in it may name something to be run.
struct ExecutableChecks : FieldChecks {
  // Looks into everything that a definition holds.
  static void _validate_no_executable_fields(const ContentPlace& value);
};
