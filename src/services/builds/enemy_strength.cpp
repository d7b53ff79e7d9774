/*
 * Takes the strength of one battle out of the request and applies it to each enemy that resolve is
 * asked for. The merged scales go into the making of the snapshot. The additions and then the
 * group damage override are written into the finished one, so an addition is not scaled.
 */
#include "services/builds/enemy_strength.h"

#include "services/builds/unit_snapshots.h"
#include "sim/rules/bounded_integer.h"

EnemyStrength::EnemyStrength(const Value& request)
    : scale_bp_(request["enemy_stat_scale_bp"]),
      additions_(request["enemy_stat_add"]),
      group_damage_override_(
          request.integer("enemy_group_damage_bonus_per_other_bp_override", -1)) {}

RuleResult EnemyStrength::resolve(const ContentDB& content, const Value& member,
                                  std::string_view path) const {
  RuleResult resolved = UnitSnapshots::_resolve_unit_snapshot(
      content, member, _merge_stat_scale(scale_bp_, member["stat_scale_bp"]), path);
  if (!resolved.ok) return resolved;
  _apply_enemy_stat_add(resolved.value, additions_);
  _apply_group_damage_override(resolved.value, group_damage_override_);
  return resolved;
}

// Multiplies what both name and takes over the rest.
Value EnemyStrength::_merge_stat_scale(const Value& global_scale, const Value& local_scale) {
  Value merged = global_scale.as_object();
  for (const auto& [stat, scale] : local_scale.members()) {
    const Value* known = merged.find(stat);
    // With 12000 for the battle and 5000 for the enemy, the result is 12000 * 5000 / 10000 = 6000.
    merged.set(stat, known ? UnitSnapshots::_mul_bp_floor(known->as_int(), scale.as_int()) : scale);
  }
  return merged;
}

// Adds to the stats that an enemy has. One with more health begins unhurt.
void EnemyStrength::_apply_enemy_stat_add(Value& snapshot, const Value& additions) {
  for (const auto& [stat, amount] : additions.members()) {
    // Health takes no addition of its own, and a stat that the enemy lacks is not created.
    if (stat == "hp" || !snapshot["stats"].has(stat)) continue;
    snapshot.set("stats", stat,
                 BoundedInteger::add(snapshot["stats"].integer(stat), amount.as_int()));
  }
  // Health stands in two places, and both are set to the raised maximum so that they agree.
  if (!additions.has("max_hp")) return;
  const Value max_hp = snapshot["stats"]["max_hp"];
  snapshot.set("stats", "hp", max_hp);
  snapshot.set("initial", "hp", max_hp);
}

void EnemyStrength::_apply_group_damage_override(Value& snapshot, int64_t override_bp) {
  // Either mark of a boss spares it. An override of 0 is a real one and takes the bonus away.
  if (override_bp < 0 || snapshot.flag("boss_tag") || snapshot["tags"].contains("boss")) return;
  for (const auto& [id, passive] : snapshot["passives"].members()) {
    if (passive.text("type") != "group_damage" || passive.text("other_tag") != "goblin") continue;
    snapshot.set("passives", id, "bonus_per_other_bp", override_bp);
  }
}
