/*
 * Settles what follows once a unit's health has been lowered. Callers change the health first and
 * then call resolve_hp_after_damage, which either saves the unit through a passive or confirms its
 * death. A confirmed death runs in a fixed order: the unit falls, its summons go, wounds pass on,
 * killers are rewarded, revives are tried and victory is checked. The death of a prince cuts this
 * short. Limits on passives are counted in each unit's passive state.
 */
#include "sim/battle/deaths.h"

#include <algorithm>

#include "sim/battle/bleeding.h"
#include "sim/battle/defenses.h"
#include "sim/battle/hp_thresholds.h"
#include "sim/battle/passive_bonuses.h"
#include "sim/battle/revives.h"

namespace battles {
namespace {

constexpr int64_t kBreakoutReduction = 5000;
constexpr int64_t kMomentumGain = 4000;
constexpr int64_t kMomentumThreshold = 4000;

void emit_bar_gain(Battle& battle, const Unit& unit, int64_t amount, const Value& passive_id) {
  battle.emit("action_bar_gained", {{"action_bar_bp", unit.action_bar},
                                    {"amount_bp", amount},
                                    {"passive_id", passive_id},
                                    {"source_unit", unit.id},
                                    {"target_unit", unit.id}});
}

// Lets a prince who is nearly beaten act sooner, once a battle.
void gain_campaign_momentum(Battle& battle, Unit& unit) {
  constexpr char kTrait[] = "pursuer_last_stand_momentum";
  constexpr char kUsed[] = "campaign_momentum_used";
  if (!unit.living() || !battle.has_campaign_trait(unit, kTrait) ||
      unit.passive_state.flag(kUsed) ||
      !battle.hp_within(unit, kMomentumThreshold, false, "campaign momentum threshold")) {
    return;
  }
  // The mark stays set, so being healed and brought low again gives nothing more.
  unit.passive_state.set(kUsed, true);
  unit.action_bar = battle.sum(unit.action_bar, kMomentumGain, "campaign momentum");
  emit_bar_gain(battle, unit, kMomentumGain, kTrait);
}

// Keeps a unit alive that has no health left, when one of its passives can.
bool try_death_prevention(Battle& battle, Unit& unit) {
  for (const Passive& passive : unit.passives()) {
    if (passive.trigger != "fatal_damage" && passive.type != "death_prevention") continue;
    const std::string uses = passive.key(":uses");
    // A spent passive is passed over, so that a later one may still save the unit.
    if (!limit_available(unit.passive_state.integer(uses), passive.integer("max_uses", 1)))
      continue;
    battle.count_up(unit, uses, "death prevention uses");
    int64_t hp_after = passive.integer("hp_after", 1);
    // A share of full health takes the place of the fixed amount: 2500 of 2000 health leaves 500.
    // If the sum overflows, the unit gets full health.
    if (passive.integer("hp_after_bp") > 0) {
      const Exact share =
          multiply_divide(unit.stats.max_hp, passive.integer("hp_after_bp"), kWhole);
      hp_after = share.error ? unit.stats.max_hp : share.value;
    }
    // At least 1 is kept even if the passive names 0 or the share rounds down to it, since the
    // unit must not come out of this with no health.
    unit.stats.hp = std::min(unit.stats.max_hp, std::max<int64_t>(1, hp_after));
    if (passive.document.flag("clear_statuses")) {
      unit.weak_remaining_actions = 0;
      unit.stun = false;
    }
    battle.emit("death_prevented",
                {{"hp_after", unit.stats.hp}, {"passive_id", passive.id}, {"unit_id", unit.id}});
    // The first passive that works ends the search, so one fatal hit spends one use.
    return true;
  }
  return false;
}

void fall(Unit& unit) {
  // The bleeding layers are left in place, because the steps after a death still read them.
  unit.alive = false;
  unit.stats.hp = 0;
  unit.intent = Object{};
}

// Takes a fallen unit's summons from the battle, and theirs.
void force_remove_summons(Battle& battle, const Unit& summoner) {
  for (Unit* unit : battle.living()) {
    // A deeper call may already have felled a unit further along this list, so each is tested
    // again.
    if (!unit->living() || unit->summoner_unit_id != summoner.id) continue;
    // The summon falls before the search goes on to its own summons. It does not pass through
    // confirm_death, so its removal brings no kill benefits and no transfer of wounds.
    fall(*unit);
    battle.emit("summon_forced_removed",
                {{"summoner_unit_id", summoner.id}, {"unit_id", unit->id}});
    force_remove_summons(battle, *unit);
  }
}

// Passes the strongest wounds of a dead enemy on to one of his companions.
void transfer_bleed(Battle& battle, const Unit& dead, const Passive& passive) {
  // At most half of the layers pass on, rounded down: 7 give 3, and a single one gives none.
  const int64_t count = std::min<int64_t>(passive.integer("max_layers", 5),
                                          static_cast<int64_t>(dead.bleed.size() / 2));
  if (count <= 0) return;
  Unit* heir = battle.pick(battle.allies(dead).where(
      [&](const Unit& ally) { return &ally != &dead && !status_immune(ally, Status::kBleed); }));
  if (!heir) return;
  Value layers = dead.bleed;
  // A copy is sorted, so the dead unit's list stays whole and another passive can pass on the same
  // layers again.
  layers.sort(bleeds_stronger);
  // The heir's limit can stop this early. With 8 layers and 3 to come, he takes 2, while the event
  // still reports 3 as requested.
  for (size_t i = 0; i < static_cast<size_t>(count) && heir->bleed.size() < kMaxBleedLayers; ++i) {
    Value layer = layers[i];
    // Only the duration starts afresh; the rest of the layer goes over as it was.
    layer.set("remaining_actions", std::max<int64_t>(1, passive.integer("duration_actions", 3)));
    heir->bleed.push(std::move(layer));
  }
  battle.emit("bleed_transferred", {{"from_unit", dead.id},
                                    {"passive_id", passive.id},
                                    {"requested_layers", count},
                                    {"to_unit", heir->id}});
}

void apply_death_status_transfers(Battle& battle, const Unit& dead) {
  if (dead.bleed.empty()) return;
  for (const Unit* unit : battle.living(Team::kPlayer)) {
    for (const Passive& passive : unit->passives()) {
      // Either the trigger or the type is enough, and every matching passive makes a transfer of
      // its own.
      if (passive.trigger == "bleeding_enemy_death_transfer" ||
          passive.type == "on_bleeding_enemy_death_transfer") {
        transfer_bleed(battle, dead, passive);
      }
    }
  }
}

// Heals a unit by a share of its full health.
Failure heal_share(Battle& battle, Unit& unit, int64_t basis_points, const Value& passive_id) {
  int64_t amount = unit.stats.max_hp;
  if (Failure failure = scale(amount, basis_points, "kill benefit")) {
    return {"kill_benefit", failure.error};
  }
  heal(battle, unit, unit, amount, passive_id);
  return {};
}

// Gives a unit what one of its passives grants for an enemy's death.
Failure apply_kill_benefit(Battle& battle, Unit& unit, const Passive& passive, const Unit& dead,
                           const Blow& blow) {
  const auto acts_as = [&](std::string_view type, std::string_view trigger) {
    return passive.type == type || passive.trigger == trigger;
  };
  const std::string uses = passive.key(":uses");
  // This limit governs the first two benefits; the counted heal below has its own limit on
  // triggers.
  const bool usable =
      limit_available(unit.passive_state.integer(uses), passive.integer("max_uses"));
  const std::string_view kind = blow.kind;
  if (usable && !dead.bleed.empty() &&
      acts_as("on_bleeding_enemy_death_heal", "bleeding_enemy_death_heal")) {
    battle.count_up(unit, uses, "death heal uses");
    const int64_t amount = passive.integer("amount");
    // A fixed amount goes before a share of full health, which serves when none is given.
    if (amount <= 0) return heal_share(battle, unit, passive.integer("max_hp_bp"), passive.id);
    heal(battle, unit, unit, amount, passive.id);
  } else if (usable && unit.prince && blow.source_id == unit.id &&
             (kind == "direct" || kind == "bleed") &&
             acts_as("on_prince_kill_action_bar", "owner_kill_action_bar")) {
    battle.count_up(unit, uses, "kill action uses");
    const int64_t gain = passive.integer("amount_bp");
    unit.action_bar = battle.sum(unit.action_bar, gain, "kill action bar gain");
    emit_bar_gain(battle, unit, gain, passive.id);
  } else if (acts_as("on_enemy_defeat_count_heal", "enemy_defeat_count_heal")) {
    // The count rises with every enemy death, even when the triggers are used up. By default the
    // third, sixth and ninth bring the heal.
    const int64_t defeated =
        battle.count_up(unit, passive.key(":defeat_count"), "enemy defeat count");
    const std::string triggers = passive.key(":triggers");
    if (defeated % std::max<int64_t>(1, passive.integer("trigger_every", 3)) != 0 ||
        !limit_available(unit.passive_state.integer(triggers), passive.integer("max_triggers"))) {
      return {};
    }
    battle.count_up(unit, triggers, "defeat heal triggers");
    return heal_share(battle, unit, passive.integer("max_hp_bp", 800), passive.id);
  }
  return {};
}

void apply_kill_benefits(Battle& battle, const Unit& dead, const Blow& blow) {
  for (Unit* unit : battle.living(Team::kPlayer)) {
    for (const Passive& passive : unit->passives()) {
      Failure failure = apply_kill_benefit(battle, *unit, passive, dead, blow);
      // A failure stops the remaining benefits; those already given stay.
      if (failure) return battle.fail(failure);
    }
  }
}

void confirm_death(Battle& battle, Unit& unit, const Blow& blow) {
  // Taken before the fall, which wipes health and intent, so the event shows the unit as it was.
  const Value snapshot = unit.public_state();
  fall(unit);
  const Unit* source = battle.find(blow.source_id.as_text());
  battle.emit("unit_died", {{"damage_kind", blow.kind},
                            {"death_snapshot", snapshot},
                            {"had_bleed", !unit.bleed.empty()},
                            {"owner_unit", source ? source->owner() : blow.source_id},
                            {"skill_id", blow.skill_id},
                            {"source_unit", blow.source_id},
                            {"unit_id", unit.id}});
  force_remove_summons(battle, unit);
  // Nothing after this matters once the prince is dead: no revive is tried and no victory checked.
  // An outcome that already stands as failed is not overwritten by the defeat.
  if (unit.prince) {
    if (battle.outcome != Outcome::kFailed) {
      battle.decide(Outcome::kDefeat, Team::kEnemy, "prince_dead");
    }
    return;
  }
  handle_summon_death(battle, unit);
  if (unit.team == Team::kEnemy) {
    apply_death_status_transfers(battle, unit);
    apply_kill_benefits(battle, unit, blow);
  }
  // Revives come before the victory check, so that a unit brought back is counted among the
  // living.
  try_pending_revives(battle);
  battle.check_victory();
}

}  // namespace

void resolve_hp_after_damage(Battle& battle, Unit& target, const Blow& blow, int64_t hp_lost) {
  // This asks for the alive mark and not for health, since a unit at 0 health still counts as
  // alive until its death is confirmed. A second call for a dead unit does nothing.
  if (!target.alive) return;
  if (target.stats.hp <= 0 && !try_death_prevention(battle, target)) {
    return confirm_death(battle, target, blow);
  }
  // A unit saved from death gets here too, with the health that the passive left it.
  check_hp_thresholds(battle, target);
  if (hp_lost > 0) gain_campaign_momentum(battle, target);
}

int64_t campaign_bypass_reduction(const Battle& battle, const Unit& actor, const Unit& target,
                                  bool out_of_turn, int64_t amount) {
  // The reduction needs a hit in the actor's own turn, on an opponent outside row 0 who has an
  // ally in row 0. The trait's mark is only read here, not set, so asking does not use it up.
  const bool spared =
      amount > 0 && !out_of_turn && target.team != actor.team && target.slot.row > 0 &&
      battle.has_campaign_trait(target, "pursuer_breakout_instinct") &&
      !target.passive_state.flag("campaign_breakout_used") &&
      battle.allies(target).any([](const Unit& ally) { return ally.slot.row == 0; });
  return spared ? kBreakoutReduction : 0;
}

}  // namespace battles
