#pragma once

#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rules/rule_interpreter.h"

// Freezes a fighter for a battle: his stats, skills, passives and the state in which he begins, so
// that the battle can be repeated whatever becomes of the content.
struct UnitSnapshots {
  static constexpr std::string_view PRINCE_ID = "unit_ch1_prince";

  // Answers the unit from what a request or an encounter says about the fighter.
  static RuleResult _resolve_unit_snapshot(const ContentDB& content, const Value& source,
                                           const Value& stat_scale_bp, std::string_view path);

  static std::string_view _unit_role(std::string_view unit_id, const Value& definition);
  // A modifier of a build as a passive of its owner.
  static Value _modifier_passive_snapshot(Value modifier);
  // The modifiers in the order of their ids, each of their lists sorted.
  static Value _normalized_modifiers(Value modifiers);

  // Rounded down; one more than the largest safe integer when the result is none.
  static int64_t _mul_bp_floor(int64_t value, int64_t basis_points);
};
