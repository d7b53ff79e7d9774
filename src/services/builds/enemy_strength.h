#pragma once

#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rules/rule_interpreter.h"

// How much stronger than authored the enemies of one battle are: by its floor, its cycle and what
// the player has brought about.
class EnemyStrength {
 public:
  explicit EnemyStrength(const Value& request);

  // Answers an enemy of that strength.
  RuleResult resolve(const ContentDB& content, const Value& member, std::string_view path) const;

  static Value _merge_stat_scale(const Value& global_scale, const Value& local_scale);
  static void _apply_enemy_stat_add(Value& snapshot, const Value& additions);
  // What each further goblin adds to the others' damage; a negative number leaves it as authored.
  static void _apply_group_damage_override(Value& snapshot, int64_t override_bp);

 private:
  Value scale_bp_;
  Value additions_;
  int64_t group_damage_override_;
};
