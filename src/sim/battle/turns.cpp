/*
 * Runs a battle from its first event until it is decided, fails or is aborted. run_battle plans
 * the enemies' first intents, then takes batches of ready units and gives each unit an action
 * opportunity: it pays for the turn, acts or sits out a stun, and goes through the closing steps.
 * The opportunity counters in Battle bound the loop, and since any step can end the battle,
 * in_progress is asked again between them.
 */
#include "sim/battle/turns.h"

#include "sim/battle/action_bar.h"
#include "sim/battle/bleeding.h"
#include "sim/battle/cooldowns.h"
#include "sim/battle/defenses.h"
#include "sim/battle/intents.h"
#include "sim/battle/revives.h"
#include "sim/battle/skill_execution.h"
#include "sim/battle/statuses.h"

namespace battles {
namespace {

constexpr int64_t kMaxActionOpportunities = 2000;
// Counts opportunities in a row; a single change of the total life starts it over.
constexpr int64_t kMaxNoHpChangeOpportunities = 200;

// What every action ends with, in this order.
void end_action_opportunity(Battle& battle, Unit& unit, const Skill* just_used, bool was_stunned) {
  decrement_cooldowns(battle, unit, just_used);
  if (!was_stunned && unit.living()) apply_periodic_cooldown_modifiers(battle, unit);
  if (unit.living()) tick_bleed(battle, unit);
  // Bleeding can decide the battle, and then the remaining steps and the finished event are left
  // out. It can also kill just the unit, hence the new check for life below.
  if (!battle.in_progress()) return;
  if (unit.living()) tick_action_statuses(battle, unit);
  // Clears only a stun that cost this opportunity. It goes before the next intent is made, so
  // generate_intent finds the unit no longer stunned.
  if (was_stunned) {
    unit.stun = false;
    battle.emit("status_removed", {{"reason", "action_skipped"},
                                   {"status", name_of(Status::kStun)},
                                   {"target_unit", unit.id},
                                   {"unit_id", unit.id}});
  }
  if (unit.team == Team::kEnemy) {
    generate_intent(battle, unit, was_stunned ? "stun_rebuild" : "action_end");
  }
  battle.emit("action_opportunity_finished", {{"unit_id", unit.id}});
  if (!was_stunned && unit.living() && unit.prince) try_pending_revives(battle);
}

// Lets a unit do what it has chosen; false when its turn ends there and then.
bool act(Battle& battle, Unit& unit, const Skill*& just_used) {
  const Action action = select_action(battle, unit);
  if (!action.skill) {
    // Finding no target is no early end: the action still counts as completed below and the
    // closing steps follow.
    battle.emit("action_skipped", {{"reason", "no_legal_target"}, {"unit_id", unit.id}});
  } else {
    bool cooldown_set = false;
    Failure failure =
        execute_skill(battle, unit, *action.skill, action.targets, false, cooldown_set);
    if (failure) battle.fail(failure);
    // On false, run_action_opportunity returns at once, without the closing steps or an update of
    // the count of opportunities without life change.
    if (failure || !battle.in_progress() || !unit.living()) return false;
    if (cooldown_set) just_used = action.skill;
  }
  const Exact completed = add(unit.normal_actions_completed, 1);
  // The sum is checked, so an overflow fails the battle and leaves the old count in place.
  if (completed.error) return battle.fail({"normal action count", completed.error}), false;
  unit.normal_actions_completed = completed.value;
  return true;
}

void run_action_opportunity(Battle& battle, Unit& unit) {
  // Only the threshold is paid, so a surplus carries over: a bar of kActionThreshold + 300 keeps
  // 300 for the next turn.
  unit.action_bar -= kActionThreshold;
  ++battle.action_opportunities;
  // Compared with the total after the closing steps, so bleeding counts as well. A loss of 50
  // matched by 50 healed elsewhere looks like no change.
  const int64_t hp_before = battle.total_living_hp();
  battle.emit("action_opportunity_started", {{"action_bar_bp", unit.action_bar},
                                             {"opportunity", battle.action_opportunities},
                                             {"unit_id", unit.id}});
  expire_action_start_effects(battle, unit);
  // Remembered before acting, because a stun that the unit receives during its own action must
  // cost it the next opportunity and not be cleared at the end of this one.
  const bool stunned = unit.stun;
  const Skill* just_used = nullptr;
  if (stunned) {
    battle.emit("action_skipped", {{"reason", "stun"}, {"unit_id", unit.id}});
  } else if (!act(battle, unit, just_used)) {
    return;
  }
  end_action_opportunity(battle, unit, just_used, stunned);
  if (battle.total_living_hp() == hp_before) {
    ++battle.no_hp_change_opportunities;
  } else {
    battle.no_hp_change_opportunities = 0;
  }
  battle.check_victory();
}

void emit_start(Battle& battle) {
  static const Value kSemantics =
      Value::array({"batch", "action", "cooldown", "stun", "intent", "target", "damage", "shield",
                    "heal", "bleed", "status", "immune", "reaction", "death", "summon", "phase",
                    "battle_end", "simulation_failed"});
  battle.emit("battle_started", {{"battle_id", battle.id},
                                 {"content_hash", battle.content_hash},
                                 {"unit_ids", battle.living().ids()}});
  battle.emit("rules_manifest", {{"supported_semantics", kSemantics}});
}

}  // namespace

void run_battle(Battle& battle) {
  emit_start(battle);
  for (Unit* enemy : battle.living(Team::kEnemy)) generate_intent(battle, *enemy, "initial");
  battle.check_victory();
  while (battle.in_progress()) {
    // Tested between batches, not within them, so the count can pass the limit: a batch of 3 that
    // starts at 1999 may end at 2002.
    if (battle.action_opportunities >= kMaxActionOpportunities) {
      return battle.abort("action_opportunity_limit", "battle exceeded 2000 action opportunities");
    }
    if (battle.no_hp_change_opportunities >= kMaxNoHpChangeOpportunities) {
      return battle.abort("no_hp_change_limit",
                          "battle had 200 consecutive action opportunities without life change");
    }
    const UnitList batch = next_ready_batch(battle);
    // Asked before the empty batch, so that a failure while filling the bars is not reported as
    // no_actor_progress.
    if (battle.failure) return;
    if (batch.empty()) {
      return battle.abort("no_actor_progress", "no living unit can advance the action bar");
    }
    for (Unit* unit : batch) {
      if (!battle.in_progress()) break;
      // The batch was gathered before its first unit acted, and earlier actions may since have
      // killed this one or pushed its bar below the threshold.
      if (unit->living() && unit->action_bar >= kActionThreshold) {
        run_action_opportunity(battle, *unit);
      }
    }
  }
}

}  // namespace battles
