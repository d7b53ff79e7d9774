/*
 * Measures the simulator on the whole battles from the test cases, and beside it the bare hashing
 * of the texts that belong to them. Both read the cases from disk before their loops. One round
 * covers all the battles, so the two times can be compared directly.
 */
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "core/json.h"
#include "core/sha256.h"
#include "sim/battle/battle_simulator.h"

namespace {

// The inputs of the whole battles among the test cases, found from the project's folder.
std::vector<Value> given_battles() {
  std::vector<Value> inputs;
  // With this the iterator reports a missing folder here instead of throwing, and the list stays
  // empty.
  std::error_code missing;
  for (const auto& entry :
       std::filesystem::directory_iterator("tests/cases/battle/whole", missing)) {
    std::ifstream file(entry.path(), std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    // A file holds a list of tests, and the battle's input is the first argument of each.
    for (const Value& test : Json::parse(text, Json::Numbers::kExact).value) {
      inputs.push_back(test["args"][0]);
    }
  }
  return inputs;
}

void simulate_given_battles(benchmark::State& state) {
  const std::vector<Value> inputs = given_battles();
  for (auto _ : state) {
    for (const Value& input : inputs) benchmark::DoNotOptimize(BattleSimulator::simulate(input));
  }
  // Counts battles rather than rounds, so the library can report battles per second.
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * inputs.size()));
}
BENCHMARK(simulate_given_battles);

// Only the hashing of the same texts: what the battles themselves are measured by.
void hash_given_battles(benchmark::State& state) {
  std::vector<std::string> texts;
  for (const Value& input : given_battles()) {
    const Value answer = BattleSimulator::simulate(input);
    // Four texts for each battle: the input, then three parts of the answer. They are written out
    // here so that the loop only hashes.
    texts.push_back(Json::write_canonical(input));
    for (const char* part : {"events", "final_state", "result"}) {
      texts.push_back(Json::write_canonical(answer[part]));
    }
  }
  for (auto _ : state) {
    for (const std::string& text : texts) benchmark::DoNotOptimize(Sha256::hex(text));
  }
}
BENCHMARK(hash_given_battles);

}  // namespace
