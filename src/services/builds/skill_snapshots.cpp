/*
 * Turns skills as the content writes them into the records that battles read. _skill_snapshot
 * builds the whole record: it fills in what is absent and leaves targets, damage types, statuses
 * and other effects to the helpers, which rename words and fields. The effects are driven by a
 * table, so a new type needs a row there before it reaches a battle. _potential_formula stands
 * apart from this and strengthens one stat within a damage formula.
 */
#include "services/builds/skill_snapshots.h"

#include <string>
#include <utility>
#include <vector>

#include "services/builds/frozen_records.h"
#include "sim/rules/bounded_integer.h"

using std::string_view;

namespace {

constexpr auto& field_or = FrozenRecords::field_or;

// The authored name comes first, the battle's name second. A rule that is not listed here passes
// through unchanged.
constexpr std::pair<string_view, const char*> kTargetRules[] = {
    {"ally_lowest_health", "lowest_hp_percent_ally"},
    {"ally_bleed_threshold", "ally_trigger_target"},
    {"enemy_exposed_row", "exposed_row_all"},
    {"enemy_any", "random_enemy"},
    {"enemy_any_lowest_hp", "lowest_hp_enemy"},
    {"enemy_back_lowest_hp_ratio", "back_row_lowest_hp_percent"},
    {"enemy_highest_action_bar", "highest_action_bar_enemy"},
    {"enemy_special_intent_highest_action_bar", "special_intent_highest_action_bar"}};

// One field of a battle's effect: the authored field that it comes from, "" for none, and what it
// holds without that. A formula is kept only where there is one.
struct EffectField {
  string_view name;
  string_view authored;
  Value otherwise;
};
using EffectFields = std::vector<EffectField>;

// What battles know of each type of effect.
const std::vector<std::pair<string_view, EffectFields>>& effect_types() {
  // The table is built once, at the first call. A heal with a formula F becomes {type: "heal",
  // amount_formula: F}, and a stance's charges become its remaining_hits. A type with no fields,
  // such as break_defense_intent, still needs its row, or else the effect would be dropped.
  static const std::vector<std::pair<string_view, EffectFields>> kTypes = {
      {"defense_stance",
       {{"reduction_bp", "reduction_bp", 0},
        {"fixed_reduction", "", 0},
        {"remaining_hits", "charges", 1},
        {"damage_type", "", "all"},
        {"expires_on_action_start", "expires_on_next_action", true},
        {"counter_damage_formula", "counter_damage_formula", nullptr},
        {"counter_damage_type", "counter_damage_type", "none"},
        {"counter_can_crit", "counter_can_crit", false}}},
      {"heal", {{"amount_formula", "formula", Object{}}}},
      {"remove_bleed", {{"layers", "count", 0}}},
      {"remove_status", {{"status", "status", ""}}},
      {"grant_shield", {{"amount_formula", "formula", Object{}}, {"source_id", "source_id", ""}}},
      {"gain_action_bar", {{"amount_bp", "amount_bp", 0}}},
      {"summon", {{"blueprint_id", "unit_id", ""}, {"count", "count", 1}}},
      {"timed_damage_buff",
       {{"bonus_bp", "damage_bonus_bp", 0},
        {"damage_type", "", "all"},
        {"duration_actions", "duration_actions", 1},
        {"once_per_battle", "once_per_battle", false}}},
      {"self_damage",
       {{"amount", "amount", 0},
        {"ignore_defense", "ignore_defense", true},
        {"shield_absorbs", "shield_absorbs", true}}},
      {"break_defense_intent", {}},
      {"refresh_bleed", {{"duration_actions", "duration_actions", 1}}}};
  return kTypes;
}

// True for the bare stat alone, not for a formula that merely contains it.
bool is_stat(const Value& formula, string_view stat) {
  return formula.text("op") == "stat" && formula.text("key") == stat;
}

}  // namespace

Value SkillSnapshots::_skill_snapshot(const Value& skill, int64_t priority_index) {
  // A formula that is not an object goes into the snapshot as null, so battles meet either a whole
  // formula or none.
  const Value formula = skill["damage_formula"];
  Value snapshot =
      Object{{"id", skill.text("id")},
             {"type", skill.text("type")},
             {"reaction", skill.flag("reaction")},
             {"reaction_priority", skill.integer("reaction_priority")},
             {"cooldown_actions", skill.integer("cooldown_actions", 1)},
             {"priority_index", priority_index},
             {"target_rule", _runtime_target_rule(skill.text("target_rule"))},
             {"trigger_rule", field_or(skill, "trigger_rule", Object{})},
             {"reaction_trigger", skill.text("reaction_trigger")},
             {"can_crit", skill.flag("can_crit")},
             {"damage_type", _runtime_damage_type(field_or(skill, "damage_type", "none"))},
             {"damage_formula", formula.is_object() ? formula : Value()},
             {"defense_ignore", skill.integer("defense_ignore")},
             {"status_effects", _runtime_status_effects(skill["status_effects"])},
             {"battle_effects", _runtime_battle_effects(skill["battle_effects"])},
             {"phase_minimum", skill.integer("phase_minimum", 1)},
             {"summon_unit_id", skill.text("summon_unit_id")},
             {"summon_limit", skill.integer("summon_limit")}};
  // Set only where the skill names a limit, so that a skill without one can be told from a skill
  // with a limit of 0.
  if (skill.has("max_uses_per_battle")) {
    snapshot.set("max_uses_per_battle", skill.integer("max_uses_per_battle"));
  }
  return snapshot;
}

// Battles know some rules for targets by another name.
Value SkillSnapshots::_runtime_target_rule(const Value& rule) {
  for (const auto& [authored, runtime] : kTargetRules) {
    if (rule.as_text() == authored) return runtime;
  }
  return rule;
}

// Battles know magical damage by another name.
Value SkillSnapshots::_runtime_damage_type(const Value& type) {
  return type.as_text() == "magical" ? "magic" : type;
}

// What a skill may do to the state of whom it hits.
Value SkillSnapshots::_runtime_status_effects(const Value& effects) {
  Value runtime = Value::array();
  for (const Value& effect : effects) {
    const Value status = effect["status"];
    // Weakness has a shorter name in battles; other statuses keep theirs. The authored
    // base_chance_bp and stacks become chance_bp and layers.
    runtime.push(Object{{"type", status.as_text() == "weakness" ? "weak" : status},
                        {"chance_bp", effect.integer("base_chance_bp")},
                        {"layers", effect.integer("stacks")},
                        {"duration_actions", effect.integer("duration_actions")},
                        {"source_stat", effect.text_or("snapshot_stat", "none")}});
  }
  return runtime;
}

// Whatever else a skill does. An effect that battles do not know is left out.
Value SkillSnapshots::_runtime_battle_effects(const Value& effects) {
  Value runtime = Value::array();
  for (const Value& effect : effects) {
    // The effects keep their authored order. Each type stands in the table once, so an effect
    // gives one record at most.
    for (const auto& [type, fields] : effect_types()) {
      if (effect.text("type") != type) continue;
      Value record = Object{{"type", type}};
      for (const auto& [name, authored, otherwise] : fields) {
        record.set(name, field_or(effect, authored, otherwise));
      }
      // Has to come after the fields are filled, since the table has just set the damage type of
      // the stance to "all".
      if (type == "defense_stance" && effect.flag("physical_only")) {
        record.set("damage_type", "physical");
      }
      runtime.push(record);
    }
  }
  return runtime;
}

// Raises what one stat adds to a formula by as many percent as the level, wherever the stat stands
// in nested objects. The other parts keep their worth.
Value SkillSnapshots::_potential_formula(const Value& formula, string_view stat, int64_t level) {
  const int64_t percent = BoundedInteger::add(100, level);
  if (is_stat(formula, stat)) {
    // A bare stat gets a factor of its own, where 10000 bp is the whole. At level 5 the percent is
    // 105 and the factor 10500; at level 0 it is 10000, which changes nothing.
    return Object{{"op", "mul_bp"}, {"value", formula}, {"bp", 100 * percent}};
  }
  Value rewritten = formula;
  // A stat that has a factor already gets a bigger one and no second multiplication around it. At
  // level 5 a factor of 12000 becomes 12000 * 105 / 100 = 12600. Returning here also keeps the
  // stat inside from being raised once more.
  if (formula.text("op") == "mul_bp" && is_stat(formula["value"], stat)) {
    // The factor goes by either of two names, and the new value must replace the one that the
    // formula uses.
    const char* const factor = formula.has("bp") ? "bp" : "factor_bp";
    rewritten.set(factor, BoundedInteger::share(formula.integer(factor), percent, 100));
    return rewritten;
  }
  // Any other operation stays as it is, and the search goes on in those of its members that are
  // objects. A formula without the stat comes back with the same content.
  for (const auto& [name, inner] : formula.members()) {
    if (inner.is_object()) rewritten.set(name, _potential_formula(inner, stat, level));
  }
  return rewritten;
}
