/*
 * Works out what stands between a hit and a unit's health, and adds shields and health back.
 * Within a hit, consume_defenses spends passive charges and stances and returns their sums as a
 * Defense; absorb_with_shields then takes what is left of the damage from the shields. The state
 * lives on the unit, in passive_state, defense_stances and shields. has_flat_reduction and
 * stance_covers spend nothing, so a preview can ask them as well.
 */
#include "sim/battle/defenses.h"

#include <algorithm>

#include "sim/battle/passive_bonuses.h"

namespace battles {
namespace {

constexpr char kChargesUsed[] = ":charges_used";

void emit_consumed(Battle& battle, const Unit& unit, const Value& source_id, int64_t remaining) {
  battle.emit("defense_stance_consumed", {{"remaining_hits", std::max<int64_t>(0, remaining)},
                                          {"source_id", source_id},
                                          {"unit_id", unit.id}});
}

}  // namespace

bool stance_covers(const Value& stance, const Value& damage_type) {
  const std::string type = stance.text_or("damage_type", "all");
  return type == "all" || type == damage_type.as_text();
}

bool has_flat_reduction(const Unit& unit, const Passive& passive) {
  return passive.type == "first_direct_flat_reduction" &&
         unit.passive_state.integer(passive.key(kChargesUsed)) < passive.integer("charges", 1);
}

// Sums all that answers this hit and spends it in the same pass. Passive reductions ignore the
// damage type; stances count only if they cover it, and the others are kept untouched.
Defense consume_defenses(Battle& battle, Unit& target, const Value& damage_type) {
  Defense defense;
  for (const Passive& passive : target.passives()) {
    if (!has_flat_reduction(target, passive)) continue;
    const int64_t used = battle.count_up(target, passive.key(kChargesUsed), "flat reduction uses");
    defense.fixed_reduction =
        battle.sum(defense.fixed_reduction, passive.integer("amount"), "passive fixed reduction");
    emit_consumed(battle, target, passive.id, passive.integer("charges", 1) - used);
  }
  if (target.defense_stances.empty()) return defense;
  Value kept = Value::array();
  for (Value stance : target.defense_stances) {
    if (stance_covers(stance, damage_type)) {
      defense.reduction_bp =
          battle.sum(defense.reduction_bp, stance.integer("reduction_bp"), "stance reduction");
      defense.fixed_reduction = battle.sum(
          defense.fixed_reduction, stance.integer("fixed_reduction"), "stance fixed reduction");
      // The copy is taken before remaining_hits is lowered, so a stance on its last hit still
      // strikes back although it is dropped from the unit below.
      if (stance["counter_damage_formula"].is_object()) defense.counters.push_back(stance);
      const int64_t remaining = stance.integer("remaining_hits", 1) - 1;
      emit_consumed(battle, target, stance.text("source_id"), remaining);
      if (remaining <= 0) continue;
      stance.set("remaining_hits", remaining);
    }
    kept.push(std::move(stance));
  }
  target.defense_stances = kept;
  // Stances of 5000 and 4000 make 9000 and are cut to 8000 here; apply_direct_damage adds the
  // target's other reductions to this and clamps again.
  defense.reduction_bp = std::min(defense.reduction_bp, kMaxDamageReduction);
  return defense;
}

void expire_action_start_effects(Battle& battle, Unit& unit) {
  if (unit.defense_stances.empty()) return;
  Value kept = Value::array();
  for (const Value& stance : unit.defense_stances) {
    if (!stance.flag("expires_on_action_start", true)) {
      kept.push(stance);
      continue;
    }
    battle.emit("defense_stance_expired",
                {{"source_id", stance.text("source_id")}, {"unit_id", unit.id}});
  }
  unit.defense_stances = kept;
}

int64_t shield_total(Battle& battle, const Unit& unit) {
  int64_t total = 0;
  for (const Value& shield : unit.shields) {
    total = battle.sum(total, shield.integer("remaining"), "shield total");
  }
  return total;
}

int64_t absorb_with_shields(Battle& battle, Unit& target, int64_t amount) {
  if (target.shields.empty()) return 0;
  int64_t left = amount;
  Value kept = Value::array();
  for (Value shield : target.shields) {
    const int64_t held = shield.integer("remaining");
    // With shields of 30 and 50, a hit of 60 empties and drops the first, takes 30 from the second
    // and leaves it 20; the function then returns 60.
    const int64_t taken = std::min(held, left);
    if (taken > 0) {
      left -= taken;
      shield.set("remaining", held - taken);
      battle.emit("shield_absorbed", {{"amount", taken},
                                      {"remaining", held - taken},
                                      {"source_id", shield["source_id"]},
                                      {"target_unit", target.id}});
    }
    if (held > taken) kept.push(std::move(shield));
  }
  target.shields = kept;
  return amount - left;
}

// Shields of one source do not stack: the larger of the held and the new amount stays, in the old
// place, so a renewed shield keeps its age in the order of absorption.
void add_shield(Battle& battle, Unit& target, const Value& source_id, int64_t amount) {
  if (!target.living() || amount <= 0) return;
  size_t place = 0;
  while (place < target.shields.size() && target.shields[place]["source_id"] != source_id) ++place;
  if (place == target.shields.size()) {
    target.shields.push(Object{{"source_id", source_id}, {"remaining", amount}});
  } else {
    const int64_t held = target.shields[place].integer("remaining");
    target.shields.set(place, "remaining", std::max(held, amount));
  }
  // What exceeds the unit's full health is cut from the newest shields.
  int64_t excess = shield_total(battle, target) - target.stats.max_hp;
  // At a max_hp of 100, an old shield of 70 and a new one of 50 exceed it by 20, so the new one
  // drops to 30. Going from the back also means that an erase does not move the shields still to
  // be visited.
  for (size_t i = target.shields.size(); i-- > 0 && excess > 0;) {
    const int64_t held = target.shields[i].integer("remaining");
    const int64_t cut = std::clamp<int64_t>(held, 0, excess);
    if (cut < held) {
      target.shields.set(i, "remaining", held - cut);
    } else {
      target.shields.erase(i);
    }
    excess -= cut;
  }
  battle.emit("shield_added", {{"cap", target.stats.max_hp},
                               {"requested", amount},
                               {"source_id", source_id},
                               {"target_unit", target.id},
                               {"total", shield_total(battle, target)}});
}

void heal(Battle& battle, const Unit& source, Unit& target, int64_t base, const Value& skill_id) {
  if (!target.living()) return;
  const int64_t bonus =
      battle.sum(source.stats.healing_bonus_bp,
                 skill_effect_bonus(battle, source, skill_id, "healing"), "skill healing bonus");
  int64_t requested = std::max<int64_t>(0, base);
  if (Failure failure = scale(requested, kWhole + bonus, "heal")) return battle.fail(failure);
  requested = std::max<int64_t>(0, requested);
  const int64_t before = target.stats.hp;
  // Health at or above max_hp leaves no room rather than a negative heal; the event is still sent,
  // with an actual of 0 and successful false.
  const int64_t actual =
      std::min(requested, std::max<int64_t>(0, target.stats.max_hp - target.stats.hp));
  target.stats.hp += actual;
  battle.emit("healed", {{"actual", actual},
                         {"hp_after", target.stats.hp},
                         {"hp_before", before},
                         {"requested", requested},
                         {"skill_id", skill_id},
                         {"source_unit", source.id},
                         {"successful", actual > 0},
                         {"target_unit", target.id}});
}

}  // namespace battles
