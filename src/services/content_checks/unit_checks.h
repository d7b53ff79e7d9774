#pragma once

#include "services/content_checks/field_checks.h"

// Who fights.
struct UnitChecks : FieldChecks {
  static void check_unit(const ContentPlace& unit);
  static void _validate_unit_passives(const ContentPlace& passives);
  // How a summoned unit grows with the one that calls it.
  static void _validate_summon_scaling(const ContentPlace& scaling);
};
