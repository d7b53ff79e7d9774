/*
 * Holds the tables that say which fields a combat modifier may carry, and finds the row for a type
 * name. The rows of MODIFIER_TYPES are written by hand except for their numeric lists, which
 * with_numeric_fields fills from NUMERIC_FIELDS while the table is being built. From then on the
 * tables are constant, and find hands out pointers into them. accept_passive looks up a row by the
 * modifier's type and passes it on to accept_modifier; nothing here reads a modifier itself.
 */
#include "sim/battle/modifier_schema.h"

#include <algorithm>

// Must stay above MODIFIER_TYPES: such objects in one source file are initialized from top to
// bottom, and with_numeric_fields reads this list while that table is being built. Placed below
// it, the list would be read before it exists. cooldown_delta is left out although several types
// require it, so it reaches no numeric list and the rule of whole numbers from 0 on does not cover
// it.
const std::vector<std::string_view> ModifierSchema::NUMERIC_FIELDS = {"bonus_bp",
                                                                      "target_hp_max_bp",
                                                                      "min_enemy_count",
                                                                      "per_enemy_bonus_bp",
                                                                      "max_bonus_bp",
                                                                      "damage_bonus_bp",
                                                                      "defense_bonus",
                                                                      "amount",
                                                                      "layers",
                                                                      "duration_actions",
                                                                      "max_uses_per_target",
                                                                      "charges",
                                                                      "reduction_bonus_bp",
                                                                      "counter_damage_bonus_bp",
                                                                      "minimum_cooldown",
                                                                      "max_uses",
                                                                      "interval",
                                                                      "max_triggers",
                                                                      "amount_bp",
                                                                      "max_hp_bp",
                                                                      "max_layers",
                                                                      "trigger_every",
                                                                      "hp_after",
                                                                      "threshold_bp",
                                                                      "direct_damage_bonus_bp",
                                                                      "hp_ratio_bp",
                                                                      "shield_amount",
                                                                      "hp_after_bp"};

namespace {

// Notes for each type which of its fields are numbers.
std::vector<ModifierSchema::Type> with_numeric_fields(std::vector<ModifierSchema::Type> types) {
  // The list comes in by value and is changed in place, so that the constant table can be built
  // complete in a single expression.
  for (ModifierSchema::Type& type : types) {
    for (const std::string_view field : ModifierSchema::NUMERIC_FIELDS) {
      // The two counts are added before the test, so a field is noted once whether it is required
      // or optional. Walking NUMERIC_FIELDS rather than the type's own lists gives the order:
      // hp_threshold_cleanse_shield names threshold_bp before max_uses, yet its numeric list
      // becomes max_uses, threshold_bp, shield_amount.
      if (std::ranges::count(type.required, field) + std::ranges::count(type.optional, field) > 0) {
        type.numeric.push_back(field);
      }
    }
  }
  return types;
}

}  // namespace

// A field under positive or choices is also listed as required; those lists only narrow its value.
// Choices belong to the row, not to the field name: skill_scope takes seven words in
// conditional_damage_bonus but only all_summon in summon_limit_bonus. The seven words must match
// those that fits_scope tests, which answers false for a word it does not know. In
// first_target_direct_add_bleed, trigger is a field of the modifier, while the trigger of the row
// itself stays empty.
const std::vector<ModifierSchema::Type> ModifierSchema::MODIFIER_TYPES = with_numeric_fields({
    {.name = "skill_effect_bonus",
     .required = {"skill_id", "effect_scope", "bonus_bp"},
     .choices = {{"effect_scope", {"direct", "bleed", "healing", "summon_hp", "summon_damage"}}}},
    {.name = "conditional_damage_bonus",
     .required = {"damage_scope", "skill_scope", "bonus_bp"},
     .optional = {"target_rows", "target_statuses_any", "target_hp_max_bp", "inclusive",
                  "target_tags_any", "exclude_boss", "min_enemy_count", "per_enemy_bonus_bp",
                  "max_bonus_bp", "requires_target_full_hp", "requires_defense_intent_or_stance",
                  "snapshot_for_bleed"},
     .choices = {{"damage_scope", {"direct", "all"}},
                 {"skill_scope",
                  {"all", "active", "physical_direct", "physical_skill", "magic_skill", "normal",
                   "counter"}}}},
    {.name = "conditional_stats",
     .required = {"min_enemy_count", "damage_bonus_bp", "defense_bonus"}},
    {.name = "first_target_direct_flat_bonus",
     .required = {"amount", "damage_type", "requires_target_full_hp", "per_target"},
     .choices = {{"damage_type", {"physical", "magic", "all"}}}},
    {.name = "first_target_direct_add_bleed",
     .required = {"trigger", "layers", "duration_actions", "source_stat", "per_target"},
     .positive = {"layers", "duration_actions"},
     .choices = {{"trigger",
                  {"after_first_direct_attack", "after_first_successful_bleed_application"}},
                 {"source_stat", {"might", "willpower", "attack"}}}},
    {.name = "first_successful_bleed_extra_layers",
     .required = {"layers", "duration_policy", "max_uses_per_target"},
     .positive = {"layers"},
     .choices = {{"duration_policy", {"match_base", "fixed_three_actions"}}}},
    {.name = "first_direct_flat_reduction", .required = {"amount", "charges"}},
    {.name = "defense_skill_modifier",
     .required = {"reduction_bonus_bp", "counter_damage_bonus_bp", "cooldown_delta",
                  "minimum_cooldown"}},
    {.name = "cooldown_first_active",
     .required = {"cooldown_delta", "minimum_cooldown", "normal_action_only", "max_uses"}},
    {.name = "cooldown_every_normal_actions",
     .required = {"interval", "cooldown_delta", "max_triggers", "tie_break"},
     .positive = {"interval"},
     .choices = {{"tie_break", {"skill_priority"}}}},
    {.name = "on_prince_kill_action_bar",
     .required = {"amount_bp", "max_uses"},
     .trigger = "owner_kill_action_bar"},
    {.name = "on_bleeding_enemy_death_heal",
     .required = {"amount", "max_hp_bp", "max_uses"},
     .trigger = "bleeding_enemy_death_heal"},
    {.name = "on_bleeding_enemy_death_transfer",
     .required = {"max_layers", "duration_actions"},
     .positive = {"duration_actions"},
     .trigger = "bleeding_enemy_death_transfer"},
    {.name = "on_enemy_defeat_count_heal",
     .required = {"trigger_every", "max_triggers", "max_hp_bp"},
     .positive = {"trigger_every"},
     .trigger = "enemy_defeat_count_heal"},
    {.name = "death_prevention",
     .required = {"hp_after", "max_uses", "clear_statuses"},
     .optional = {"hp_after_bp"},
     .positive = {"hp_after"}},
    {.name = "low_hp_stats",
     .required = {"threshold_bp", "inclusive", "direct_damage_bonus_bp", "defense_bonus"}},
    {.name = "summon_limit_bonus",
     .required = {"amount", "skill_scope"},
     .choices = {{"skill_scope", {"all_summon"}}}},
    {.name = "on_prince_summon_death_cooldown",
     .required = {"cooldown_delta", "minimum_cooldown", "skill_scope"},
     .choices = {{"skill_scope", {"summon"}}}},
    {.name = "on_prince_summon_death_revive",
     .required = {"max_uses", "hp_ratio_bp", "trigger_after_next_normal_action", "wait_for_slot"},
     .positive = {"hp_ratio_bp"}},
    {.name = "battle_start_action_bar_minimum", .required = {"amount_bp"}},
    {.name = "hp_threshold_cleanse_shield",
     .required = {"threshold_bp", "inclusive", "max_uses", "clear_statuses", "shield_amount",
                  "shield_source_id"}},
});

// These are in NUMERIC_FIELDS too, so they are bounded on both sides. hp_ratio_bp is also positive
// in its type, which leaves it 1 to 10000.
const std::vector<std::string_view> ModifierSchema::THRESHOLD_FIELDS = {
    "target_hp_max_bp", "threshold_bp", "hp_ratio_bp"};

// Names are compared exactly. The pointer leads into a constant static table and stays valid while
// the program runs, so callers need not copy the row. Traits of a unit's kind have no row:
// pack_speed gives null.
const ModifierSchema::Type* ModifierSchema::find(std::string_view name) {
  const auto found = std::ranges::find(MODIFIER_TYPES, name, &Type::name);
  return found == MODIFIER_TYPES.end() ? nullptr : &*found;
}
