#pragma once

#include <vector>

#include "sim/battle/battle.h"

namespace battles {

// How the dice fell for one status effect of a hit.
struct StatusRoll {
  enum class Result { kImmune, kAlreadyStunned, kLethalPacket, kSuccess, kFailure };

  Result result = Result::kFailure;
  int64_t chance_bp = 0;
};

// Rolls whether an effect will take hold of a target. Nothing is drawn where that is clear; a
// target that the hit will kill needs no roll.
Failure roll_status(Battle& battle, const Unit& target, const Value& effect, bool lethal,
                    StatusRoll& roll);

struct StatusOutcome {
  int64_t bleed_layers_added = 0;
  // The skill will refresh the layers, so reactions to them wait until it has.
  bool deferred_bleed_reaction = false;
};

// Applies the status effects of a hit with the rolls that were made for them.
Failure apply_status_effects(Battle& battle, Unit& actor, Unit& target, const Value& effects,
                             const std::vector<StatusRoll>& rolls, const Skill& skill,
                             StatusOutcome& outcome);

// Counts down weakness and timed buffs at the end of the unit's own action.
void tick_action_statuses(Battle& battle, Unit& unit);

// An effect's amount for a target: a formula, or a plain number.
Failure effect_amount(Battle& battle, const Unit& actor, const Unit& target, const Value& effect,
                      int64_t& amount);

}  // namespace battles
