/*
 * Attaches an ending to a run and, once that ending is borne out, opens the next cycle. Cycles
 * before FIRST_FINAL_CYCLE end with time sand, later ones with a final challenge that must be won.
 * attach_ending has to come first, since cleared compares what it left in the campaign with the
 * run's terminal record. queue_clear relies on cleared and keeps a receipt for each run it counts,
 * so a run advances the progression once.
 */
#include "services/campaign/cycle_endings.h"

#include <algorithm>

#include "core/failure.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_progression_rules.h"

using Cycles = CycleProgressionRules;

Value CycleEndings::time_sand(const Value& run) {
  const int64_t cycle = Cycles::number(run);
  // The day 21 milestone must already be recorded, because cleared later compares this hash with
  // it.
  const std::string hash = run["campaign"]["milestones"]["day21"].text("result_hash");
  return Object{{"kind", "time_sand"},
                {"cycle_number", cycle},
                {"next_cycle_number", cycle + 1},
                {"run_id", run["run_id"]},
                {"source_result_hash", hash}};
}

void CycleEndings::attach_ending(Value& run) {
  const int64_t cycle = Cycles::number(run);
  if (cycle < Cycles::FIRST_FINAL_CYCLE) {
    run.set("campaign", "cycle_ending", time_sand(run));
    return;
  }
  run.set("campaign", "final_challenge",
          Object{{"schema_version", Cycles::VERSION},
                 {"state", "ready"},
                 {"cycle_number", cycle},
                 {"map_id", Cycles::FINAL_MAP_ID},
                 {"encounter_id", Cycles::FINAL_ENCOUNTER_ID},
                 {"battle_id", ""},
                 {"receipt", Object{}}});
  run.set("chapter1", "location_id", Cycles::FINAL_MAP_ID);
}

bool CycleEndings::cleared(const Value& run) {
  const Value terminal = run["phase7_terminal"];
  const Value campaign = run["campaign"];
  if (!terminal.flag("victory") || !terminal.flag("campaign_complete") || terminal["days"] != 21 ||
      !Chapter3State::valid_completion(run)) {
    return false;
  }
  // An early ending must carry this run, its cycle and the hash of day 21, and the terminal record
  // the same hash. From the final cycles on, the terminal record must instead match the battle and
  // hash of the challenge's receipt.
  if (Cycles::number(run) < Cycles::FIRST_FINAL_CYCLE) {
    const Value ending = campaign["cycle_ending"];
    const Value hash = campaign["milestones"]["day21"]["result_hash"];
    return ending.text("kind") == "time_sand" && ending["run_id"] == run["run_id"] &&
           ending["cycle_number"] == Cycles::number(run) && ending["source_result_hash"] == hash &&
           terminal["result_hash"] == hash;
  }
  const Value challenge = campaign["final_challenge"];
  const Value receipt = challenge["receipt"];
  return challenge.text("state") == "completed" && receipt.text("result") == "victory" &&
         Cycles::valid_final_receipt(run) && terminal["battle_id"] == receipt["battle_id"] &&
         terminal["result_hash"] == receipt["result_hash"];
}

Value CycleEndings::queue_clear(Value& cycle, const Value& run) {
  Cycles::normalize(cycle);
  Value answer = Object{{"ok", true}, {"advanced", false}};
  // An unfinished run is no error: the answer stays ok with advanced false.
  if (!cleared(run)) return answer;
  const Value progression = cycle["progression"];
  const std::string run_id = run.text("run_id");
  // Asked before the cycle numbers are compared, since the current cycle may have moved on by the
  // time a call is repeated, and the repeat would then be refused.
  if (progression["receipts"].has(run_id)) {
    answer.set("duplicate", true);
    return answer;
  }
  const int64_t number = Cycles::number(run);
  const Value pending = progression["pending_cycle"];
  // A run of cycle 2 needs current_cycle 2 and a pending cycle of 0, for none, or 3.
  if (progression["current_cycle"] != number || (pending != 0 && pending != number + 1)) {
    return failure("cycle completion identity mismatch");
  }
  const bool is_early = number < Cycles::FIRST_FINAL_CYCLE;
  cycle.set("progression", "receipts", run_id,
            Object{{"cycle_number", number},
                   {"next_cycle_number", number + 1},
                   {"result_hash", run["phase7_terminal"]["result_hash"]},
                   {"ending", is_early ? "time_sand" : "final_victory"}});
  cycle.set("progression", "pending_cycle", number + 1);
  // Never lowers what is unlocked: finishing cycle 2 with 5 unlocked leaves 5.
  cycle.set("progression", "unlocked_max_cycle", std::max(Cycles::unlocked_max(cycle), number + 1));
  answer.set("advanced", true);
  return answer;
}
