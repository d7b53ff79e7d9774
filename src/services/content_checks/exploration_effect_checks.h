#pragma once

#include "services/content_checks/field_checks.h"

// What a room of an expedition can do to the prince.
struct ExplorationEffectChecks : FieldChecks {
  static void _validate_exploration_effects(const ContentPlace& effects);
  // Whom an ambush may bring.
  static void _validate_exploration_encounter_pool(const ContentPlace& pool);
};
