#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

// Measures in the browser what the library of this name measures natively, with as much of its
// vocabulary as our benchmarks use.
namespace benchmark {

enum TimeUnit { kMillisecond };

// The clock of one benchmark, which repeats its loop until it has seen enough.
class State {
 public:
  struct [[maybe_unused]] Round {};
  struct Rounds {
    State* state;
    bool operator!=(const Rounds&) const { return state->needs_more(); }
    void operator++() const {}
    Round operator*() const { return {}; }
  };
  Rounds begin();
  Rounds end() { return {this}; }

  void PauseTiming();
  void ResumeTiming();

  double milliseconds_a_round() const { return spent_ / rounds_; }

  std::map<std::string, double> counters;

 private:
  bool needs_more();

  double started_ = 0;
  double spent_ = 0;
  int rounds_ = -1;
};

// A benchmark by its name, in the list of all.
struct Benchmark {
  static std::vector<Benchmark>& all();
  static Benchmark* add(const char* name, std::function<void(State&)> run);
  Benchmark* Unit(TimeUnit) { return this; }

  std::string name;
  std::function<void(State&)> run;
};

}  // namespace benchmark

#define BENCHMARK(function)                                  \
  [[maybe_unused]] static auto* const function##_benchmark = \
      benchmark::Benchmark::add(#function, function)
#define BENCHMARK_CAPTURE(function, name, ...)                                                   \
  [[maybe_unused]] static auto* const function##_##name##_benchmark = benchmark::Benchmark::add( \
      #function "/" #name, [](benchmark::State& state) { function(state, __VA_ARGS__); })
