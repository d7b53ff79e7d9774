/*
 * Brings the final battle from its start to the end of the run. `start` and `recover` both run
 * `fight`, `complete` runs `settle`, and all three pass through `alone`, which lets one of them
 * work at a time on a storage root. The service keeps no progress of its own: `fight` and `settle`
 * read the run anew through `open_run`, and `snapshot` only looks at it.
 */
#include "services/commands/final_challenge_service.h"

#include <map>
#include <utility>

#include "core/busy.h"
#include "core/failure.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/commands/battle_session_service.h"
#include "services/milestones/final_challenge.h"

Task<Value> FinalChallengeService::snapshot() {
  if (!saves_) co_return failure("final challenge save unavailable");
  const Value loaded = co_await saves_->load("run");
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  co_return Object{{"ok", true},
                   {"document", run},
                   {"chapter1", run["chapter1"]},
                   {"model", Object{{"available", CycleProgressionRules::is_final(run)},
                                    {"state", run["campaign"]["final_challenge"].text("state")},
                                    {"cycle_number", CycleProgressionRules::number(run)},
                                    {"map_id", CycleProgressionRules::FINAL_MAP_ID},
                                    {"encounter_id", CycleProgressionRules::FINAL_ENCOUNTER_ID}}}};
}

Task<Value> FinalChallengeService::alone(Task<Value> command) {
  // Both pointers are checked here because `fight` and `settle` use them without a check.
  if (!saves_ || !content_) co_return failure("final challenge dependencies unavailable");
  // Several services may work on one profile.
  static std::map<std::string, bool> busy_roots;
  // A std::map leaves its entries in place when others are added, so this reference holds while
  // the command is suspended. A root seen for the first time starts as false.
  bool& is_busy = busy_roots[saves_->storage_root];
  if (is_busy) co_return failure("command_busy", "final challenge command is running");
  // Needs a name, since a temporary would be gone before the command below is awaited.
  const Busy busy(&is_busy);
  co_return co_await std::move(command);
}

Task<Value> FinalChallengeService::open_run() {
  const Value loaded = co_await saves_->load("run");
  if (!loaded.flag("ok")) co_return loaded;
  const Value obstacle = FinalChallenge::obstacle(loaded["document"]);
  co_return obstacle.is_null() ? loaded : obstacle;
}

Task<Value> FinalChallengeService::fight() {
  const Value opened = co_await open_run();
  if (!opened.flag("ok")) co_return opened;
  Value run = opened["document"];
  RngService rng;
  // A damaged checkpoint leaves streams without a seed, and no battle can be built then.
  rng.import_state(run["rng_streams"]);
  // The session gets a pointer to `rng`, a local of this coroutine. Awaiting the session before
  // returning keeps both alive until the battle has its answer.
  BattleSessionService session(saves_, content_, &rng);
  const Value record = run["battle_in_progress"];
  if (!record.is_null()) {
    // A record that belongs to another battle is refused. One that matches is recovered, and the
    // start below is skipped.
    if (!CycleProgressionRules::final_record_matches(run, record)) {
      co_return failure("final battle identity mismatch");
    }
    co_return co_await session.recover(run);
  }
  const Value begun = FinalChallenge::start(*content_, run);
  if (!begun.flag("ok")) co_return begun;
  // Where it was interrupted right after this, nothing has changed.
  if (run != opened["document"]) {
    const Value saved = co_await saves_->save("run", run);
    if (!saved.flag("ok")) co_return saved;
    // Goes on with the document that the save answered, so that the request is built from the run
    // as stored.
    run = saved["document"];
  }
  const Value asked = FinalChallenge::request(*content_, run);
  if (!asked.flag("ok")) co_return asked;
  co_return co_await session.start_battle(asked["request"], run);
}

Task<Value> FinalChallengeService::settle() {
  const Value opened = co_await open_run();
  if (!opened.flag("ok")) co_return opened;
  Value run = opened["document"];
  // A second `complete` ends here and saves nothing, so the run is not ended twice.
  if (FinalChallenge::is_settled(run)) {
    co_return Object{
        {"ok", true}, {"duplicate", true}, {"document", run}, {"chapter1", run["chapter1"]}};
  }
  const Value completed = FinalChallenge::complete(*content_, run);
  if (!completed.flag("ok")) co_return completed;
  Value saved = co_await saves_->save("run", run);
  if (saved.flag("ok")) saved.set("chapter1", saved["document"]["chapter1"]);
  co_return saved;
}

const std::vector<ServiceCommand<FinalChallengeService>>& FinalChallengeService::commands() {
  static const auto& kCommands = *new std::vector<ServiceCommand<FinalChallengeService>>{
      {"snapshot", &FinalChallengeService::snapshot},
      {"start", &FinalChallengeService::start},
      {"recover", &FinalChallengeService::recover},
      {"complete", &FinalChallengeService::complete},
  };
  return kCommands;
}
