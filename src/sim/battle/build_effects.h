#pragma once

#include <string_view>
#include <vector>

#include "sim/battle/battle.h"

namespace battles {

// The four effects that only a build brings.

// Heals the prince by a part of what an enemy has lost to his hit.
void apply_lifesteal(Battle& battle, Unit& actor, const Unit& target, const Skill& skill,
                     int64_t hp_lost);

// How much of the prince's damage goes to his summons instead.
struct SharePlan {
  struct Row {
    Unit* summon;
    int64_t amount;
    int64_t planned;
    const Passive* passive;
  };
  int64_t total = 0;
  std::vector<Row> rows = {};
};
SharePlan plan_damage_share(Battle& battle, const Unit& target, int64_t amount,
                            std::string_view kind);
void commit_damage_share(Battle& battle, const Unit& prince, const Value& source_id,
                         const Value& skill_id, const SharePlan& plan);

// More damage for each living summon that the actor owns.
int64_t owned_summon_build_bonus(Battle& battle, const Unit& actor);

}  // namespace battles
