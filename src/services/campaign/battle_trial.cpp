/*
 * Scales the request for the run, builds the battle's input from it and asks the simulator whether
 * it accepts that input, without writing to the run.
 */
#include "services/campaign/battle_trial.h"

#include "services/builds/battle_input_builder.h"
#include "services/campaign/cycle_progression_rules.h"
#include "sim/battle/battle_simulator.h"

Value BattleTrial::can_begin(const ContentDB& content, const Value& run, const Value& request,
                             RngService rng) {
  const Value built = BattleInputBuilder::build(
      content, CycleProgressionRules::scale_request(request, run, content), rng);
  // A failed build is returned as it stands, so the caller sees the builder's own error.
  return built.flag("ok") ? BattleSimulator::accept(built["battle_input"]) : built;
}
