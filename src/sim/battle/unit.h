#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "sim/battle/exact_integer.h"
#include "sim/battle/kinds.h"
#include "sim/battle/passive.h"
#include "sim/battle/skill.h"
#include "sim/battle/slot.h"
#include "sim/battle/stats.h"

namespace battles {

struct PendingRevive;

// What a unit is able to do. It never changes, so copies of a unit share it.
struct Abilities {
  explicit Abilities(const Value& unit);

  std::vector<Skill> skills;           // ascending by id
  std::vector<const Skill*> priority;  // in the order in which the unit thinks of them
  Skill normal_attack;
  bool attacks_normally = true;
  std::vector<Passive> passives;  // ascending by id
};

struct Cooldown {
  Value skill_id;
  int64_t remaining_actions;
};

// One who fights. The dead stay, since events and states still name them.
struct Unit {
  // Fills in what the unit's document says. Its action bar is left at 0.
  Unit(const Value& document, Team team);

  bool living() const { return alive && stats.hp > 0; }
  bool weak() const { return weak_remaining_actions > 0; }
  bool has_tag(std::string_view tag) const;
  bool tagged_or_named(std::string_view token) const;
  // The unit to whom its deeds are credited.
  const Value& owner() const { return owner_unit_id.as_text().empty() ? id : owner_unit_id; }

  const std::vector<Passive>& passives() const { return abilities->passives; }
  // Its skill of that id; null for the normal attack.
  const Skill* skill(std::string_view skill_id) const;
  // The skill that it plans to use, if that is one of its own.
  const Skill* planned_skill() const { return skill(intent.text("skill_id")); }
  bool plans_defense() const;

  int64_t cooldown(const Skill& skill) const;
  void set_cooldown(const Value& skill_id, int64_t remaining_actions);

  // What anybody may see of it, as final states and events show it.
  Value public_state() const;
  // All of it, as a pending revive keeps it.
  Value whole_record() const;

  Value document;
  Value id;
  Value definition_id;
  Team team;
  Value role;
  Value owner_unit_id;
  Value summoner_unit_id;
  Value tags;
  bool boss_tag;
  bool prince;  // by role or tag
  bool summon;  // by role or tag
  Slot slot;
  Value position;  // as the document wrote the slot
  std::shared_ptr<const Abilities> abilities;

  Stats stats;
  bool alive;
  int64_t action_bar = 0;
  Exact base_speed;  // before what makes it faster or slower for a while
  int64_t slowest_bp;
  std::vector<Cooldown> cooldowns;  // ascending by skill id
  // Lists of records, which events and states show as they are.
  Value bleed;
  Value shields;
  Value defense_stances;
  Value timed_damage_buffs;
  int64_t weak_remaining_actions = 0;
  bool stun = false;
  Value intent;
  std::optional<Value> current_target_id;  // once it has looked for one; empty when it found none
  int64_t phase = 0;
  bool phase_transitioned = false;
  std::optional<int64_t> phase_threshold_bp;  // where the battle has no phase rules
  int64_t normal_actions_completed = 0;
  Value passive_state;
  std::optional<std::vector<PendingRevive>> pending_revives;  // once there was one
  Value summon_snapshot;

 private:
  void read_statuses(const Value& initial);
  Value write_cooldowns() const;
  Value write_passive_state() const;
};

// A dead summon that comes back once its prince has acted.
struct PendingRevive {
  Value write() const;

  Value passive_id;
  Unit fallen;  // as it died
  int64_t hp_ratio_bp;
  int64_t eligible_after_action;
  bool wait_for_slot;
};

}  // namespace battles
