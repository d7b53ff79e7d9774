/*
 * Chooses what a unit does and with which targets. decide weighs the skills in priority order and
 * falls back to the normal attack; generate_intent stores such a decision in unit.intent, and
 * select_action later carries it out for enemies through follow_plan. Units that are not enemies,
 * or enemies with an empty intent, decide on the spot.
 */
#include "sim/battle/intents.h"

#include <string_view>

#include "sim/battle/battle_facts.h"
#include "sim/battle/summons.h"
#include "sim/battle/targets.h"

namespace battles {
namespace {

// Whether a skill's uses and the room for its summons allow it, planned or not.
bool is_locked_skill_executable(Battle& battle, const Unit& unit, const Skill& skill) {
  // With a limit of 2, counts of 0 and 1 leave the skill open and a count of 2 closes it. A skill
  // without a limit skips this test.
  if (skill.max_uses_per_battle && unit.passive_state.integer("skill_uses:" + skill.id.as_text()) >=
                                       *skill.max_uses_per_battle) {
    return false;
  }
  return !skill.has_effect("summon") || has_summon_room(battle, unit, skill);
}

Action select_normal_attack(Battle& battle, Unit& unit) {
  const Skill& attack = unit.abilities->normal_attack;
  if (!unit.abilities->attacks_normally) return {};
  const UnitList targets = choose_targets(battle, unit, attack.targeting);
  return targets.empty() ? Action{} : Action{&attack, targets};
}

// The first skill that is worth using now, or the normal attack.
Action decide(Battle& battle, Unit& unit) {
  // Chosen once and stored on the unit before any skill is weighed, so all trigger rules in the
  // loop judge the same target.
  const Unit* current = choose_normal_target(battle, unit);
  unit.current_target_id = current ? current->id : "";
  for (const Skill* skill : unit.abilities->priority) {
    // The normal attack is left for the fallback below, and reactions are not chosen as a turn's
    // action.
    if (skill->is_normal_attack || skill->reaction ||
        !is_skill_usable(battle, unit, *skill, current)) {
      continue;
    }
    const UnitList targets = choose_targets(battle, unit, skill->targeting);
    // A usable skill that finds no target is passed over for the next one, unless it can do
    // without targets.
    if (!targets.empty() || skill->allows_no_target()) return {skill, targets};
  }
  return select_normal_attack(battle, unit);
}

// What an enemy has planned, with new targets where the old ones are out of reach.
Action follow_plan(Battle& battle, Unit& unit) {
  const bool attacks = unit.intent.text("skill_id") == Skill::kNormalAttack;
  // The normal attack is planned by a fixed name and looked up apart from the other skills. Only
  // uses and summon room are tested again: cooldown, phase and trigger rule were settled when the
  // plan was made.
  const Skill* planned = attacks ? &unit.abilities->normal_attack : unit.planned_skill();
  if (!planned || !is_locked_skill_executable(battle, unit, *planned)) return {};
  UnitList targets;
  const Value planned_ids = unit.intent["target_ids"];
  // The stored ids are looked up only after they have been found legal, since the result of find
  // is dereferenced at once.
  if (targets_still_legal(battle, unit, *planned, planned_ids)) {
    for (const Value& id : planned_ids) targets.push(*battle.find(id.as_text()));
  } else {
    targets = choose_targets(battle, unit, planned->targeting);
  }
  return targets.empty() && !planned->allows_no_target() ? Action{} : Action{planned, targets};
}

}  // namespace

// Cheap tests on cooldown, phase, uses and room come before the trigger rule, and a rule that
// cannot be evaluated counts as not usable.
bool is_skill_usable(Battle& battle, const Unit& unit, const Skill& skill,
                     const Unit* current_target) {
  if (unit.cooldown(skill) > 0 || unit.phase < skill.phase_minimum ||
      !is_locked_skill_executable(battle, unit, skill)) {
    return false;
  }
  const RuleResult result = RuleInterpreter::decide(
      skill.trigger_rule, BattleFacts(battle, unit, current_target, &skill));
  return result.ok && result.value.as_bool();
}

Action select_action(Battle& battle, Unit& unit) {
  if (unit.team != Team::kEnemy || unit.intent.empty()) return decide(battle, unit);
  const Action planned = follow_plan(battle, unit);
  // A plan that has fallen through gives way to the normal attack, not to a fresh choice among the
  // skills.
  return planned.skill ? planned : select_normal_attack(battle, unit);
}

void generate_intent(Battle& battle, Unit& unit, const char* reason) {
  if (!unit.living()) return;
  const Action action = decide(battle, unit);
  const Value skill_id = action.skill ? action.skill->id : "";
  const Value target_ids = action.targets.ids();
  // An intent is stored even when no action was found, with a blank skill id and no targets. It is
  // not an empty object, so select_action still treats it as a plan.
  unit.intent =
      Object{{"skill_id", skill_id}, {"target_ids", target_ids}, {"defense_broken", false}};
  battle.emit(std::string_view(reason) == "action_end" ? "intent_updated" : "intent_generated",
              {{"reason", reason},
               {"skill_id", skill_id},
               {"target_ids", target_ids},
               {"unit_id", unit.id}});
}

}  // namespace battles
