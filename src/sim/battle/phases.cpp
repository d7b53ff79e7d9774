/*
 * Moves units into a new phase when their health has fallen far enough. check_phase_transitions is
 * the entry: if the battle has phase rules, only those count, and each may also bring
 * reinforcements; otherwise each living unit follows the threshold in its own document. Both ways
 * meet in change_phase, which alters the unit and emits the event. A failure goes up to the entry,
 * which makes the battle fail and stops.
 */
#include "sim/battle/phases.h"

#include <algorithm>

#include "sim/battle/action_bar.h"
#include "sim/battle/battle_acceptance.h"
#include "sim/battle/battle_effects.h"
#include "sim/battle/intents.h"
#include "sim/battle/summons.h"

namespace battles {
namespace {

constexpr char kReinforcements[] = "phase_rules.reinforcements";

// What a unit gains with its new phase.
struct Transition {
  Value phase;  // the next one when there is none
  int64_t threshold_bp;
  int64_t damage_bonus_bp;
  int64_t speed_bonus_bp;
};

// The new bonuses come on top of those from earlier phases. Only the speed is capped, and the
// event is emitted last so that it tells the new phase.
void change_phase(Battle& battle, Unit& unit, const Transition& transition) {
  Stats& stats = unit.stats;
  unit.phase_transitioned = true;
  unit.phase = transition.phase.is_int() ? transition.phase.as_int()
                                         : battle.sum(unit.phase, 1, "phase number");
  stats.damage_bonus_bp =
      battle.sum(stats.damage_bonus_bp, transition.damage_bonus_bp, "phase damage bonus");
  stats.extra_speed_bp = std::min(
      kMaxExtraSpeed, battle.sum(stats.extra_speed_bp, transition.speed_bonus_bp, "phase speed"));
  battle.emit(
      "phase_changed",
      {{"phase", unit.phase}, {"threshold_bp", transition.threshold_bp}, {"unit_id", unit.id}});
}

// Inclusive, so a threshold of 5000 is reached at exactly half health.
bool has_reached(Battle& battle, const Unit& unit, int64_t threshold_bp) {
  return battle.hp_within(unit, threshold_bp, true, "phase threshold");
}

// Lets one unit that waited for this phase join the battle; what it lacks ends the battle.
Failure join(Battle& battle, const Value& document, const Unit& source, Value& joined_ids) {
  const std::string& id = document.text("instance_id");
  if (id.empty() || battle.find(id)) {
    return {kReinforcements, "reinforcement instance id is missing or duplicated"};
  }
  const Value team_name = document.has("team") ? document["team"] : name_of(source.team);
  // Any word but the player's name becomes the enemy team here; the comparison below then catches
  // unknown words, because they differ from the name of the team chosen.
  const Team team = team_name == name_of(Team::kPlayer) ? Team::kPlayer : Team::kEnemy;
  if (team_name != name_of(team)) {
    return {std::string(kReinforcements) + ".team", "reinforcement team is unknown"};
  }
  const std::optional<Slot> slot = Slot::parse(document["position"]);
  // Asked anew for each unit, after those before it have been added. All checks come before
  // battle.add, so a refused unit never enters the battle.
  const std::vector<Slot> free = legal_empty_slots(battle, team);
  if (!slot || std::ranges::find(free, *slot) == free.end()) {
    return {std::string(kReinforcements) + ".position",
            "reinforcement position is not a legal empty slot"};
  }
  if (Failure failure = accept_reinforcement(document, battle.rules_version, kReinforcements)) {
    return failure;
  }
  Unit& unit = battle.add(document, team);
  battle.emit("unit_summoned", {{"action_bar_bp", unit.action_bar},
                                {"blueprint_id", unit.definition_id},
                                {"position", slot->key()},
                                {"reinforcement", true},
                                {"summoner_unit_id", ""},
                                {"unit_id", unit.id}});
  joined_ids.push(unit.id);
  generate_intent(battle, unit, "initial");
  return {};
}

// An empty failure means either that the rule has been applied or that it still waits. A waiting
// rule is not marked and is tried again at the next check.
Failure apply_phase_rule(Battle& battle, PhaseRule& rule) {
  if (rule.fault) return rule.fault;
  Unit* source = battle.find(rule.source_instance_id);
  if (!source) return {"phase_rules.source_instance_id", "phase source does not exist"};
  if ((rule.require_source_alive && !source->living()) ||
      !has_reached(battle, *source, rule.trigger_hp_lte_bp)) {
    return {};
  }
  // Each rule fires once. It looks at its own mark and not at phase_transitioned, so one boss can
  // pass several rules: with thresholds 7000 and 4000 and health at 3000, both fire in the same
  // check, and without a named phase he goes from 1 to 3.
  rule.triggered = true;
  change_phase(battle, *source,
               {rule.phase, rule.trigger_hp_lte_bp, rule.damage_bonus_bp, rule.speed_bonus_bp});
  Value joined_ids = Value::array();
  for (const Value& unit : rule.reinforcements) {
    // Units that joined before the failing one stay. The source is used again after each addition,
    // so battle.add must leave references to units valid.
    if (Failure failure = join(battle, unit, *source, joined_ids)) return failure;
  }
  battle.emit("summon_resolved", {{"reinforcement", true},
                                  {"requested", rule.reinforcements.size()},
                                  {"skill_id", "phase_transition"},
                                  {"summoned_ids", joined_ids},
                                  {"summoner_unit_id", source->id}});
  return {};
}

// Moves a unit on whose own document names a threshold.
Failure apply_own_phase(Battle& battle, Unit& unit) {
  // A unit goes through its own phase once; phase_transitioned, set by change_phase, keeps later
  // checks from repeating it.
  if (unit.phase_transitioned || !unit.phase_threshold_bp ||
      !has_reached(battle, unit, *unit.phase_threshold_bp)) {
    return {};
  }
  const Value initial = unit.document["initial"];
  change_phase(battle, unit,
               {initial["next_phase"], *unit.phase_threshold_bp,
                initial.integer("phase_damage_bonus_bp"), initial.integer("phase_speed_bonus_bp")});
  static const Skill kTransition = Skill::named("phase_transition");
  // The effects come after the change of phase, so they meet the unit with its new bonuses. The
  // first that fails stops the rest.
  for (const Value& effect : initial["phase_battle_effects"]) {
    if (Failure failure = apply_battle_effect(battle, unit, {}, effect, kTransition)) {
      return {"phase_battle_effects", failure.error};
    }
  }
  return {};
}

}  // namespace

void check_phase_transitions(Battle& battle) {
  if (!battle.in_progress()) return;
  for (PhaseRule& rule : battle.phase_rules) {
    if (rule.triggered) continue;
    if (Failure failure = apply_phase_rule(battle, rule)) return battle.fail(failure);
  }
  // A single rule is enough to switch off the units' own thresholds, even after it has fired.
  if (!battle.phase_rules.empty()) return;
  for (Unit* unit : battle.living()) {
    // Tested again for each unit, since the phase effects of one before it may have changed who
    // lives or ended the battle.
    if (!unit->living() || !battle.in_progress()) continue;
    if (Failure failure = apply_own_phase(battle, *unit)) return battle.fail(failure);
  }
}

}  // namespace battles
