#pragma once

#include "services/content_checks/field_checks.h"

// Rules that hold by a field's name, however deep within a definition it stands.
struct RulePayloadChecks : FieldChecks {
  static void _validate_catalog_rule_payloads(const ContentPlace& catalogs);
  // The value stands, at whatever depth of arrays, under the parent's name.
  static void _validate_recursive_rules(const ContentPlace& value,
                                        std::string_view parent_name = {});

  static void _validate_explicit_references(const ContentPlace& references);
  static void _validate_effects(const ContentPlace& effects);
  static void _validate_condition_list(const ContentPlace& conditions);
};
