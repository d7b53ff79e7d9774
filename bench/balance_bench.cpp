/*
 * Measures the balance suite at two depths, the simulator by itself and one whole sample. Both
 * share a suite that is loaded and resolved on first use. The simulator's inputs are all built
 * before its clock runs, while _run_sample does its building inside the timed loop.
 */
#include <benchmark/benchmark.h>

#include <tuple>

#include "lab/balance/balance_sample.h"
#include "lab/balance/phase3_balance_runner.h"
#include "lab/balance/phase3_build_resolver.h"
#include "services/builds/battle_input_builder.h"
#include "services/content_checks/content_loader.h"
#include "sim/battle/battle_simulator.h"

namespace {

struct Suite {
  ContentDB content;
  Value bundle;

  Suite() {
    // The content has to be filled first, since resolve_bundle works from it.
    std::ignore = ContentLoader::load_from_root(content);
    const Value read = Phase3BalanceRunner::load_bundle();
    bundle = Phase3BuildResolver::resolve_bundle(content, read["bundle"])["bundle"];
  }
};

const Suite& suite() {
  static const Suite loaded;
  return loaded;
}

// The battles of the balance suite and nothing around them; each build in its turn.
void simulate_pursuer(benchmark::State& state) {
  Value inputs = Value::array();
  for (const Value& build : suite().bundle["builds"]) {
    for (int i = 0; i < 25; ++i) {
      RngService rng(BalanceSample::_derive_seed("bench", build.text("build_id"), i));
      const Value request = Object{{"battle_id", "battle/bench/" + std::to_string(i)},
                                   {"encounter_id", suite().bundle["encounter_id"]},
                                   {"player_units", build["player_units"]},
                                   {"flags", Object{}}};
      inputs.push(BattleInputBuilder::build(suite().content, request, rng)["battle_input"]);
    }
  }
  size_t next = 0;
  for (auto _ : state) {
    // The inputs lie build by build, 25 each, so rounds 0 to 24 fight with the first build and
    // round 25 begins the second. After the last input the first comes again.
    const Value simulation = BattleSimulator::simulate(inputs[next++ % inputs.size()]);
    if (!simulation.flag("ok")) state.SkipWithError("the battle is refused");
  }
}
BENCHMARK(simulate_pursuer);

// One sample: the battle built, fought twice, proven and counted. At most four times as long as its
// two simulations.
void balance_sample(benchmark::State& state) {
  const Value builds = suite().bundle["builds"];
  int64_t next = 0;
  for (auto _ : state) {
    // The build changes with each round and the sample number with every fourth: round 9 takes
    // build 1 and sample 2, round 100 is back at build 0 and sample 0. The bundle must hold at
    // least four builds.
    const Value sample = BalanceSample::_run_sample(suite().content, suite().bundle,
                                                    builds[next % 4], next / 4 % 25, true);
    if (!sample.flag("valid")) state.SkipWithError("the sample is not valid");
    ++next;
  }
}
BENCHMARK(balance_sample);

}  // namespace
