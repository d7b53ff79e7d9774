/*
 * Runs each registered benchmark in turn and prints its average round. The benchmarks enter the
 * list before main begins, and each gets a State of its own.
 */
#include <emscripten.h>

#include <cstdio>

#include "benchmark/benchmark.h"
#include "game/outside_world.h"

namespace benchmark {

State::Rounds State::begin() {
  started_ = emscripten_get_now();
  return {this};
}

void State::PauseTiming() {
  spent_ += emscripten_get_now() - started_;
}

void State::ResumeTiming() {
  started_ = emscripten_get_now();
}

// Ends after two seconds of what is measured.
bool State::needs_more() {
  // Asked before each round, so the count starts at -1 and becomes 0 at the first question. With
  // rounds of 800 ms the loop ends at 2400 ms with a count of 3.
  constexpr double kEnough = 2000;
  PauseTiming();
  ResumeTiming();
  ++rounds_;
  return spent_ < kEnough;
}

std::vector<Benchmark>& Benchmark::all() {
  // Made on first use, since other files add to it while their statics are set up, in no fixed
  // order.
  static std::vector<Benchmark> list;
  return list;
}

Benchmark* Benchmark::add(const char* name, std::function<void(State&)> run) {
  all().push_back({name, std::move(run)});
  // Good only until the next add, which may move the list.
  return &all().back();
}

}  // namespace benchmark

// Writes to the page's console how long everything takes.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  for (const benchmark::Benchmark& one : benchmark::Benchmark::all()) {
    benchmark::State state;
    one.run(state);
    std::printf("%-28s %7.3f ms", one.name.c_str(), state.milliseconds_a_round());
    for (const auto& [name, value] : state.counters) std::printf("  %s=%g", name.c_str(), value);
    std::printf("\n");
  }
  std::printf("That is all.\n");
}
