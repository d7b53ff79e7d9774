#pragma once

#include <array>
#include <string_view>

#include "core/value.h"
#include "sim/rules/rule_interpreter.h"

// The form of the four effects that a build can give the prince beside his other modifiers:
// lifesteal, a shield from what heals too much, a share of his damage for his summons, and more
// damage for each summon.
struct BuildEffectSchema {
  // A type of effect with its own fields, beside `type`, `instance_id` and `source_id`.
  struct Effect {
    std::string_view type;
    std::array<std::string_view, 3> fields;
  };
  static constexpr std::array<Effect, 4> FIELDS = {{
      {"lifesteal", {"rate_bp", "damage_scopes", "stack_group"}},
      {"overheal_to_shield", {"ratio_bp", "stack_group"}},
      {"summon_damage_share", {"ratio_bp", "damage_kinds", "stack_group"}},
      {"owned_summon_damage", {"per_summon_bp", "stack_group"}},
  }};

  static bool supports(std::string_view type);
  // The first fault of an effect, with the path as it was given.
  static RuleResult validate(const Value& value, std::string_view path);
};
