/*
 * Puts a rule to work on the player's run as one unit of loading, changing and saving.
 * `change_run` is `take_step` with the screen's response added. `take_step` loads through
 * `_load_run` unless it is handed a run, and saves through `_save_document` when the rule has
 * changed something. Rules that draw are wrapped into plain ones, so both kinds take the same
 * path.
 */
#include "services/commands/run_commands.h"

#include <utility>

#include "core/busy.h"
#include "core/failure.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/commands/battle_session_service.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/economy/balance_revision_rules.h"

Task<Value> RunCommands::alone(std::string busy_message, Task<Value> command) {
  if (is_locked_) co_return failure("command_busy", busy_message);
  // Nothing waits between the test above and this line, so no second command can slip in. The
  // guard lives in the coroutine's frame and therefore covers the whole wait below.
  const Busy busy(&is_locked_);
  co_return co_await std::move(command);
}

Task<Value> RunCommands::change_run(Rule rule, Value run) {
  co_return answer_of(co_await take_step(std::move(rule), std::move(run)));
}

Task<Value> RunCommands::change_run(DrawingRule rule, Value run) {
  co_return answer_of(co_await take_step(std::move(rule), std::move(run)));
}

Value RunCommands::answer_of(Value step) const {
  if (!step.flag("ok")) return step;
  const Value response = _response(step["document"]);
  // Where the response and the step share a name, the response wins.
  for (const auto& [name, value] : response.members()) step.set(name, value);
  return step;
}

Task<Value> RunCommands::take_step(Rule rule, Value run) {
  if (run.is_null()) {
    const Value loaded = co_await _load_run();
    if (!loaded.flag("ok")) co_return loaded;
    run = loaded["document"];
  }
  // The rule works on `next`, while `run` stays as it was for the refusal and the comparison
  // below.
  Value next = run;
  Value answer = rule(next);
  if (!answer.flag("ok")) {
    // The screen must not take over what the rule had already changed.
    if (answer.has("document")) answer.set("document", run);
    co_return answer;
  }
  // The comparison is with the run after `prepare`, so what `prepare` alone has changed does not
  // cause a save.
  if (!next.same(run)) {
    const Value saved = co_await _save_document(next);
    if (!saved.flag("ok")) co_return saved;
    run = saved["document"];
  }
  answer.set("document", run);
  co_return answer;
}

Task<Value> RunCommands::take_step(DrawingRule rule, Value run) {
  // The streams are restored inside the wrapped rule because the run may not be loaded until
  // `take_step` runs.
  const auto with_streams = [rule = std::move(rule)](Value& run) {
    std::optional<RngService> rng = _rng_from_run(run);
    if (!rng) return failure("rng_restore", "saved RNG checkpoint is invalid", run);
    const Value answer = rule(run, *rng);
    const Value streams = rng->export_state();
    // Written only when they have moved: a rule that draws nothing must leave the run untouched,
    // or it would be saved for nothing.
    if (streams != run["rng_streams"]) run.set("rng_streams", streams);
    return answer;
  };
  return take_step(Rule(with_streams), std::move(run));
}

Task<Value> RunCommands::_load_run() {
  if (!save_service_ || !content_ || !content_->is_loaded()) {
    co_return failure("dependency_unavailable", "SaveService and loaded ContentDB are required");
  }
  const Value loaded = co_await save_service_->load("run");
  if (!loaded.flag("ok")) co_return loaded;
  const Value opened = open_run(loaded["document"]);
  co_return opened.flag("ok") ? prepare(opened["document"]) : opened;
}

// {ok, document}: the run by the rules of today. A battle that is under way goes on by those it has
// begun with.
Value RunCommands::prepare(Value run) const {
  const bool fights = !run["battle_in_progress"].is_null() ||
                      !run["chapter1"]["exploration"].text("active_battle_session_id").empty();
  if (!fights) {
    BalanceRevisionRules::migrate_time(run);
    const Value healthy =
        RuntimeBuildResolver::apply_equipment_health_rule(*content_, run["chapter1"]);
    if (!healthy.flag("ok")) return healthy;
    if (!healthy["chapter1"].same(run["chapter1"])) run.set("chapter1", healthy["chapter1"]);
  }
  ActionGateRules::sync_milestone_lock(run);
  return Object{{"ok", true}, {"document", run}};
}

Task<Value> RunCommands::_save_document(Value run) {
  ActionGateRules::sync_milestone_lock(run);
  // Read from the whole run beforehand, since the change below sees only the chapter.
  const Value domain = ChapterContext::domain(run);
  run.change("chapter1",
             [&](Value& chapter) { InteractionFeedback::seal(chapter, *content_, domain); });
  co_return co_await save_service_->save("run", run);
}

Task<Value> RunCommands::fight_battle(Value run, Value request) {
  std::optional<RngService> rng = _rng_from_run(run);
  if (!rng) co_return failure("rng_restore", "saved RNG checkpoint is invalid", run);
  // The session holds the address of `rng`, a local of this coroutine. The battle must be awaited
  // here, as returning its task would end the generator first.
  BattleSessionService session(save_service_, content_, &*rng);
  co_return co_await (request.is_null() ? session.recover(run)
                                        : session.start_battle(request, run));
}

std::optional<RngService> RunCommands::_rng_from_run(const Value& run) {
  RngService rng;
  if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) return std::nullopt;
  return rng;
}

Value RunCommands::with(Value answer, std::initializer_list<Member> members) {
  if (answer.flag("ok")) answer.set_all(members);
  return answer;
}
