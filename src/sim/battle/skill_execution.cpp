/*
 * Carries out a skill in a fixed order: its use is noted, damage and status rolls are fixed for
 * all targets, the hits land one by one, the other effects follow, then the bleed reactions held
 * back, and last the cooldown. Reactions on the way can run execute_skill again, and so kill units
 * or end the battle, which is why life and progress are tested again between the stages. A failure
 * ends the sequence at once.
 */
#include "sim/battle/skill_execution.h"

#include <algorithm>
#include <vector>

#include "sim/battle/battle_effects.h"
#include "sim/battle/cooldowns.h"
#include "sim/battle/direct_damage.h"
#include "sim/battle/first_hits.h"
#include "sim/battle/phases.h"
#include "sim/battle/reactions.h"
#include "sim/battle/statuses.h"

namespace battles {
namespace {

// All that is fixed of a hit against one target before the first one lands.
struct Packet {
  Unit* target;
  // Starts as the skill's own effects and may grow for this target alone. The roll at an index
  // belongs to the effect at the same index.
  Value effects;
  DamageSnapshot damage = {};
  std::vector<StatusRoll> rolls = {};
};

// Reactions to new layers that wait until the skill has refreshed them.
struct DeferredBleed {
  Unit* target;
  int64_t layers;
};

// Runs before the first hit, so a skill that is cut short has still been used. Every skill gets
// the flag, but only one with a limit is counted.
void mark_used(Battle& battle, Unit& actor, const Skill& skill) {
  actor.passive_state.set("skill_used:" + skill.id.as_text(), true);
  if (skill.max_uses_per_battle) {
    battle.count_up(actor, "skill_uses:" + skill.id.as_text(), "skill uses");
  }
}

Failure prepare_packets(Battle& battle, Unit& actor, const Skill& skill, const UnitList& targets,
                        std::vector<Packet>& packets) {
  // Everything is fixed before any hit lands, so the first hit can't change the damage or the
  // rolls of those after it. For each target the added bleeds come first, to get rolls like the
  // rest, and the damage precedes the rolls, which take it as input.
  for (Unit* target : targets) {
    Packet& packet = packets.emplace_back(Packet{target, skill.status_effects});
    add_first_direct_bleeds(actor, *target, packet.effects);
    Failure failure = snapshot_direct_damage(battle, actor, *target, skill, packet.damage);
    if (!failure) {
      failure = snapshot_status_rolls(battle, actor, *target, skill, packet.damage, packet.effects,
                                      packet.rolls);
    }
    if (failure) return failure;
  }
  return {};
}

// One hit with the statuses it brings and the answers that it provokes.
Failure land(Battle& battle, Unit& actor, const Skill& skill, const Packet& packet,
             std::vector<DeferredBleed>& deferred) {
  Unit& target = *packet.target;
  HitOutcome hit;
  Failure failure = apply_direct_damage(battle, actor, target, skill, packet.damage, hit);
  if (failure) return failure;
  // Statuses are only for those who survive the hit.
  if (target.living()) {
    StatusOutcome statuses;
    failure =
        apply_status_effects(battle, actor, target, packet.effects, packet.rolls, skill, statuses);
    if (failure) return failure;
    // The layers are on, but the reaction must wait until execute_skill has run the skill's other
    // effects.
    if (statuses.deferred_bleed_reaction) {
      deferred.push_back({&target, statuses.bleed_layers_added});
    }
  }
  // An answer needs both sides alive: one to give it and one to receive it. The reaction goes
  // first, then the counters that the hit itself collected.
  if (!actor.living() || !target.living()) return {};
  trigger_reaction(battle, "after_attacked", target, &actor,
                   {{"damage_type", skill.damage_type}, {"hp_damage", hit.hp_damage}});
  return execute_defense_counters(battle, target, actor, hit.counters);
}

bool can_go_on(const Battle& battle, const Unit& actor) {
  return battle.in_progress() && actor.living();
}

Failure apply_effects(Battle& battle, Unit& actor, const Skill& skill, const UnitList& targets) {
  for (const Value& effect : skill.battle_effects) {
    if (!can_go_on(battle, actor)) break;
    // A broken defense costs the actor the stance alone; the skill's other effects still run.
    if (effect.text("type") == "defense_stance" && actor.intent.flag("defense_broken")) {
      battle.emit("defense_intent_prevented", {{"skill_id", skill.id}, {"unit_id", actor.id}});
      continue;
    }
    if (Failure failure = apply_battle_effect(battle, actor, targets, effect, skill))
      return failure;
  }
  return {};
}

// Sets the skill's cooldown; whether it has one.
bool start_cooldown(Battle& battle, Unit& actor, const Skill& skill, bool as_reaction) {
  const int64_t cooldown = modified_skill_cooldown(battle, actor, skill, as_reaction);
  // A normal attack gets no cooldown, even if the modifiers give a positive number.
  if (cooldown <= 0 || skill.is_normal_attack) return false;
  actor.set_cooldown(skill.id, cooldown);
  battle.emit("cooldown_set",
              {{"remaining_actions", cooldown}, {"skill_id", skill.id}, {"unit_id", actor.id}});
  return true;
}

}  // namespace

Failure execute_skill(Battle& battle, Unit& actor, const Skill& skill, const UnitList& targets,
                      bool as_reaction, bool& cooldown_set) {
  // A dead actor leaves no trace: no use is noted and no event is sent.
  if (!actor.living()) return {};
  // Filtered once, at the start. Units killed by the hits stay in this list, so the loops below
  // test for life again and the effects may be handed dead targets.
  const UnitList valid = targets.where([](const Unit& target) { return target.living(); });
  mark_used(battle, actor, skill);
  battle.emit("skill_started", {{"reaction", as_reaction},
                                {"skill_id", skill.id},
                                {"target_ids", valid.ids()},
                                {"unit_id", actor.id}});
  std::vector<DeferredBleed> deferred;
  if (skill.deals_direct_damage()) {
    std::vector<Packet> packets;
    if (Failure failure = prepare_packets(battle, actor, skill, valid, packets)) return failure;
    for (const Packet& packet : packets) {
      // The actor's death or a defeat stops the remaining hits; a dead target merely loses its
      // own.
      if (!actor.living() || battle.outcome == Outcome::kDefeat) break;
      if (!packet.target->living()) continue;
      if (Failure failure = land(battle, actor, skill, packet, deferred)) return failure;
    }
  }
  if (!battle.in_progress()) return {};
  // An actor killed by an answer gets no further effects, no cooldown and no finishing event, but
  // the deaths so far may still change a phase or decide the battle.
  if (!actor.living()) {
    check_phase_transitions(battle);
    battle.check_victory();
    return {};
  }
  if (Failure failure = apply_effects(battle, actor, skill, valid)) return failure;
  for (const DeferredBleed& bleed : deferred) {
    if (!can_go_on(battle, actor)) break;
    if (!bleed.target->living()) continue;
    trigger_reaction(battle, "bleed_added", *bleed.target, &actor,
                     {{"layers_added", bleed.layers}});
  }
  if (!can_go_on(battle, actor)) return {};
  // Written only here, so on every earlier return the caller keeps the value he passed in and must
  // have set it himself.
  cooldown_set = start_cooldown(battle, actor, skill, as_reaction);
  battle.emit("skill_finished", {{"skill_id", skill.id}, {"unit_id", actor.id}});
  check_phase_transitions(battle);
  battle.check_victory();
  return {};
}

}  // namespace battles
