#include "services/diagnostics/phase2_diagnostics_controller.h"

#include <algorithm>
#include <initializer_list>

#include "core/text_format.h"
#include "services/battles/battle_playback_model.h"
#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/content_checks/content_loader.h"
#include "services/diagnostics/battle_coverage.h"
#include "services/diagnostics/content_faults.h"
#include "services/documents/fighters.h"
#include "services/saves/state_factory.h"
#include "sim/battle/battle_simulator.h"
#include "sim/battle/simulation_check.h"

using TextFormat::concat;

namespace {

using Fighters::cell;

// The battle that never changes: the prince with a partner and a hireling against the first
// pursuer.
Value battle_request() {
  const Value prince = Object{
      {"stable_instance_id", Fighters::kPrince},
      {"unit_id", "unit_ch1_prince"},
      {"position", cell("middle", "center")},
      {"current_hp", 500},
      {"stat_overrides", Object{{"max_hp", 500}, {"attack", 12}, {"defense", 15}, {"might", 8}}},
      {"skill_ids", Value::array({"skill_ch1_prince_summon_hound", "skill_ch1_prince_lacerate",
                                  "skill_ch1_prince_deflect_counter"})}};
  const Value hearn = Object{{"stable_instance_id", "player_hearn_001"},
                             {"unit_id", "unit_ch1_partner_hearn"},
                             {"position", cell("back", "left")}};
  const Value swordsman = Object{{"stable_instance_id", "player_swordsman_001"},
                                 {"unit_id", "unit_ch1_hireling_swordsman"},
                                 {"position", cell("front", "center")}};
  return Object{{"battle_id", Phase2DiagnosticsController::BATTLE_ID},
                {"encounter_id", Phase2DiagnosticsController::ENCOUNTER_ID},
                {"flags", Object{{"first_pursuer_prepared", false}}},
                {"player_units", Value::array({prince, hearn, swordsman})}};
}

// Why a fight proves nothing; "" when it was fought and every hash is true.
std::string fault_of(const Value& input, const Value& simulation) {
  if (!simulation.flag("ok")) {
    for (const Value& told : {simulation, simulation["result"]}) {
      if (!told.text("error").empty()) return told.text("error");
    }
    return "battle did not resolve";
  }
  const std::string hash = SimulationCheck::wrong_hash(input, simulation);
  return hash.empty() ? "" : hash + " verification failed";
}

// What somebody sees who replays a battle at some speed: the events as they come, and the picture
// in which they end.
Value replay(const Value& record, int64_t speed) {
  BattlePlaybackModel playback;
  if (!playback.load_resolved_record(record).flag("ok") || !playback.set_speed(speed).flag("ok")) {
    return {};
  }
  Value seen = Value::array();
  while (!playback.is_complete()) {
    for (const Value& event : playback.advance(false)["raw_events"]) {
      seen.push(Object{{"index", event["index"]}, {"type", event["type"]}});
    }
  }
  seen.push(playback.deterministic_hash());
  return seen;
}

// Whether a battle shows the same at 1× and at 6×.
bool is_alike_at_all_speeds(const Value& input, const Value& simulation) {
  const Value run = Object{{"run_seed", Phase2DiagnosticsController::FIXED_DIAGNOSTIC_SEED},
                           {"rng_rules_version", RngService::RNG_RULES_VERSION}};
  const Value prepared = BattleRecords::_make_prepared_record(input, run);
  const Value record = BattleRecords::_make_resolved_record(prepared, simulation)["record"];
  const Value slow = replay(record, 1);
  return !slow.is_null() && slow == replay(record, 6);
}

// Fights a battle twice and notes in the model what that has shown.
void check_battle(const Value& input, Value& model, Value& errors) {
  const Value first = BattleSimulator::simulate(input);
  const Value second = BattleSimulator::simulate(input);
  const std::string first_fault = fault_of(input, first);
  const std::string second_fault = fault_of(input, second);
  const bool agree = SimulationCheck::agree(first, second);
  const bool speeds_agree = is_alike_at_all_speeds(input, first);
  if (!first_fault.empty()) errors.push("SIMULATION · " + first_fault);
  if (!second_fault.empty()) errors.push("REPLAY · " + second_fault);
  if (!agree) errors.push("REPLAY · identical input produced different hashes");
  if (!speeds_agree) errors.push("REPLAY · 1× and 6× playback projections differ");

  const Value shown = BattleCoverage::of(input["teams"], first["events"]);
  for (const char* proof : {"formation", "intent", "status", "summon", "boss_phase"}) {
    if (shown.flag(proof)) continue;
    errors.push(concat({"COVERAGE · ", proof, " proof is missing from the diagnostic replay"}));
  }

  const Value metrics = first["metrics"];
  Value battle = Object{{"ok", first_fault.empty()},
                        {"battle_id", first["battle_id"]},
                        {"winner", first["result"]["winner"]},
                        {"outcome", first["result"]["code"]},
                        {"event_count", first["events"].size()},
                        {"action_opportunities", metrics.integer("action_opportunities")},
                        {"rng_draws", metrics.integer("rng_draws_consumed", -1)},
                        {"events", first["events"]},
                        {"formation_lines", BattleCoverage::formation_lines(input["teams"])}};
  for (const char* hash : {"input_hash", "event_hash", "final_state_hash", "result_hash"}) {
    battle.set(hash, first[hash]);
  }
  model.set("battle", battle);
  model.set("coverage", shown);
  model.set("replay",
            Object{{"ok", first_fault.empty() && second_fault.empty() && agree && speeds_agree},
                   {"event_hash_match", agree},
                   {"speed_projection_match", speeds_agree}});
}

// {ok: false, status, error}: where the way through a saved run ended.
Value interrupted(const char* status, const Value& answer, const char* otherwise) {
  return Object{{"ok", false}, {"status", status}, {"error", answer.text_or("error", otherwise)}};
}

}  // namespace

Task<Value> Phase2DiagnosticsController::run() {
  Value model = Object{{"battle", Object{}},
                       {"replay", Object{{"ok", false}}},
                       {"coverage", Object{}},
                       {"recovery", Object{{"ok", false}, {"status", "not checked"}}}};
  Value errors = content_faults(ContentLoader::load_from_root(content_, CONTENT_ROOT));
  if (errors.empty()) {
    const Value request = battle_request();
    RngService rng(FIXED_DIAGNOSTIC_SEED);
    const Value built = BattleInputBuilder::build(content_, request, rng);
    if (built.flag("ok")) {
      check_battle(built["battle_input"], model, errors);
      model.set("recovery", co_await check_recovery(request));
      if (!model["recovery"].flag("ok")) {
        errors.push("RECOVERY · " + model["recovery"].text("error"));
      }
    } else {
      errors.push("INPUT · " + built.text_or("error", "battle input build failed"));
    }
  }
  model.set("status", errors.empty() ? "PASS" : "FAIL");
  model.set("errors", errors);
  co_return model;
}

// Fights the battle in a run that is saved, and takes it up again from there.
Task<Value> Phase2DiagnosticsController::check_recovery(Value request) {
  rng_ = RngService(FIXED_DIAGNOSTIC_SEED);
  const Value run = StateFactory::create_run_state(
      RUN_ID, content_.get_content_version(), content_.get_content_hash(), rng_.get_run_seed(),
      RngService::RNG_RULES_VERSION, rng_.export_state());
  const Value saved = co_await save_service_.save("run", run);
  if (!saved.flag("ok")) co_return interrupted("initial save failed", saved, "save failed");

  session_.configure(&save_service_, &content_, &rng_);
  const Value fought = co_await session_.start_battle(request, saved["document"]);
  if (!fought.flag("ok")) co_return interrupted("resolve failed", fought, "session failed");
  const Value recovered = co_await session_.recover();
  if (!recovered.flag("ok")) co_return interrupted("recovery failed", recovered, "recovery failed");

  const bool same =
      recovered.flag("recovered") &&
      std::ranges::all_of(
          std::initializer_list<const char*>{"event_hash", "final_state_hash", "result_hash"},
          [&](const char* hash) { return fought[hash] == recovered[hash]; });
  co_return Object{{"ok", same},
                   {"status", same ? "resolved replay verified" : "resolved hash mismatch"},
                   {"event_hash", recovered["event_hash"]},
                   {"error", same ? "" : "persisted hashes changed during recovery"}};
}
