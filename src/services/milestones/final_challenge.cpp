/*
 * Runs the last battle from the check that it is open to the end of the run. The order is
 * obstacle, start, request, the battle itself, then complete. The state under
 * campaign.final_challenge goes from ready to preparation and ends as completed or defeated, and
 * the battle id that start writes there is the one request sends. The functions that change the
 * run do all their checks first, so a refusal leaves it as it was.
 */
#include "services/milestones/final_challenge.h"

#include <algorithm>
#include <string>

#include "core/failure.h"
#include "core/is.h"
#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/unit_snapshots.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/run_ending.h"

using Cycles = CycleProgressionRules;

namespace {

// How much health a battle has left the prince. In there he may have had more than he can keep.
int64_t health_after(const Value& final_state, int64_t most) {
  // Stays 1 if the prince is not among the player's units at the end.
  int64_t health = 1;
  for (const Value& unit : final_state["teams"]["player"]) {
    if (unit.text("definition_id") == UnitSnapshots::PRINCE_ID) {
      health = unit["stats"].integer("hp", 1);
    }
  }
  // Keeps the result between 1 and his lasting maximum: with a maximum of 100, 130 becomes 100 and
  // 0 becomes 1. The inner max is needed because std::clamp is undefined when its upper bound is
  // below its lower one.
  return std::clamp<int64_t>(health, 1, std::max<int64_t>(1, most));
}

}  // namespace

Value FinalChallenge::obstacle(const Value& run) {
  return Cycles::is_final(run) && Chapter3State::valid_completion(run)
             ? Value()
             : failure("final_unavailable", "fourth cycle and completed third chapter required");
}

Value FinalChallenge::start(const ContentDB& content, Value& run) {
  // Preparation is accepted too, so start can be repeated before the battle is decided. The battle
  // id is built from the run id and comes out the same each time.
  if (!Is::one_of(run["campaign"]["final_challenge"]["state"], {"ready", "preparation"})) {
    return failure("final_finished", "final battle is already finished");
  }
  if (content.get_definition("encounters", Cycles::FINAL_ENCOUNTER_ID).empty() ||
      content.get_definition("maps", Cycles::FINAL_MAP_ID).empty()) {
    return failure("final_content_missing", "formal final map or encounter is unavailable");
  }
  const Value chapter = run["chapter1"];
  // An exploration, event or level-up that is still open has to be finished first, because the
  // prince is moved to another map below.
  if (!chapter["exploration"].is_null() || !chapter["current_event"].is_null() ||
      !chapter["world_level_up"].is_null()) {
    return failure("finish the saved flow before the final battle");
  }
  run.set("campaign", "final_challenge", "state", "preparation");
  run.set("campaign", "final_challenge", "battle_id",
          "battle/" + run.text("run_id") + "/final-boss");
  run.set("chapter1", "location_id", Cycles::FINAL_MAP_ID);
  run.set("chapter1", "location_panel_open", false);
  return Object{{"ok", true}};
}

// Reads the battle id that start has written, so start has to come first. The run is not changed;
// the limit on health applies only to the units in the request.
Value FinalChallenge::request(const ContentDB& content, const Value& run) {
  const Value party = RuntimeBuildResolver::build_player_units(content, run["chapter1"]);
  if (!party.flag("ok")) return party;
  Value units = party["player_units"];
  for (size_t i = 0; i < units.size(); ++i) {
    const Value unit = units[i];
    const std::string& id = unit.text("stable_instance_id");
    // Units of other kinds, the prince among them, keep their health as it was built.
    if (party["participant_map"][id].text("kind") != "partner") continue;
    // Elsewhere his story may have given him more health than he has here.
    const int64_t most = content.get_definition("units", unit.text("unit_id")).integer("max_hp", 1);
    // With a max_hp of 40 in the definition, a partner at 55 enters with 40 and one at 25 keeps
    // 25.
    units.set(i, "current_hp", std::min(most, unit.integer("current_hp")));
  }
  return Object{{"ok", true},
                {"request", Object{{"battle_id", run["campaign"]["final_challenge"]["battle_id"]},
                                   {"encounter_id", Cycles::FINAL_ENCOUNTER_ID},
                                   {"player_units", units},
                                   {"flags", Object{}},
                                   {"battle_rules_version",
                                    BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION}}}};
}

bool FinalChallenge::is_settled(const Value& run) {
  // Both marks are required. They are written together in complete, so the state alone does not
  // count as an ended run.
  return Is::one_of(run["campaign"]["final_challenge"]["state"], {"completed", "defeated"}) &&
         run["phase7_terminal"].is_object();
}

Value FinalChallenge::complete(const ContentDB& content, Value& run) {
  const Value record = run["battle_in_progress"];
  // The record must be resolved and also belong to this run's final battle; a resolved record of
  // some other battle is refused.
  if (record.text("status") != "resolved" || !Cycles::final_record_matches(run, record)) {
    return failure("final_not_resolved", "resolved final battle required");
  }
  const Value verified = BattleRecords::_verify_resolved_record(record);
  if (!verified.flag("ok")) return verified;
  const Value result = record["result"];
  // Any other code means the simulation reached no decision. The run then stays unsettled.
  if (!Is::one_of(result["code"], {"victory", "defeat"})) {
    return failure("sim_failed", "final battle simulation did not complete");
  }
  const bool won = result.text("code") == "victory";
  Value terminal = RunEnding::terminal_record(content, record, result, 21, won);
  // This battle ends the run, so its terminal record shows no experience.
  terminal.set("xp_granted", 0);
  run.change("campaign", [&](Value& campaign) {
    campaign.set("final_challenge", "state", won ? "completed" : "defeated");
    campaign.set("final_challenge", "receipt",
                 Object{{"battle_id", record["battle_id"]},
                        {"result", result["code"]},
                        {"input_hash", record["input_hash"]},
                        {"event_hash", record["event_hash"]},
                        {"result_hash", record["result_hash"]}});
    // False after a defeat, although the run is settled in both cases.
    campaign.set("final_complete", won);
  });
  run.set("campaign", "cycle_ending",
          Object{{"kind", won ? "final_victory" : "final_defeat"},
                 {"cycle_number", Cycles::number(run)},
                 {"run_id", run["run_id"]},
                 {"source_result_hash", record["result_hash"]}});
  const int64_t most = run["chapter1"]["prince"].integer("max_hp");
  // Written after a defeat too, where the lower limit leaves him at least 1.
  run.set("chapter1", "prince", "current_hp", health_after(record["final_state"], most));
  run.set("phase7_terminal", terminal);
  run.set("battle_in_progress", nullptr);
  run.erase("phase7_terminal_pending");
  return Object{{"ok", true}};
}
