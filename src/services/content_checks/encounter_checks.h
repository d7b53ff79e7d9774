#pragma once

#include "services/content_checks/field_checks.h"

// Whom the prince meets in a battle, and how that changes while it lasts.
struct EncounterChecks : FieldChecks {
  static void check_encounter(const ContentPlace& encounter);
  static void _validate_encounter_members(const ContentPlace& members);
  static void _validate_encounter_phase_rules(const ContentPlace& phase_rules);
};
