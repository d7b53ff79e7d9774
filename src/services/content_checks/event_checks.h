#pragma once

#include "services/content_checks/field_checks.h"

// What happens at a location, and what the prince can answer.
struct EventChecks : FieldChecks {
  static void check_event(const ContentPlace& event);
  static void _validate_event_choices(const ContentPlace& choices);
};
