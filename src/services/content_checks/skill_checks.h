/*
 * Declares static checks of skills and their effects that return nothing, so a caller can't tell
 * from the call whether anything failed.
 */
#pragma once

#include "services/content_checks/field_checks.h"

// What units do in battle.
struct SkillChecks : FieldChecks {
  static void check_skill(const ContentPlace& skill);
  static void _validate_status_effects(const ContentPlace& effects);
  static void _validate_battle_effects(const ContentPlace& effects);
  static void _validate_battle_target_rule(const ContentPlace& effect, std::string_view field);
};
