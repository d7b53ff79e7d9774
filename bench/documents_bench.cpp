/*
 * Measures checking and signing of the largest documents a player has: a run deep in an
 * expedition, and a profile whose journal holds such a run. Both validation benchmarks change one
 * number before each round, while the canonical check and the signing use a run that stays as it
 * is. Building the documents is never part of the measured time.
 */
#include <benchmark/benchmark.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/canonical_json.h"
#include "services/campaign/campaign_transition.h"
#include "services/saves/testing/played.h"
#include "services/state_checks/state_validator.h"

namespace {

// A run on the last floor of an expedition, with everything that came before.
Value large_run() {
  // Must come before the kept content is read below, and happens only once however many benchmarks
  // build a run.
  static const Value errors = ChosenContent::use("tests/fixtures/floors", true);
  Value run = played::with_expedition(played::with_pursuer("victory", 7),
                                      KeptObject<ContentDB>::get(), "dungeon_ch1_goblin_camp", 6);
  for (int i = 0; i < 60; ++i) {
    // The same id serves as the key in the history, the instance and the dice context, so the
    // entry agrees with its own key. The 60 entries differ only in this id and in arrival_counter.
    const std::string id = "event/" + std::to_string(i);
    run.set(
        "chapter1", "event_history", id,
        Object{{"schema_version", 1},
               {"instance_id", id},
               {"event_id", "event_ch1_hungry_child"},
               {"location_id", "map_ch1_refugee_settlement"},
               {"status", "resolved"},
               {"interaction_type", "side_quest"},
               {"chain_id", ""},
               {"selected_option_id", "give_gold"},
               {"battle_id", ""},
               {"rng_context_id", id},
               {"day", 3},
               {"arrival_counter", i},
               {"chain_step", 0},
               {"once_per_run", true},
               {"options",
                Value::array({Object{{"id", "give_gold"}, {"time_cost", 0}, {"gold_cost", 5}}})},
               {"context", Object{}},
               {"check_record", nullptr},
               {"outcome", "success"}});
  }
  return run;
}

// What every command of a player costs: the run has changed since it was last examined.
void validate_changed_run(benchmark::State& state) {
  Value run = large_run();
  int64_t gold = 0;
  for (auto _ : state) {
    // A new amount in each round, 1, 2, 3 and so on, so the validator never sees the same run
    // twice.
    run.set("chapter1", "gold", ++gold);
    if (!StateValidator::validate("run", run).flag("ok")) state.SkipWithError("the run is refused");
  }
  // Encoded after the loop, so that the size can be reported without being measured.
  state.counters["bytes"] = static_cast<double>(CanonicalJson::encode(run).text("text").size());
}
BENCHMARK(validate_changed_run);

// A profile with a journal that keeps the run twice; only its balance has changed.
void validate_changed_profile(benchmark::State& state) {
  const Value run = large_run();
  Value meta = played::profile_of(run);
  // The journal is made from the very run that the profile was made from, so the two belong
  // together.
  meta.set("cycle", "campaign_transition", CampaignTransition::lock_result(run, 7)["journal"]);
  int64_t balance = 0;
  for (auto _ : state) {
    // Only this number differs between rounds; the runs inside the journal stay untouched.
    meta.set("cycle", "balance", ++balance);
    if (!StateValidator::validate("meta", meta).flag("ok")) {
      state.SkipWithError("the profile is refused");
    }
  }
}
BENCHMARK(validate_changed_profile);

void check_canonical_run(benchmark::State& state) {
  const Value run = large_run();
  for (auto _ : state) benchmark::DoNotOptimize(CanonicalJson::validate_value(run));
}
BENCHMARK(check_canonical_run);

void sign_run(benchmark::State& state) {
  const Value run = large_run();
  for (auto _ : state) benchmark::DoNotOptimize(CanonicalJson::with_checksum(run, true));
}
BENCHMARK(sign_run);

}  // namespace
