/*
 * Measures one battle in three ways: started through the session service, simulated alone, and
 * played back event by event. All three begin from the same morning and the same request. The last
 * two fight the battle once before their loop and take its record from the answer's document, so
 * the session's own work stays out of their figures.
 */
#include <benchmark/benchmark.h>

#include <memory>
#include <tuple>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/finish.h"
#include "services/battles/battle_playback_model.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/commands/battle_session_service.h"
#include "services/saves/testing/played.h"

namespace {

// Keeps nothing, so that only the battle itself is measured.
class NoSaves : public SaveService {
 protected:
  // Hands the state straight back as the saved document, which is where the benchmarks below can
  // find battle_in_progress.
  Task<Value> _save_serialized(std::string, Value state, std::string) override {
    co_return Object{{"ok", true}, {"document", state}};
  }
};

const ContentDB& content() {
  // Being static, this loads the content on the first call only, and it must come before the kept
  // object is read.
  static const Value errors = ChosenContent::use("content", true);
  return KeptObject<ContentDB>::get();
}

// The first morning, with enemies as they were authored.
Value first_morning() {
  Value run = played::run_on_day(1);
  run.erase("cycle_difficulty");
  return run;
}

// A battle of 120 events.
Value request(const Value& run) {
  const Value party = RuntimeBuildResolver::build_player_units(content(), run["chapter1"]);
  return Object{{"battle_id", "battle/bench"},
                {"encounter_id", "encounter_ch1_spar_archer"},
                {"player_units", party["player_units"]},
                {"flags", Object{}}};
}

Value fight(const Value& run, const Value& request) {
  // Saves, dice and session are new for each fight, and the dice are set from the run's streams,
  // so each round fights under the same conditions. The session holds plain pointers to the other
  // two, so it is made last and destroyed first.
  const auto saves = std::make_unique<NoSaves>();
  RngService rng;
  rng.import_state(run["rng_streams"]);
  const auto session = std::make_unique<BattleSessionService>(saves.get(), &content(), &rng);
  return finish(session->start_battle(request, run));
}

void fight_whole_session(benchmark::State& state) {
  const Value run = first_morning();
  const Value battle = request(run);
  Value answer;
  for (auto _ : state) answer = fight(run, battle);
  // Looks at the last answer only, which is kept outside the loop so that its events can be
  // counted too.
  if (!answer.flag("ok")) state.SkipWithError(answer.text("error").c_str());
  state.counters["events"] = static_cast<double>(answer["events"].size());
}
BENCHMARK(fight_whole_session);

void simulate_alone(benchmark::State& state) {
  const Value run = first_morning();
  const Value record = fight(run, request(run))["document"]["battle_in_progress"];
  for (auto _ : state)
    benchmark::DoNotOptimize(BattleSimulator::simulate(record["input_snapshot"]));
}
BENCHMARK(simulate_alone);

void replay_without_hashes(benchmark::State& state) {
  const Value run = first_morning();
  const Value record = fight(run, request(run))["document"]["battle_in_progress"];
  BattlePlaybackModel model;
  for (auto _ : state) {
    // A new model stands at 0, so the first round loads the record, and a finished one loads it
    // again. The clock is stopped meanwhile, which leaves only the single steps in the figure.
    if (model.is_complete() || model.get_cursor() == 0) {
      state.PauseTiming();
      std::ignore = model.load_resolved_record(record);
      state.ResumeTiming();
    }
    benchmark::DoNotOptimize(model.advance(false));
  }
}
BENCHMARK(replay_without_hashes);

}  // namespace
