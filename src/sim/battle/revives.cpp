/*
 * Answers a summon's death through its owner's passives and later puts the summon back on the
 * field. handle_summon_death changes cooldowns at once or adds a record to the owner's
 * pending_revives; try_pending_revives goes through these records and restores each summon whose
 * owner has completed enough normal actions and has a free slot. A use is counted when the record
 * is queued, not when the summon returns.
 */
#include "sim/battle/revives.h"

#include <algorithm>
#include <tuple>

#include "sim/battle/action_bar.h"
#include "sim/battle/intents.h"
#include "sim/battle/summons.h"

namespace battles {
namespace {

// Half of the full health, for a passive that names no ratio.
constexpr int64_t kDefaultRatio = 5000;

// Reads the same ":uses" counter that queue_revive counts up, so each queued record brings the
// passive closer to its limit.
bool can_revive(const Unit& owner, const Passive& passive) {
  return passive.type == "on_prince_summon_death_revive" &&
         limit_available(owner.passive_state.integer(passive.key(":uses")),
                         passive.integer("max_uses"));
}

// The passive that brings back most of the summon's health.
const Passive* best_revive(const Unit& owner) {
  const Passive* best = nullptr;
  // The smaller tuple wins, hence the minus: ratios of 7000 and 5000 become -7000 and -5000, and
  // 7000 comes first. Equal ratios are settled by the source's text, and a full tie keeps the
  // passive met first.
  const auto rank = [](const Passive& passive) {
    return std::tuple(-passive.integer("hp_ratio_bp", kDefaultRatio),
                      passive.document.text_or("source_id", passive.id.as_text()));
  };
  for (const Passive& passive : owner.passives()) {
    if (can_revive(owner, passive) && (!best || rank(passive) < rank(*best))) best = &passive;
  }
  return best;
}

void change_summon_cooldowns(Battle& battle, Unit& owner, const Passive& passive) {
  for (const Skill* skill : owner.abilities->priority) {
    if (skill->is_normal_attack || !skill->summons()) continue;
    const int64_t changed = battle.sum(owner.cooldown(*skill), passive.integer("cooldown_delta"),
                                       "summon death cooldown");
    // The passive's minimum is a floor. With 3 actions left, a delta of -5 and a minimum of 1, the
    // sum is -2 and the cooldown becomes 1.
    const int64_t remaining = std::max(passive.integer("minimum_cooldown"), changed);
    owner.set_cooldown(skill->id, remaining);
    battle.emit("cooldown_changed", {{"passive_id", passive.id},
                                     {"remaining_actions", remaining},
                                     {"skill_id", skill->id},
                                     {"unit_id", owner.id}});
  }
}

void queue_revive(Battle& battle, Unit& owner, const Passive& passive, const Unit& dead) {
  battle.count_up(owner, passive.key(":uses"), "summon revive uses");
  const bool waits = passive.document.flag("trigger_after_next_normal_action", true);
  // With 4 normal actions completed, a passive that waits is eligible at 5, after one more of
  // them. One that doesn't wait is eligible at 4, so the next try can already bring the summon
  // back.
  const int64_t eligible =
      battle.sum(owner.normal_actions_completed, int{waits}, "summon revive action");
  if (!owner.pending_revives) owner.pending_revives.emplace();
  // The record is given the dead unit itself, from which restore builds the one that returns.
  owner.pending_revives->push_back({.passive_id = passive.id,
                                    .fallen = dead,
                                    .hp_ratio_bp = passive.integer("hp_ratio_bp", kDefaultRatio),
                                    .eligible_after_action = eligible,
                                    .wait_for_slot = passive.document.flag("wait_for_slot", true)});
  battle.emit("summon_revive_pending",
              {{"owner_unit_id", owner.id}, {"passive_id", passive.id}, {"unit_id", dead.id}});
}

bool is_pending(const Unit& owner, const Unit& dead) {
  return owner.pending_revives &&
         std::ranges::any_of(*owner.pending_revives, [&](const PendingRevive& revive) {
           return revive.fallen.id == dead.id;
         });
}

// The summon as it comes back: with a share of its health and nothing of what it had suffered.
Failure restore(const Battle& battle, const PendingRevive& revive, Slot slot, Unit& unit) {
  // All changes are made to a copy that replaces the unit at the very end, so a failure in scaling
  // leaves the battle's unit untouched.
  Unit back = revive.fallen;
  int64_t hp = back.stats.max_hp;
  if (Failure failure = scale(hp, revive.hp_ratio_bp, "summon_revive")) return failure;
  back.alive = true;
  // A share that comes out at 0 would give a living unit without health, so 1 is the least.
  back.stats.hp = std::max<int64_t>(1, hp);
  back.slot = slot;
  back.position = slot.key();
  back.action_bar = 0;
  back.bleed = back.shields = back.defense_stances = back.timed_damage_buffs = Value::array();
  back.weak_remaining_actions = 0;
  back.stun = false;
  back.cooldowns.clear();
  back.passive_state = Object{};
  // Comes after the resets above, because base_speed is handed the unit and should see it as it
  // returns.
  back.base_speed = base_speed(battle, back);
  back.pending_revives.reset();
  back.intent = Object{};
  back.normal_actions_completed = 0;
  unit = std::move(back);
  return {};
}

// Tries one record; whether it goes on waiting.
bool keeps_waiting(Battle& battle, const Unit& owner, const PendingRevive& revive) {
  if (owner.normal_actions_completed < revive.eligible_after_action) return true;
  const std::vector<Slot> slots = legal_empty_slots(battle, owner.team);
  // Without a free cell the record waits on or is given up, as its passive says. A record given up
  // has still cost its use.
  if (slots.empty()) return revive.wait_for_slot;
  // The summon returns under its old id and in its old place in the battle, which must therefore
  // still hold the dead unit.
  Unit& unit = *battle.find(revive.fallen.id.as_text());
  if (Failure failure = restore(battle, revive, choose_random_slot(battle, slots), unit)) {
    battle.fail(failure);
    return true;
  }
  battle.emit("unit_revived", {{"hp", unit.stats.hp},
                               {"owner_unit_id", owner.id},
                               {"passive_id", revive.passive_id},
                               {"position", unit.position},
                               {"unit_id", unit.id}});
  // restore has emptied the intent, so the unit needs a new one before it can act on it.
  generate_intent(battle, unit, "initial");
  return false;
}

}  // namespace

void handle_summon_death(Battle& battle, const Unit& dead) {
  Unit* owner = dead.summon ? battle.find(dead.owner_unit_id.as_text()) : nullptr;
  if (!owner || !owner->living() || !owner->prince) return;
  // From rules version 4 on, a death queues one revive at most: the best one, and only if no
  // record for this summon is waiting. Before that, every usable revive passive queues a record of
  // its own. The choice is made ahead of the loop, before any use is counted.
  const bool one_only = battle.rules_version >= 4;
  const Passive* chosen = one_only ? best_revive(*owner) : nullptr;
  for (const Passive& passive : owner->passives()) {
    if (passive.type == "on_prince_summon_death_cooldown") {
      change_summon_cooldowns(battle, *owner, passive);
    } else if (can_revive(*owner, passive) &&
               (!one_only || (&passive == chosen && !is_pending(*owner, dead)))) {
      queue_revive(battle, *owner, passive, dead);
    }
  }
}

void try_pending_revives(Battle& battle) {
  for (Unit* owner : battle.living(Team::kPlayer)) {
    if (!owner->pending_revives) continue;
    // Works through a copy and gathers the records that wait, in their old order, then replaces
    // the list in one step. An owner whose records are all settled keeps an empty list, not an
    // absent one.
    const std::vector<PendingRevive> records = *owner->pending_revives;
    std::vector<PendingRevive> waiting;
    for (const PendingRevive& revive : records) {
      if (keeps_waiting(battle, *owner, revive)) waiting.push_back(revive);
    }
    owner->pending_revives = std::move(waiting);
  }
}

}  // namespace battles
