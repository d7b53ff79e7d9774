/*
 * Measures what a large document costs to copy, hash, encode and parse. All the benchmarks use the
 * same generated run, built before their loops. Hashing is measured once on finished text and once
 * with the encoding included, so the two can be told apart.
 */
#include <benchmark/benchmark.h>

#include "core/canonical_json.h"
#include "core/sha256.h"

namespace {

// A run in the middle of the campaign: half a megabyte of rooms, battles and belongings.
Value large_run() {
  Value run = Object{{"run_id", "run-1"}, {"rooms", Value::array()}};
  // The numbers vary with i, so the rooms differ from one another, yet the document is the same
  // each time it is built.
  for (int i = 0; i < 2200; ++i) {
    run.push("rooms",
             Object{{"instance_id", "exploration/run-1/0001/floor-0002/room-" + std::to_string(i)},
                    {"definition_id", "room_ch1_goblin_camp_guard_post"},
                    {"visited", i % 3 == 0},
                    {"position", Object{{"row", i % 7}, {"column", i % 5}}},
                    {"rewards", Value::array({"gold", i * 31, "equipment_ch1_light_string_bow"})},
                    {"title", "哥布林的岗哨"}});
  }
  return run;
}

void copy_run(benchmark::State& state) {
  const Value run = large_run();
  for (auto _ : state) {
    Value copy = run;
    benchmark::DoNotOptimize(copy);
  }
}
BENCHMARK(copy_run);

void hash_text_alone(benchmark::State& state) {
  const std::string text = Json::write_canonical(large_run());
  for (auto _ : state) benchmark::DoNotOptimize(Sha256::hex(text));
  // Lets the library report bytes per second beside the time of a round.
  state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * text.size()));
}
BENCHMARK(hash_text_alone);

void encode_and_hash(benchmark::State& state) {
  const Value run = large_run();
  for (auto _ : state) benchmark::DoNotOptimize(CanonicalJson::sha256(run));
}
BENCHMARK(encode_and_hash);

void parse_and_verify(benchmark::State& state) {
  // The text is written with its checksum beforehand, so the loop measures only the way back from
  // text to document.
  const std::string text = CanonicalJson::with_checksum(large_run()).text("text");
  for (auto _ : state) benchmark::DoNotOptimize(CanonicalJson::parse_document(text));
}
BENCHMARK(parse_and_verify);

}  // namespace
