/*
 * Prepares the phases of an encounter, in which a unit changes and calls reinforcements. The first
 * method picks and resolves the reinforcements of each rule, checks them against the units on the
 * field and returns finished rules; it also adds to the caller's set of summon ids. The second
 * takes those finished rules and writes each into its source unit as initial state, so it must run
 * after the first.
 */
#include "services/builds/battle_phases.h"

#include <string>

#include "services/builds/frozen_records.h"

using std::string_view;

namespace {

constexpr auto& fault_at = FrozenRecords::fault;

// The members of the first variant that fits the flags; null when none does.
Value choose_members(const Value& rule, const Value& flags) {
  for (const Value& variant : rule["reinforcement_variants"]) {
    // The flag is compared with the wanted value, so a variant can also ask for a flag that is
    // false. With one variant for true and one for false, exactly one fits; where several do, the
    // order decides.
    if (flags.flag(variant.text("required_flag")) == variant.flag("required_value")) {
      // A fitting variant gives an array, which leaves null free to mean that none fits.
      return variant["members"].as_array();
    }
  }
  return {};
}

}  // namespace

RuleResult BattlePhases::_resolve_phase_rules(const ContentDB& content, const Value& rules,
                                              const Value& flags, const FieldedUnits& initial_units,
                                              const EnemyStrength& enemies,
                                              SummonBlueprints::Ids& summon_ids) {
  Value resolved_rules = Value::array();
  // Kept across all rules, so that two phases cannot bring units with the same id.
  std::set<std::string> earlier_ids;
  for (size_t i = 0; i < rules.size(); ++i) {
    const Value rule = rules[i];
    const std::string path = FrozenRecords::element_of("encounter", "phase_rules", i);
    // The rule is later written into its source, which is looked for among the initial units only.
    if (!initial_units.has(rule.text("source_instance_id"))) {
      return fault_at(path, "source_instance_id", "Phase source is not an initial member.");
    }
    const Value members = choose_members(rule, flags);
    if (members.is_null()) {
      return fault_at(path, "reinforcement_variants",
                      "No reinforcement variant matches battle flags.");
    }
    // They may stand where the first units do: whether a cell is free shows when they come.
    FieldedUnits reinforcements;
    for (size_t j = 0; j < members.size(); ++j) {
      const std::string place = FrozenRecords::element_of(path, "members", j);
      const std::string& id = members[j].text("stable_instance_id");
      // insert both notes the id and tells whether it was new: an id used in the first rule is
      // refused when the second brings it again.
      if (initial_units.has(id) || !earlier_ids.insert(id).second) {
        return fault_at(place, "stable_instance_id",
                        "Reinforcement instance ID collides with another resolved battle unit.");
      }
      const RuleResult resolved = enemies.resolve(content, members[j], place);
      if (!resolved.ok) return resolved;
      const Value& unit = resolved.value;
      // There is no exception for friendly matches here, unlike for the first members of an
      // encounter.
      if (unit.text("team") != "enemy") {
        return fault_at(place, "unit_id", "Enemy reinforcements must use enemy definitions.");
      }
      const RuleResult added = reinforcements._add_unit(unit, place);
      if (!added.ok) return added;
      SummonBlueprints::_collect_summons(unit, summon_ids);
      // The reinforcement's own definition is noted as well, not just what it can call, because
      // the summon effect refers to a blueprint by that id.
      summon_ids.insert(unit.text("definition_id"));
    }
    // Done before the rule is written: the order of this list also settles the order of the
    // positions and which unit comes first.
    reinforcements.sort_by_id();
    resolved_rules.push(
        Object{{"phase", rule.integer("phase", 1)},
               {"source_instance_id", rule["source_instance_id"]},
               {"trigger_hp_lte_bp", rule.integer("trigger_hp_lte_bp")},
               {"require_source_alive", rule.flag("require_source_alive", true)},
               {"preserve_locked_intent", rule.flag("preserve_locked_intent", true)},
               {"damage_bonus_bp", rule.integer("damage_bonus_bp")},
               {"speed_bonus_bp", rule.integer("speed_bonus_bp")},
               {"reinforcements", Value::array(std::move(reinforcements.units))}});
  }
  return {true, resolved_rules, {}, {}};
}

void BattlePhases::_apply_phase_rules_to_units(FieldedUnits& initial_units,
                                               const Value& phase_rules) {
  for (const Value& rule : phase_rules) {
    const Value reinforcements = rule["reinforcements"];
    Value positions = Value::array();
    // In the order of the reinforcements, so that count and positions agree: two units give a
    // count of 2 and two cells.
    for (const Value& unit : reinforcements) positions.push(unit["position"]);
    // The coming of the reinforcements is put as a summon effect that the source unit carries with
    // it.
    const Value effect = Object{{"type", "summon"},
                                {"blueprint_id", reinforcements[0].text("definition_id")},
                                {"count", reinforcements.size()},
                                {"fixed_positions", positions},
                                {"require_source_alive", rule["require_source_alive"]},
                                {"preserve_locked_intent", rule["preserve_locked_intent"]}};
    for (Value& unit : initial_units.units) {
      if (unit["instance_id"] != rule["source_instance_id"]) continue;
      // The source begins in phase 1 and carries what the change needs: the threshold, the phase
      // that follows, both bonuses and the summon effect.
      unit.set("initial", "phase", 1);
      unit.set("initial", "phase_threshold_bp", rule["trigger_hp_lte_bp"]);
      unit.set("initial", "next_phase", rule["phase"]);
      unit.set("initial", "phase_damage_bonus_bp", rule["damage_bonus_bp"]);
      unit.set("initial", "phase_speed_bonus_bp", rule["speed_bonus_bp"]);
      unit.set("initial", "phase_battle_effects", Value::array({effect}));
    }
  }
}
