#include "ui_dev/time_sand/time_sand_story.h"

#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_endings.h"
#include "services/campaign/cycle_progression_rules.h"

using Cycles = CycleProgressionRules;

bool TimeSandStory::eligible(const Value& run) {
  const bool is_over =
      !run["phase7_terminal"].is_null() || !run["phase7_terminal_pending"].is_null();
  if (!Chapter3State::valid_completion(run) || is_over || run["battle_in_progress"].is_object() ||
      !run["chapter1"]["exploration"].is_null()) {
    return false;
  }
  const Value campaign = run["campaign"];
  if (Cycles::number(run) < Cycles::FIRST_FINAL_CYCLE) {
    return campaign["cycle_ending"] == CycleEndings::time_sand(run);
  }
  return Cycles::is_final(run) && campaign["final_challenge"].text("state") == "ready";
}

std::string TimeSandStory::identity(const Value& run) {
  return run.text("run_id") + "/" + run["campaign"]["milestones"]["day21"].text("result_hash");
}
