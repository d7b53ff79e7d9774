#pragma once

#include <vector>

#include "sim/battle/battle.h"
#include "sim/battle/statuses.h"

namespace battles {

// What is fixed of a hit before the first target of its skill is struck.
struct DamageSnapshot {
  int64_t amount = 0;
  bool critical = false;
  int64_t variance_bp = kWhole;
};

Failure snapshot_direct_damage(Battle& battle, Unit& actor, Unit& target, const Skill& skill,
                               DamageSnapshot& snapshot);

// Rolls a hit's status effects against its target, as far as the hit will not kill it anyway.
Failure snapshot_status_rolls(Battle& battle, const Unit& actor, const Unit& target,
                              const Skill& skill, const DamageSnapshot& snapshot,
                              const Value& effects, std::vector<StatusRoll>& rolls);

struct HitOutcome {
  int64_t hp_damage = 0;             // as planned; the target may have had less
  std::vector<Value> counters = {};  // the stances that strike back
};

Failure apply_direct_damage(Battle& battle, Unit& actor, Unit& target, const Skill& skill,
                            const DamageSnapshot& snapshot, HitOutcome& outcome);

// Strikes back at an attacker with the stances that his hit has met.
Failure execute_defense_counters(Battle& battle, Unit& defender, Unit& attacker,
                                 const std::vector<Value>& counters);

}  // namespace battles
