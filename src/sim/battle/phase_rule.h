#pragma once

#include "core/value.h"
#include "sim/battle/exact_integer.h"

namespace battles {

// A threshold of one boss, and what happens once his health has fallen so far.
struct PhaseRule {
  explicit PhaseRule(const Value& document);

  Failure fault;  // what is wrong with it, told when its time comes
  std::string source_instance_id;
  int64_t trigger_hp_lte_bp = 0;
  bool require_source_alive = true;
  Value phase;  // the source's next one when there is none
  int64_t damage_bonus_bp = 0;
  int64_t speed_bonus_bp = 0;
  Value reinforcements;
  bool triggered = false;
};

}  // namespace battles
