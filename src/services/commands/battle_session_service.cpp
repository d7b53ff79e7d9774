/*
 * Takes a battle through the states a run can hold: none, `prepared` with its input, and
 * `resolved` with its outcome. `start_battle` opens the run, has `prepare` build and check the
 * input, and saves it before `resolve` fights; `recover` enters at whichever state it finds, and
 * `acknowledge` clears a resolved battle. That state lives in the run's `battle_in_progress` and
 * not in this object, so a step that fails leaves the last saved state to go on from. Failures are
 * answers that name their step, and each caller passes them up unchanged.
 */
#include "services/commands/battle_session_service.h"

#include <utility>

#include "core/failure.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/text/player_text.h"

namespace {

constexpr char kSkillNotReady[] = "text_code_service_battle_session_service_64ea617081e9";

// What the save service could not do for a step of the battle.
Value failed_storage(const char* step, const Value& cause) {
  // The service's own error is preferred; without one the step speaks for itself, as in "load_run
  // failed".
  Value failed = step_failure(step, cause.text_or("error", std::string(step) + " failed"));
  if (cause.is_object()) failed.set("cause", cause);
  return failed;
}

// Nothing can be done without somebody who saves.
Value no_save_service() {
  return step_failure("save_service_unavailable", "SaveService load/save is required");
}

// The run holds something else where its battle should be.
Value no_record() {
  return step_failure("invalid_battle_record", "battle_in_progress is not an object");
}

// Answers that the run has no battle.
Value idle(const Value& run) {
  return Object{{"ok", true}, {"status", "idle"}, {"document", run}};
}

// `event_hash` and `event_sequence_hash` both carry the record's one event hash. `recovered` is
// true only where `recover` finds the battle already resolved; one that it still has to fight goes
// through `resolve` and answers false.
Value outcome(const Value& record, bool recovered, const Value& run) {
  return Object{{"ok", true},
                {"status", "resolved"},
                {"recovered", recovered},
                {"battle_id", record["battle_id"]},
                {"events", record["events"]},
                {"event_hash", record["event_hash"]},
                {"event_sequence_hash", record["event_hash"]},
                {"final_state", record["final_state"]},
                {"final_state_hash", record["final_state_hash"]},
                {"result", record["result"]},
                {"result_hash", record["result_hash"]},
                {"document", run}};
}

// Whether a battle that could not be finished asks for the state before it. That is an outcome too,
// and is kept like a victory or a defeat.
bool is_safe_failure(const Value& response) {
  const Value result = response["result"];
  // A missing `grant_rewards` counts as true, so the simulator has to deny rewards outright. With
  // only the code and `restore_prebattle_snapshot` set, the answer is an ordinary failure and
  // `fight` makes no record of it.
  return result.text("code") == "simulation_failed" && result.flag("restore_prebattle_snapshot") &&
         !result.flag("grant_rewards", true);
}

}  // namespace

BattleSessionService::BattleSessionService(SaveService* save_service, const ContentDB* content,
                                           RngService* rng, Builder builder, Simulator simulator) {
  configure(save_service, content, rng, std::move(builder), std::move(simulator));
}

// Replaces all five at once: a call that leaves out the builder and the simulator puts the default
// ones back. Null pointers are accepted here and answered as failures by the calls that need them.
void BattleSessionService::configure(SaveService* save_service, const ContentDB* content,
                                     RngService* rng, Builder builder, Simulator simulator) {
  save_service_ = save_service;
  content_ = content;
  rng_ = rng;
  builder_ = std::move(builder);
  simulator_ = std::move(simulator);
}

Task<Value> BattleSessionService::start_battle(Value request, Value run_state) {
  // These tests come first because `prepare` dereferences the content and the random streams
  // without asking again.
  if (!save_service_) co_return no_save_service();
  if (!content_) co_return step_failure("content_db_unavailable", "ContentDB is required");
  if (!rng_) co_return step_failure("rng_service_unavailable", "RngService is required");
  const Value opened = co_await open_run(run_state);
  if (!opened.flag("ok")) co_return opened;
  const Value prepared = prepare(request, opened["document"]);
  if (!prepared.flag("ok")) co_return prepared;
  const Value saved = co_await save_run(prepared["run"], "persist_prepared");
  if (!saved.flag("ok")) co_return saved;
  // Goes on with the run as the save service has answered it, not with the one handed in, so the
  // second save builds on what is stored.
  co_return co_await resolve(saved["document"]);
}

Task<Value> BattleSessionService::recover(Value run_state) {
  if (!save_service_) co_return no_save_service();
  const Value opened = co_await open_run(run_state);
  if (!opened.flag("ok")) co_return opened;
  const Value run = opened["document"];
  const Value record = run["battle_in_progress"];
  if (record.is_null()) co_return idle(run);
  if (!record.is_object()) co_return no_record();
  // A resolved battle is not fought again. Its record is verified and answered as it stands, and
  // nothing is saved.
  if (record.text("status") == "resolved") {
    const Value verified = _verify_resolved_record(record);
    co_return verified.flag("ok") ? outcome(record, true, run) : verified;
  }
  if (record.text("status") != "prepared") {
    co_return step_failure("invalid_battle_record",
                           "battle status is neither prepared nor resolved");
  }
  co_return co_await resolve(run);
}

Task<Value> BattleSessionService::acknowledge(std::string expected_battle_id) {
  if (!save_service_) co_return no_save_service();
  // An empty run makes `open_run` load, so the saved run is the one that loses its battle.
  const Value opened = co_await open_run({});
  if (!opened.flag("ok")) co_return opened;
  Value run = opened["document"];
  const Value record = run["battle_in_progress"];
  // A repeated acknowledgement ends here: after the first was saved there is no battle left, and
  // that is no failure.
  if (record.is_null()) co_return idle(run);
  if (!record.is_object()) co_return no_record();
  // An empty ID matches whatever battle the run holds.
  if (!expected_battle_id.empty() && record.text("battle_id") != expected_battle_id) {
    co_return step_failure("battle_id_mismatch",
                           "active battle does not match the expected battle ID");
  }
  if (record.text("status") != "resolved") {
    co_return step_failure("battle_not_resolved",
                           "a prepared battle must be recovered before acknowledgement");
  }
  // Verified before it is cleared, so a record that does not pass stays in the run.
  const Value verified = _verify_resolved_record(record);
  if (!verified.flag("ok")) co_return verified;
  run.set("battle_in_progress", nullptr);
  const Value saved = co_await save_run(run, "persist_acknowledgement");
  if (!saved.flag("ok")) co_return saved;
  co_return Object{{"ok", true},
                   {"status", "acknowledged"},
                   {"battle_id", record["battle_id"]},
                   {"document", saved["document"]}};
}

// {ok, document}: the run that was given, or the saved one.
Task<Value> BattleSessionService::open_run(Value run_state) {
  // Emptiness is the sign that no run was given.
  if (!run_state.empty()) co_return Object{{"ok", true}, {"document", run_state}};
  const Value loaded = co_await save_service_->load("run");
  co_return loaded.flag("ok") ? loaded : failed_storage("load_run", loaded);
}

// {ok, document}: the run as it was saved.
Task<Value> BattleSessionService::save_run(Value run, const char* step) {
  // `step` is kept as a bare pointer across the wait, so it must outlive the task, as a string
  // literal does.
  const Value saved = co_await save_service_->save("run", run);
  co_return saved.flag("ok") ? saved : failed_storage(step, saved);
}

// {ok, run}: the run with the battle in it, ready to be saved and fought.
Value BattleSessionService::prepare(const Value& request, Value run) {
  // `run` is this method's own copy: whatever is refused below leaves the caller's run as it was.
  if (!run["battle_in_progress"].is_null()) {
    return step_failure("battle_already_in_progress",
                        "acknowledge or recover the current battle first");
  }
  if (!builder_) {
    return step_failure("builder_unavailable", "BattleInputBuilder.build is unavailable");
  }
  const Value built =
      builder_(*content_, CycleProgressionRules::scale_request(request, run, *content_), *rng_);
  if (!built.flag("ok")) {
    return step_failure("input_build", built.text_or("error", "battle input build failed"));
  }
  if (!built["battle_input"].is_object() || built["battle_input"].empty()) {
    return step_failure("input_build", "BattleInputBuilder did not return battle_input");
  }
  // Normalized before anything judges it, so the value that is validated and accepted is the very
  // one that goes into the record and is fought later.
  const Value battle_input = _normalize_battle_input(built["battle_input"]);
  const Value valid = _validate_input_snapshot(battle_input, run);
  if (!valid.flag("ok")) return valid;
  const std::string& skill = request.text("expedition_skill_id");
  // A request without a skill passes. One that names a skill must name the one that the run's
  // exploration has prepared.
  if (!skill.empty() &&
      skill != ExpeditionSkillRules::prepared_id(run["chapter1"]["exploration"])) {
    return step_failure("expedition_skill_unavailable", PlayerText::text(kSkillNotReady));
  }
  // A saved battle that nobody can fight would stand in the way of all others.
  const Value accepted = BattleSimulator::accept(battle_input);
  if (!accepted.flag("ok")) return step_failure("simulation", accepted.text("error"));

  run.set("battle_rules_version", battle_input["battle_rules_version"]);
  run.set("battle_in_progress", _make_prepared_record(battle_input, run));
  // Exported after the builder has had the streams, so the saved run does not hand out again what
  // the input has already drawn.
  run.set("rng_streams", rng_->export_state());
  return Object{{"ok", true}, {"run", run}};
}

// Fights the prepared battle of a run and saves how it ended.
Task<Value> BattleSessionService::resolve(Value run) {
  // Nothing is saved until the end, so any failure before that leaves the stored battle `prepared`
  // and `recover` can fight it again.
  const Value fought = fight(run["battle_in_progress"]);
  if (!fought.flag("ok")) co_return fought;
  const Value record = fought["record"];
  run.set("battle_in_progress", record);
  // The record is kept twice: under `battle_in_progress`, which `acknowledge` empties, and here by
  // its battle ID, which `acknowledge` does not touch.
  run.set("generated_results", "battles", record.text("battle_id"), record);
  compact_archive(run);
  // Charges are counted on a copy of the chapter, which goes back into the run only if something
  // was used.
  Value chapter = run["chapter1"];
  if (apply_passive_charge_usage(chapter, record)) run.set("chapter1", chapter);
  // `rng_` may be null here, since `recover` does not ask for it.
  if (!_apply_rng_end_to_run(run, record, rng_)) {
    co_return step_failure("rng_checkpoint",
                           "could not merge the final battle RNG state into RunState");
  }
  const Value saved = co_await save_run(run, "persist_resolved");
  co_return saved.flag("ok") ? outcome(record, false, saved["document"]) : saved;
}

// {ok, record}: the resolved record of a prepared one.
Value BattleSessionService::fight(const Value& prepared) const {
  if (prepared.text("status") != "prepared") {
    return step_failure("invalid_battle_record", "a prepared battle record is required");
  }
  // Asked before fighting, because other rules could give another battle from the same input.
  if (!has_supported_rules(prepared)) {
    return step_failure("unsupported_battle_rules",
                        "prepared battle requires an unavailable rules version");
  }
  if (!simulator_) {
    return step_failure("simulator_unavailable",
                        "BattleSimulator.simulate is unavailable; prepared battle remains saved");
  }
  const Value response = simulator_(prepared["input_snapshot"]);
  if (!response.is_object()) {
    return step_failure("simulation", "battle simulator did not return a result object");
  }
  // A failure that asks for the state before the battle passes with `ok` false and gets a resolved
  // record. Any other is refused, and the battle stays prepared.
  if (!response.flag("ok") && !is_safe_failure(response)) {
    const std::string error = response["result"].text_or("error", "battle simulation failed");
    return step_failure("simulation", response.text_or("error", error));
  }
  return _make_resolved_record(prepared, response);
}
