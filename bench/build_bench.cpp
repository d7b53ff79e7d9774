#include <benchmark/benchmark.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/world/chapter1_state.h"

namespace {

constexpr char kSeed[] = "0123456789abcdeffedcba9876543210";
constexpr char kEncounter[] = "encounter_ch1_goblin_queue";

// Run from the top of the sources, where our content lies.
const ContentDB& content() {
  static const Value errors = ChosenContent::use("content", true);
  return KeptObject<ContentDB>::get();
}

// A prince who wears, has learned and owns everything that fits him.
Value laden_prince() {
  Value chapter = Chapter1State::create();
  for (const Value& item : content().get_definitions("equipment")) {
    chapter.set("prince", "equipment", item.text("equipment_slot"), item["id"]);
  }
  for (const Value& upgrade : content().get_definitions("upgrades")) {
    const std::string& kind = upgrade.text("source_kind");
    if (kind == "level_upgrade") {
      chapter.set("prince", "upgrade_levels", upgrade.text("id"), upgrade["max_level"]);
    } else if (kind == "endpoint_passive") {
      chapter.push("prince", "endpoint_passive_ids", upgrade["id"]);
    } else if (kind == "demon_blessing") {
      chapter.push("prince", "demon_blessing_ids", upgrade["id"]);
    }
  }
  for (const Value& artifact : content().get_definitions("artifacts")) {
    if (artifact.text("acquisition_status") == "available") {
      chapter.push("inventory", "artifact_ids", artifact["id"]);
    }
  }
  return chapter;
}

Value build(const Value& chapter) {
  const Value party = RuntimeBuildResolver::build_player_units(content(), chapter);
  const Value request = Object{{"battle_id", "battle/run-a1/0001"},
                               {"encounter_id", kEncounter},
                               {"player_units", party["player_units"]},
                               {"flags", Object{}}};
  RngService rng(kSeed);
  return BattleInputBuilder::build(content(), request, rng)["battle_input"];
}

void resolve_laden_prince(benchmark::State& state) {
  const Value chapter = laden_prince();
  for (auto _ : state) {
    benchmark::DoNotOptimize(RuntimeBuildResolver::resolve_prince(content(), chapter));
  }
  const Value profile = RuntimeBuildResolver::resolve_prince(content(), chapter);
  state.counters["modifiers"] = static_cast<double>(profile["profile"]["modifiers"].size());
}
BENCHMARK(resolve_laden_prince);

void simulate_battle(benchmark::State& state) {
  const Value input = build(Chapter1State::create());
  for (auto _ : state) benchmark::DoNotOptimize(BattleSimulator::simulate(input));
  state.counters["events"] =
      static_cast<double>(BattleSimulator::simulate(input)["events"].size());
}
BENCHMARK(simulate_battle);

// All that a battle costs a run, the saves aside.
void build_simulate_and_record_battle(benchmark::State& state) {
  const Value chapter = Chapter1State::create();
  const Value run = Object{{"run_seed", kSeed}, {"rng_rules_version", 1}};
  for (auto _ : state) {
    const Value input = build(chapter);
    const Value prepared = BattleRecords::_make_prepared_record(input, run);
    benchmark::DoNotOptimize(
        BattleRecords::_make_resolved_record(prepared, BattleSimulator::simulate(input)));
  }
}
BENCHMARK(build_simulate_and_record_battle);

}  // namespace
