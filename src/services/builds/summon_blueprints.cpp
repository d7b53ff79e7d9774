/*
 * Builds a blueprint for each summon that the given ids name, and for what those summons summon in
 * turn, keyed by definition id. _resolve_summon_blueprints works off a set of pending ids: it
 * looks up the definition, resolves it as an enemy or as a plain unit, scales it where it has
 * summon_scaling, strips what belongs to a placed unit and queues the summons of its own skills.
 * Scaling draws on the stats of the units passed in, so those must be resolved first. The first
 * fault ends the work, and no blueprints are answered.
 */
#include "services/builds/summon_blueprints.h"

#include "services/builds/frozen_records.h"
#include "services/builds/skill_snapshots.h"
#include "services/builds/unit_snapshots.h"

namespace {

constexpr char kBlueprints[] = "summon_blueprints";
constexpr char kWillpower[] = "summoner_willpower";
constexpr char kWillpowerPotential[] = "growth:willpower_potential";
constexpr const char* kScaledStats[] = {"max_hp", "attack", "defense", "action_speed"};
// What only a unit on the field has.
constexpr const char* kPlacedFields[] = {"instance_id",
                                         "team",
                                         "position",
                                         "unit_id",
                                         "side",
                                         "stable_instance_id",
                                         "summoner_instance_id",
                                         "owner_instance_id",
                                         "initial_action_bar_bp"};

// Lets the summon be as strong as the will of its summoner makes it.
RuleResult scale_to_summoner(Value& blueprint, const std::string& id, const Value& summoner) {
  const int64_t potential = summoner.integer(kWillpowerPotential);
  // The formulas are raised before they are evaluated below, and the blueprint notes the potential
  // in its passive state. At zero or less both stay as they were.
  if (potential > 0) {
    for (const auto& [stat, formula] : blueprint["summon_scaling"].members()) {
      blueprint.set("summon_scaling", stat,
                    SkillSnapshots::_potential_formula(formula, kWillpower, potential));
    }
    blueprint.set("initial", "passive_state", "growth:summon_potential", potential);
  }
  const Value scaling = blueprint["summon_scaling"];
  // The formulas see nothing but the summoner's willpower, under the name summoner_willpower.
  const Value context = Object{{"stats", Object{{kWillpower, summoner.integer("willpower")}}}};
  for (const char* stat : kScaledStats) {
    const RuleResult value = RuleInterpreter::evaluate_formula(scaling[stat], context);
    if (!value.ok) {
      return FrozenRecords::fault(kBlueprints, id + ".summon_scaling." + stat, value.error);
    }
    blueprint.set("stats", stat, value.value);
  }
  // Health still stands as it was before scaling, so both places that hold it must follow the new
  // max_hp.
  const Value max_hp = blueprint["stats"]["max_hp"];
  blueprint.set("stats", "hp", max_hp);
  blueprint.set("initial", "hp", max_hp);
  return {};
}

}  // namespace

void SummonBlueprints::_collect_summons(const Value& unit, Ids& summon_ids) {
  for (const auto& [id, skill] : unit["skills"].members()) {
    if (!skill.text("summon_unit_id").empty()) summon_ids.insert(skill.text("summon_unit_id"));
  }
}

RuleResult SummonBlueprints::_resolve_summon_blueprints(const ContentDB& content,
                                                        const Ids& summon_ids,
                                                        const std::vector<Value>& units,
                                                        const EnemyStrength& enemies) {
  Value blueprints = Object{};
  Ids pending = summon_ids;
  while (!pending.empty()) {
    const std::string id = *pending.begin();
    pending.erase(pending.begin());
    const Value definition = content.get_definition("units", id);
    if (id.empty() || definition.empty()) {
      return FrozenRecords::fault(kBlueprints, id, "Summon unit does not exist.");
    }
    const std::string path = FrozenRecords::fault(kBlueprints, id, {}).path;
    // The prefix is cut: "unit_wolf" becomes "summon_blueprint_wolf".
    const std::string name = id.starts_with("unit_") ? id.substr(5) : id;
    const Value source = Object{{"stable_instance_id", "summon_blueprint_" + name},
                                {"unit_id", id},
                                {"position", definition["default_slot"]}};
    // A summon that is no enemy gets no stat scale, and its source holds no combat profile, so it
    // keeps its authored stats until the scaling below.
    RuleResult resolved = definition.text("faction") == "enemy"
                              ? enemies.resolve(content, source, path)
                              : UnitSnapshots::_resolve_unit_snapshot(content, source, {}, path);
    if (!resolved.ok) return resolved;
    Value& blueprint = resolved.value;
    if (!blueprint["summon_scaling"].empty()) {
      const Value summoner = _summoner_stats_for_blueprint(units, id);
      RuleResult scaled = scale_to_summoner(blueprint, id, summoner);
      if (!scaled.ok) return scaled;
    }
    for (const char* field : kPlacedFields) blueprint.erase(field);
    blueprints.set(id, blueprint);
    // The blueprint is stored before its own summons are gathered, and stored ids are not queued
    // again. So a unit that summons itself, or two that summon each other, cannot keep the loop
    // going.
    Ids summons;
    _collect_summons(blueprint, summons);
    for (const std::string& summon : summons) {
      if (!blueprints.has(summon)) pending.insert(summon);
    }
  }
  return {true, blueprints, {}, {}};
}

Value SummonBlueprints::_summoner_stats_for_blueprint(const std::vector<Value>& units,
                                                      const std::string& blueprint_id) {
  for (const Value& unit : units) {
    // Only the given units are searched, not the blueprints: a summon that only another summon
    // calls gets the empty object.
    for (const Value& skill_id : unit["skill_priority"]) {
      if (unit["skills"][skill_id.as_text()].text("summon_unit_id") != blueprint_id) continue;
      Value stats = unit["stats"];
      // The potential lies in the passive state; it is put beside the stats so that
      // scale_to_summoner finds both in one value.
      stats.set(kWillpowerPotential, unit["initial"]["passive_state"].integer(kWillpowerPotential));
      return stats;
    }
  }
  return Object{};
}
