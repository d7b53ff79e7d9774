/*
 * Measures generating a dungeon floor, beside a yardstick of encoding and hashing a finished floor
 * twice. Both use the same seed, request and content, so they deal with the same floor. The
 * content comes from the tests' fixtures, and its rooms are given longer options before the first
 * floor is made.
 */
#include <benchmark/benchmark.h>

#include <tuple>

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

// What the player may do in a room, about as long as in the game's own.
Value option(const char* id) {
  // Success and failure share these two effects, which keeps the option long without writing them
  // twice.
  const Value effects = Value::array({Object{{"type", "gain_gold"}, {"amount", 12}},
                                      Object{{"type", "lose_hp_bp"}, {"amount", 1000}}});
  return Object{{"id", id},
                {"text_id", "text_room_ch1_goblin_store_open_carefully"},
                {"check_type", "dexterity"},
                {"check_difficulty", 12},
                {"battle_encounter_id", ""},
                {"time_cost", 0},
                {"success_effects", effects},
                {"failure_effects", effects},
                {"victory_effects", Value::array()},
                {"defeat_effects", Value::array()},
                {"success_text_id", "text_room_ch1_goblin_store_open_carefully_success"},
                {"failure_text_id", "text_room_ch1_goblin_store_open_carefully_failure"}};
}

ContentDB& load_content() {
  // Run from the top of the sources, where the tests' content lies.
  std::ignore = ChosenContent::use("tests/fixtures/floors", true);
  ContentDB& content = KeptObject<ContentDB>::get();
  // The rooms are changed in an exported copy, which is then loaded back in place of the old
  // content. This way each room gets two full options, whatever the fixtures gave it.
  Value bundle = content.export_bundle();
  const size_t rooms = content.get_definitions("rooms").size();
  for (size_t i = 0; i < rooms; ++i) {
    bundle.set("catalogs", "rooms", "definitions", i, "options",
               Value::array({option("open_carefully"), option("break_open")}));
  }
  // Loaded without checks, since the options are made up here only for their length.
  content.load_unchecked(bundle);
  return content;
}

const ContentDB& content() {
  // Static, so the content is prepared once, on the first call. In a benchmark's loop that first
  // call falls into the first round.
  static const ContentDB& content = load_content();
  return content;
}

void generate_floor(benchmark::State& state) {
  const Value request = third_floor();
  for (auto _ : state) {
    // Generating draws from the dice, so each round needs new ones from the same seed to make the
    // same floor again.
    RngService rng(kSeed);
    benchmark::DoNotOptimize(FloorGraphGenerator::generate(content(), rng, request));
  }
}
BENCHMARK(generate_floor);

// What a floor must never take longer than.
void encode_and_hash_floor_twice(benchmark::State& state) {
  RngService rng(kSeed);
  // The floor is generated before the loop, so that only the encoding and hashing count.
  const Value graph = FloorGraphGenerator::generate(content(), rng, third_floor())["graph"];
  for (auto _ : state) {
    benchmark::DoNotOptimize(CanonicalJson::sha256(graph));
    benchmark::DoNotOptimize(CanonicalJson::sha256(graph));
  }
}
BENCHMARK(encode_and_hash_floor_twice);

}  // namespace
