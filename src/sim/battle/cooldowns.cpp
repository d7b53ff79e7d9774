/*
 * Works out how long a skill rests after use, counts the rests down, and shortens the longest one
 * at intervals. The remaining actions live in the unit, while the uses and triggers of limited
 * modifiers are counted in its passive state. Asking for a modified cooldown can therefore spend a
 * use, so it is not a mere query.
 */
#include "sim/battle/cooldowns.h"

#include <algorithm>

namespace battles {
namespace {

// A cooldown changed by a modifier, which names how short it may become.
int64_t shortened(Battle& battle, int64_t cooldown, const Passive& passive) {
  // The result never falls below 1 or the modifier's own minimum: a cooldown of 5 with a delta of
  // -3 and a minimum of 3 becomes 3.
  return std::max({int64_t{1}, passive.integer("minimum_cooldown", 1),
                   battle.sum(cooldown, passive.integer("cooldown_delta"), "skill cooldown")});
}

// The skill that rests longest; of several the one that the unit thinks of first.
const Skill* longest_resting(const Unit& unit) {
  const Skill* longest = nullptr;
  for (const Skill* skill : unit.abilities->priority) {
    // Starting from 0 leaves out skills that are ready, so the result is null when none rests. The
    // strict comparison keeps the first of equals.
    if (unit.cooldown(*skill) > (longest ? unit.cooldown(*longest) : 0)) longest = skill;
  }
  return longest;
}

}  // namespace

int64_t modified_skill_cooldown(Battle& battle, Unit& unit, const Skill& skill, bool as_reaction) {
  int64_t cooldown = skill.cooldown_actions;
  // Leaving here keeps such skills from spending a limited modifier.
  if (cooldown <= 0 || skill.is_normal_attack) return cooldown;
  for (const Passive& passive : unit.passives()) {
    if (passive.type == "defense_skill_modifier" && skill.type == "defense") {
      cooldown = shortened(battle, cooldown, passive);
    } else if (passive.type == "cooldown_first_active" &&
               (!as_reaction || !passive.document.flag("normal_action_only", true)) &&
               limit_available(unit.passive_state.integer(passive.key(":uses")),
                               passive.integer("max_uses", 1))) {
      battle.count_up(unit, passive.key(":uses"), "cooldown modifier uses");
      cooldown = shortened(battle, cooldown, passive);
    }
  }
  return cooldown;
}

void decrement_cooldowns(Battle& battle, Unit& unit, const Skill* just_used) {
  for (Cooldown& cooldown : unit.cooldowns) {
    // Otherwise the skill would lose one action of its new rest at once. With null, every cooldown
    // goes down.
    if (just_used && cooldown.skill_id == just_used->id) continue;
    cooldown.remaining_actions = std::max<int64_t>(0, cooldown.remaining_actions - 1);
    battle.emit("cooldown_changed", {{"remaining_actions", cooldown.remaining_actions},
                                     {"skill_id", cooldown.skill_id},
                                     {"unit_id", unit.id}});
  }
}

void apply_periodic_cooldown_modifiers(Battle& battle, Unit& unit) {
  for (const Passive& passive : unit.passives()) {
    if (passive.type != "cooldown_every_normal_actions") continue;
    const int64_t interval = std::max<int64_t>(1, passive.integer("interval", 1));
    const std::string triggers = passive.key(":triggers");
    // Zero must be ruled out by itself, as it divides by any interval. An interval of 3 acts after
    // actions 3, 6 and 9.
    if (unit.normal_actions_completed <= 0 || unit.normal_actions_completed % interval != 0 ||
        !limit_available(unit.passive_state.integer(triggers), passive.integer("max_triggers"))) {
      continue;
    }
    const Skill* skill = longest_resting(unit);
    // With nothing to shorten, no trigger is spent.
    if (!skill) continue;
    const int64_t remaining = std::max<int64_t>(
        0,
        battle.sum(unit.cooldown(*skill), passive.integer("cooldown_delta"), "periodic cooldown"));
    // Stored at once, so the next passive chooses by the new cooldowns.
    unit.set_cooldown(skill->id, remaining);
    battle.count_up(unit, triggers, "periodic cooldown triggers");
    battle.emit("cooldown_changed", {{"passive_id", passive.id},
                                     {"remaining_actions", remaining},
                                     {"skill_id", skill->id},
                                     {"unit_id", unit.id}});
  }
}

}  // namespace battles
