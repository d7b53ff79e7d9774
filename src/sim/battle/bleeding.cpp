#include "sim/battle/bleeding.h"

#include <algorithm>
#include <tuple>

#include "sim/battle/build_effects.h"
#include "sim/battle/deaths.h"
#include "sim/battle/defenses.h"
#include "sim/battle/passive_bonuses.h"
#include "sim/battle/phases.h"
#include "sim/battle/reactions.h"
#include "sim/rules/checked_integer.h"

namespace battles {
namespace {

Value layer_ids(const Value& layers) {
  Value ids = Value::array();
  for (const Value& layer : layers) ids.push(layer["layer_id"]);
  return ids;
}

// The layer that will have killed the unit if this tick does; the oldest when none does.
Value credited_layer(Battle& battle, const Unit& unit) {
  const int64_t needed =
      battle.sum(unit.stats.hp, shield_total(battle, unit), "bleed lethal requirement");
  int64_t total = 0;
  for (const Value& layer : unit.bleed) {
    total = battle.sum(total, layer.integer("snapshot_damage"), "bleed total");
    if (total >= needed) return layer;
  }
  return unit.bleed[0];
}

}  // namespace

BleedApplication BleedApplication::of_effect(const Value& effect) {
  const std::string stat = effect.text_or("source_stat", "might");
  return {.layers = std::max<int64_t>(1, effect.integer("stacks", effect.integer("layers", 1))),
          .duration_actions = std::max<int64_t>(1, effect.integer("duration_actions", 1)),
          .stat = effect.text_or("snapshot_stat", stat)};
}

Failure bleed_snapshot_damage(Battle& battle, const Unit& actor, const Unit& target,
                              const Skill& skill, BleedApplication& bleed) {
  const int64_t stat = actor.stats.find(bleed.stat).as_int();
  int64_t damage = 1 + *CheckedInteger::floor_divide(stat, 5);
  int64_t bonus = battle.sum(actor.stats.find("bleed_damage_bonus_bp").as_int(),
                             actor.stats.damage_bonus_bp, "bleed damage bonus");
  bonus = battle.sum(bonus, conditional_stats_damage_bonus_bp(battle, actor),
                     "conditional stats bleed bonus");
  bonus = battle.sum(bonus,
                     conditional_damage_bonus_bp(battle, actor, target, skill, DamageKind::kBleed),
                     "conditional bleed bonus");
  if (Failure failure = scale(damage, kWhole + bonus, "bleed snapshot")) return failure;
  if (actor.weak()) {
    if (Failure failure = scale(damage, kWeakDamage, "bleed weak snapshot")) return failure;
  }
  bleed.snapshot_damage = std::max<int64_t>(0, damage);
  return {};
}

int64_t add_bleed_layers(Battle& battle, const Unit& actor, Unit& target,
                         const BleedApplication& bleed, const Value& skill_id) {
  const std::string count_key =
      "bleed_application_count:" + actor.id.as_text() + ":" + skill_id.as_text();
  const int64_t earlier = target.passive_state.integer(count_key);
  battle.count_up(target, count_key, "bleed application count");
  int64_t added = 0;
  for (int64_t i = 0; i < bleed.layers && !battle.is_log_full(); ++i) {
    if (target.bleed.size() >= kMaxBleedLayers) {
      battle.emit(earlier == 0 ? "bleed_layer_discarded" : "bleed_layer_rediscarded",
                  {{"application_index", earlier},
                   {"reason", "layer_cap"},
                   {"requested_index", i},
                   {"source_unit", actor.id},
                   {"target_unit", target.id}});
      continue;
    }
    const Exact serial = add(battle.bleed_layer_serial, 1);
    if (serial.error) return battle.fail({"bleed layer serial", serial.error}), added;
    battle.bleed_layer_serial = serial.value;
    const Value layer_id =
        target.id.as_text() + ":" + skill_id.as_text() + ":" + serial_text(serial.value);
    target.bleed.push(Object{{"layer_id", layer_id},
                             {"source_unit", actor.id},
                             {"owner_unit", actor.owner()},
                             {"source_skill", skill_id},
                             {"snapshot_damage", *bleed.snapshot_damage},
                             {"remaining_actions", bleed.duration_actions},
                             {"applied_order", serial.value}});
    battle.emit(earlier == 0 ? "bleed_layer_added" : "bleed_layer_reapplied",
                {{"application_index", earlier},
                 {"layer_id", layer_id},
                 {"remaining_actions", bleed.duration_actions},
                 {"snapshot_damage", *bleed.snapshot_damage},
                 {"source_unit", actor.id},
                 {"target_unit", target.id}});
    ++added;
  }
  return added;
}

void tick_bleed(Battle& battle, Unit& unit) {
  if (unit.bleed.empty()) return;
  unit.bleed.sort([](const Value& a, const Value& b) {
    return a.integer("applied_order") < b.integer("applied_order");
  });
  const Value credited = credited_layer(battle, unit);
  int64_t total = 0;
  for (const Value& layer : unit.bleed) {
    total = battle.sum(total, layer.integer("snapshot_damage"), "bleed total");
  }
  apply_status_damage(battle, credited["source_unit"], unit, total, credited["source_skill"],
                      "bleed");
  if (!battle.in_progress() || !unit.living()) return;
  Value kept = Value::array();
  for (Value layer : unit.bleed) {
    const int64_t remaining = layer.integer("remaining_actions") - 1;
    if (remaining > 0) {
      layer.set("remaining_actions", remaining);
      kept.push(std::move(layer));
    } else {
      battle.emit("bleed_layer_expired",
                  {{"layer_id", layer["layer_id"]}, {"target_unit", unit.id}});
    }
  }
  unit.bleed = kept;
}

void apply_status_damage(Battle& battle, const Value& source_id, Unit& target, int64_t amount,
                         const Value& skill_id, const char* kind) {
  if (!target.living()) return;
  amount = std::max<int64_t>(0, amount);
  Unit* source = battle.find(source_id.as_text());
  const int64_t absorbed = absorb_with_shields(battle, target, amount);
  const SharePlan share = plan_damage_share(battle, target, amount - absorbed, kind);
  const int64_t damage = amount - absorbed - share.total;
  const int64_t before = target.stats.hp;
  target.stats.hp = std::max<int64_t>(0, before - damage);
  battle.emit("status_damage", {{"amount_before_shield", amount},
                                {"hp_after", target.stats.hp},
                                {"hp_before", before},
                                {"hp_damage", damage},
                                {"kind", kind},
                                {"owner_unit", source ? source->owner() : source_id},
                                {"shield_absorbed", absorbed},
                                {"skill_id", skill_id},
                                {"source_unit", source_id},
                                {"target_unit", target.id}});
  resolve_hp_after_damage(battle, target, {source_id, skill_id, kind}, before - target.stats.hp);
  commit_damage_share(battle, target, source_id, skill_id, share);
  if (!battle.in_progress() || !target.living()) return;
  trigger_reaction(battle, "after_status_damage", target, source,
                   {{"hp_damage", damage}, {"kind", kind}});
  check_phase_transitions(battle);
  battle.check_victory();
}

bool bleeds_stronger(const Value& a, const Value& b) {
  const auto rank = [](const Value& layer) {
    return std::tuple(-layer.integer("snapshot_damage"), -layer.integer("remaining_actions"),
                      layer.integer("applied_order"));
  };
  return rank(a) < rank(b);
}

void remove_bleed(Battle& battle, const Unit& source, Unit& target, int64_t count,
                  const Value& skill_id) {
  if (count <= 0) return;
  Value removed = Value::array();
  Value kept = Value::array();
  target.bleed.sort([](const Value& a, const Value& b) {
    if (bleeds_stronger(a, b) || bleeds_stronger(b, a)) return bleeds_stronger(a, b);
    return a.text("layer_id") < b.text("layer_id");
  });
  for (const Value& layer : target.bleed) {
    (static_cast<int64_t>(removed.size()) < count ? removed : kept).push(layer);
  }
  target.bleed = kept;
  battle.emit("bleed_removed", {{"layer_ids", layer_ids(removed)},
                                {"skill_id", skill_id},
                                {"source_unit", source.id},
                                {"target_unit", target.id}});
}

void refresh_bleed(Battle& battle, const Unit& source, Unit& target, int64_t duration) {
  for (size_t i = 0; i < target.bleed.size(); ++i) {
    if (target.bleed[i].integer("remaining_actions") < duration) {
      target.bleed.set(i, "remaining_actions", duration);
    }
  }
  battle.emit("bleed_refreshed", {{"duration", duration},
                                  {"layer_ids", layer_ids(target.bleed)},
                                  {"source_unit", source.id},
                                  {"target_unit", target.id}});
}

}  // namespace battles
