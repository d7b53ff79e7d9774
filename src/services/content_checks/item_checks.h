#pragma once

#include "services/content_checks/field_checks.h"

// What the prince can wear, carry and learn on his way.
struct ItemChecks : FieldChecks {
  static void check_equipment(const ContentPlace& equipment);
  static void check_artifact(const ContentPlace& artifact);
  static void check_upgrade(const ContentPlace& upgrade);

  static void _validate_rarity_without_miracle(const ContentPlace& definition);
  static void _validate_integer_dictionary(const ContentPlace& modifiers);
};
