#include <benchmark/benchmark.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/canonical_json.h"
#include "services/floors/floor_graph_generator.h"

namespace {

constexpr char kSeed[] = "0123456789abcdeffedcba9876543210";

Value third_floor() {
  return Object{{"exploration_id", "exploration/run-a1/0003"},
                {"exploration_type", "dungeon"},
                {"dungeon_id", "dungeon_ch1_goblin_camp"},
                {"floor_index", 3},
                {"strength_stage", 0},
                {"preboss_elite_count", 0},
                {"generation_strategy_version", 3},
                {"exit_point_chance", 0.5}};
}

// Run from the top of the sources, where the tests' content lies.
const ContentDB& content() {
  static const Value errors = ChosenContent::use("tests/fixtures/floors", true);
  return KeptObject<ContentDB>::get();
}

void generate_floor(benchmark::State& state) {
  const Value request = third_floor();
  for (auto _ : state) {
    RngService rng(kSeed);
    benchmark::DoNotOptimize(FloorGraphGenerator::generate(content(), rng, request));
  }
}
BENCHMARK(generate_floor);

// What a floor must never take longer than.
void encode_and_hash_floor_twice(benchmark::State& state) {
  RngService rng(kSeed);
  const Value graph = FloorGraphGenerator::generate(content(), rng, third_floor())["graph"];
  for (auto _ : state) {
    benchmark::DoNotOptimize(CanonicalJson::sha256(graph));
    benchmark::DoNotOptimize(CanonicalJson::sha256(graph));
  }
}
BENCHMARK(encode_and_hash_floor_twice);

}  // namespace
