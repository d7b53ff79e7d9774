#pragma once

#include "services/content_checks/field_checks.h"

// The settings on which every calculation of the game rests.
struct BalanceChecks : FieldChecks {
  static void _validate_balance(const Value& manifest, const ContentPlace& balance);
};
