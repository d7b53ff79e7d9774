/*
 * Sets off passives once a unit's health has fallen to a given share of its maximum.
 * check_hp_thresholds walks the passives, asks has_chance, compares health with the threshold,
 * pays through spend_chance and then lets act apply the effects. What has been used up is kept in
 * the unit's passive_state, so has_chance and spend_chance must use the same key for the same
 * type.
 */
#include "sim/battle/hp_thresholds.h"

#include "sim/battle/battle_effects.h"
#include "sim/battle/defenses.h"

namespace battles {
namespace {

constexpr char kCleanseShield[] = "hp_threshold_cleanse_shield";
constexpr char kDefenseStance[] = "threshold_defense_stance";

// Whether a passive has a chance left. Most have a single one.
bool has_chance(const Unit& unit, const Passive& passive) {
  if (passive.type != kCleanseShield) return !unit.passive_state.flag(passive.key(":triggered"));
  return limit_available(unit.passive_state.integer(passive.key(":uses")),
                         passive.integer("max_uses", 1));
}

void spend_chance(Battle& battle, Unit& unit, const Passive& passive) {
  if (passive.type == kCleanseShield) {
    battle.count_up(unit, passive.key(":uses"), "threshold modifier uses");
  } else {
    unit.passive_state.set(passive.key(":triggered"), true);
  }
}

void cleanse_and_shield(Battle& battle, Unit& unit, const Passive& passive) {
  const Value cleared = passive.document["clear_statuses"];
  const auto emit_removed = [&](Status status) {
    battle.emit("status_removed", {{"passive_id", passive.id},
                                   {"reason", "hp_threshold"},
                                   {"status", name_of(status)},
                                   {"target_unit", unit.id}});
  };
  // A status is cleared and reported only if the unit has it and the passive lists it, so there is
  // no event for a status that was not there.
  if (unit.weak() && cleared.contains(name_of(Status::kWeak))) {
    unit.weak_remaining_actions = 0;
    emit_removed(Status::kWeak);
  }
  if (unit.stun && cleared.contains(name_of(Status::kStun))) {
    unit.stun = false;
    emit_removed(Status::kStun);
  }
  add_shield(battle, unit, passive.document.text_or("shield_source_id", passive.id.as_text()),
             passive.integer("shield_amount"));
}

// Does what a passive holds ready for its threshold.
Failure act(Battle& battle, Unit& unit, const Passive& passive) {
  const Skill as_skill = Skill::named(passive.id);
  if (passive.type == kDefenseStance) {
    const Value stance = Object{{"type", "defense_stance"},
                                {"source_id", passive.id},
                                {"reduction_bp", passive.integer("reduction_bp")},
                                {"charges", passive.integer("charges", 1)},
                                {"expires_on_next_action", false}};
    Failure failure = apply_battle_effect(battle, unit, UnitList(unit), stance, as_skill);
    if (failure) return failure;
  } else if (passive.type == kCleanseShield) {
    cleanse_and_shield(battle, unit, passive);
  }
  // Listed effects follow for passives of all types, after the type's own effect; the first
  // failure stops the rest.
  for (const Value& effect : passive.document["battle_effects"]) {
    Failure failure = apply_battle_effect(battle, unit, UnitList(unit), effect, as_skill);
    if (failure) return failure;
  }
  return {};
}

}  // namespace

void check_hp_thresholds(Battle& battle, Unit& unit) {
  if (!unit.living()) return;
  const int64_t hp = unit.stats.hp;  // what one passive heals does not count for the next
  const int64_t max_hp = unit.stats.max_hp;
  for (const Passive& passive : unit.passives()) {
    if (passive.trigger != "hp_threshold" && passive.type != kDefenseStance &&
        passive.type != kCleanseShield) {
      continue;
    }
    if (!has_chance(unit, passive)) continue;
    const int64_t threshold = passive.integer("threshold_bp");
    // Cross-multiplied so that no division rounds: 30 of 100 health at a threshold of 3000 gives
    // 300000 on both sides, which triggers only if the passive is inclusive. Without a result from
    // the comparison the passive is skipped.
    const auto order = battle.compare_products(hp, kWhole, max_hp, threshold, "hp threshold");
    if (!order || *order > 0 || (*order == 0 && !passive.document.flag("inclusive"))) continue;
    // Paid before the effects run, so a check that they might cause finds this chance already
    // gone. It also stays spent if act fails.
    spend_chance(battle, unit, passive);
    battle.emit("hp_threshold_triggered",
                {{"passive_id", passive.id}, {"threshold_bp", threshold}, {"unit_id", unit.id}});
    if (Failure failure = act(battle, unit, passive)) {
      return battle.fail({"passives." + passive.id.as_text(), failure.error});
    }
  }
}

}  // namespace battles
