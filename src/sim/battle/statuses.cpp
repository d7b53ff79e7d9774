/*
 * Decides whether statuses reach a target, and applies them. roll_status draws for an effect
 * before the hit lands; apply_status_effects then holds each roll against the target as it is by
 * then and adds bleeds, weakness, stuns or shields. All bleed layers of one call are summed for a
 * single reaction, raised here or left to the caller through the outcome. The rest counts down
 * what lasts for some actions and works out the amounts of effects.
 */
#include "sim/battle/statuses.h"

#include <algorithm>
#include <optional>

#include "sim/battle/battle_facts.h"
#include "sim/battle/bleeding.h"
#include "sim/battle/defenses.h"
#include "sim/battle/first_hits.h"
#include "sim/battle/passive_bonuses.h"
#include "sim/battle/reactions.h"

namespace battles {
namespace {

// In basis points: at most 75% of a chance is resisted, or 90% when a boss resists a stun.
constexpr int64_t kMaxResistance = 7500;
constexpr int64_t kMaxBossStunResistance = 9000;
// No status is ever certain, and none hopeless.
constexpr int64_t kLowestChance = 500;
constexpr int64_t kHighestChance = 9500;

using Result = StatusRoll::Result;

void emit_applied(Battle& battle, const Unit& actor, const Unit& target, Status status,
                  int64_t remaining_actions) {
  battle.emit("status_applied", {{"remaining_actions", remaining_actions},
                                 {"source_unit", actor.id},
                                 {"status", name_of(status)},
                                 {"target_unit", target.id}});
}

// Whether an effect gets through to the target; events tell why it does not.
Failure takes_hold(Battle& battle, const Unit& actor, const Unit& target, const Value& effect,
                   Status status, StatusRoll roll, bool& holds) {
  // Immunity and stun were tested at the roll, but the hit or an earlier effect may have changed
  // them since. Both returns leave holds as it was, so it must come in false.
  if (status_immune(target, status)) {
    battle.emit(
        "status_immune",
        {{"source_unit", actor.id}, {"status", name_of(status)}, {"target_unit", target.id}});
    return {};
  }
  if (status == Status::kStun && target.stun) {
    battle.emit("status_ignored", {{"reason", "already_stunned"},
                                   {"source_unit", actor.id},
                                   {"status", name_of(status)},
                                   {"target_unit", target.id}});
    return {};
  }
  // The target was expected to be stunned or dead by now, but is neither.
  if (roll.result == Result::kAlreadyStunned || roll.result == Result::kLethalPacket) {
    // The first roll drew nothing in these cases, so the draw is made now, with the lethal case
    // ruled out. It changes this function's own copy and not the stored roll.
    if (Failure failure = roll_status(battle, target, effect, false, roll)) return failure;
  }
  holds = roll.result != Result::kFailure;
  if (holds) return {};
  battle.emit("status_resisted", {{"chance_bp", roll.chance_bp},
                                  {"source_unit", actor.id},
                                  {"status", name_of(status)},
                                  {"target_unit", target.id}});
  return {};
}

// The shield is filed under the effect's source, or under the skill when the effect names none.
Failure apply_shield(Battle& battle, const Unit& actor, Unit& target, const Value& effect,
                     const Skill& skill) {
  int64_t amount = 0;
  if (Failure failure = effect_amount(battle, actor, target, effect, amount)) return failure;
  add_shield(battle, target, effect.text_or("source_id", skill.id.as_text()), amount);
  return {};
}

}  // namespace

// Only the last branch draws. An immune, already stunned or doomed target leaves the random
// sequence where it was, and an unknown status fails before any of this.
Failure roll_status(Battle& battle, const Unit& target, const Value& effect, bool lethal,
                    StatusRoll& roll) {
  const std::string name = status_name(effect);
  const Status status = parse_status(name);
  if (status == Status::kNone) return {"status_effects", "unknown status effect: " + name};
  if (status_immune(target, status)) {
    roll.result = Result::kImmune;
  } else if (status == Status::kStun && target.stun) {
    roll.result = Result::kAlreadyStunned;
  } else if (lethal) {
    roll.result = Result::kLethalPacket;
  } else {
    const bool hardened = status == Status::kStun && target.boss_tag;
    // The sum is clamped before use, so a negative total can't raise the chance, and 8000 counts
    // as 7500 unless a boss resists a stun.
    const int64_t resistance = std::clamp<int64_t>(
        battle.sum(target.stats.status_resistance_bp,
                   passive_status_resistance_bonus(battle, target), "status resistance"),
        0, hardened ? kMaxBossStunResistance : kMaxResistance);
    // An effect that names no chance starts from certainty. A chance of 8000 against a resistance
    // of 2500 keeps 7500 of 10000, which is 6000.
    int64_t chance = effect.integer("base_chance_bp", effect.integer("chance_bp", kWhole));
    if (Failure failure = scale(chance, kWhole - resistance, "status probability")) return failure;
    // A chance of 1000 against the full 7500 falls to 250 and is raised to 500; an unresisted
    // 10000 is lowered to 9500.
    roll.chance_bp = std::clamp(chance, kLowestChance, kHighestChance);
    roll.result = battle.rng.chance_fixed(roll.chance_bp) ? Result::kSuccess : Result::kFailure;
  }
  return {};
}

Failure apply_status_effects(Battle& battle, Unit& actor, Unit& target, const Value& effects,
                             const std::vector<StatusRoll>& rolls, const Skill& skill,
                             StatusOutcome& outcome) {
  std::optional<BleedApplication> first_bleed;
  std::vector<int64_t> refreshes;
  // Needs a roll for each effect, in the same order. The loop ends early if the target dies on the
  // way.
  for (size_t i = 0; i < effects.size() && target.living(); ++i) {
    const Value effect = effects[i];
    const std::string& modifier = effect.text("modifier_id");
    // The claim is made before the roll is looked at, so it doesn't depend on whether the status
    // holds.
    if (!modifier.empty() && !claim_first_hit(actor, target, modifier)) continue;
    const Status status = parse_status(status_name(effect));
    bool holds = false;
    Failure failure = takes_hold(battle, actor, target, effect, status, rolls[i], holds);
    if (failure) return failure;
    if (!holds) continue;
    if (status == Status::kBleed) {
      BleedApplication bleed = BleedApplication::of_effect(effect);
      failure = bleed_snapshot_damage(battle, actor, target, skill, bleed);
      if (failure) return failure;
      const int64_t added = add_bleed_layers(battle, actor, target, bleed, skill.id);
      outcome.bleed_layers_added += added;
      // The first bleed that really added layers is the pattern for the extra ones below.
      if (added > 0 && !first_bleed) first_bleed = bleed;
      if (effect.flag("refresh")) refreshes.push_back(bleed.duration_actions);
    } else if (status == Status::kWeak) {
      // Never shortens a weakness and lasts at least one action: with 3 left, a new 2 stays 3, and
      // a 0 on a target without weakness becomes 1.
      target.weak_remaining_actions = std::max(
          {target.weak_remaining_actions, int64_t{1}, effect.integer("duration_actions", 1)});
      emit_applied(battle, actor, target, status, target.weak_remaining_actions);
    } else if (status == Status::kStun) {
      target.stun = true;
      emit_applied(battle, actor, target, status, 1);
    } else {
      failure = apply_shield(battle, actor, target, effect, skill);
      if (failure) return failure;
    }
  }
  if (first_bleed && target.living()) {
    for (BleedApplication& extra : extra_bleeds(battle, actor, target, *first_bleed)) {
      // An extra bleed may bring its damage along; only one without it has it worked out here.
      if (!extra.snapshot_damage) {
        Failure failure = bleed_snapshot_damage(battle, actor, target, skill, extra);
        if (failure) return failure;
      }
      outcome.bleed_layers_added += add_bleed_layers(battle, actor, target, extra, skill.id);
    }
  }
  // Waits until all layers are on, the extra ones too, so that they are there to be refreshed. It
  // runs even if no layer was added.
  for (const int64_t duration : refreshes) refresh_bleed(battle, actor, target, duration);
  if (outcome.bleed_layers_added == 0) return {};
  // A skill that refreshes bleeds does so among its later effects, so the reaction is handed back,
  // and execute_skill raises it after them.
  outcome.deferred_bleed_reaction = skill.has_effect("refresh_bleed");
  if (!outcome.deferred_bleed_reaction && target.living()) {
    trigger_reaction(battle, "bleed_added", target, &actor,
                     {{"layers_added", outcome.bleed_layers_added}});
  }
  return {};
}

void tick_action_statuses(Battle& battle, Unit& unit) {
  // Tells of the end only when the count reaches 0: a weakness of 2 goes to 1 in silence and is
  // removed at the next tick.
  if (unit.weak() && --unit.weak_remaining_actions == 0) {
    battle.emit(
        "status_removed",
        {{"reason", "duration"}, {"status", name_of(Status::kWeak)}, {"target_unit", unit.id}});
  }
  if (unit.timed_damage_buffs.empty()) return;
  Value kept = Value::array();
  for (Value buff : unit.timed_damage_buffs) {
    const int64_t remaining = buff.integer("remaining_actions") - 1;
    // The tick of the action that brought the buff takes only its mark. A new buff with 2 actions
    // stays at 2, goes to 1 at the second tick and expires at the third.
    if (buff.flag("new_this_action")) {
      buff.set("new_this_action", false);
    } else if (remaining > 0) {
      buff.set("remaining_actions", remaining);
    } else {
      battle.emit("timed_damage_buff_expired",
                  {{"source_id", buff.text("source_id")}, {"unit_id", unit.id}});
      continue;
    }
    kept.push(std::move(buff));
  }
  // The kept buffs replace the list after the walk, so the one being read doesn't change
  // underneath it.
  unit.timed_damage_buffs = kept;
}

Failure effect_amount(Battle& battle, const Unit& actor, const Unit& target, const Value& effect,
                      int64_t& amount) {
  // amount_formula goes before formula. If what is found isn't an object, the effect's plain
  // amount is used.
  const Value formula = effect[effect.has("amount_formula") ? "amount_formula" : "formula"];
  if (!formula.is_object()) {
    amount = effect.integer("amount");
    return {};
  }
  const RuleResult result = evaluate_formula(formula, BattleFacts(battle, actor, &target));
  // On failure the caller's amount stays as it was.
  if (!result.ok) return {"battle_effect.amount_formula", result.error};
  amount = result.value.as_int();
  return {};
}

}  // namespace battles
