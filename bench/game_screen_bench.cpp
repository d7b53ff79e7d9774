/*
 * Measures frames of the real game screen without a window: opening pages, showing a battle and
 * resting on the map. Screen sets up the host, the services and the stage, and its show_frame
 * moves time on and draws only if the stage asks for it. Slowest times single rounds and reports
 * the worst of them as counters when it is destroyed.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <tuple>
#include <utility>
#include <vector>

#include "core/disk_files.h"
#include "core/host.h"
#include "core/loop.h"
#include "core/memory_files.h"
#include "engine/control/stage.h"
#include "ui_dev/gallery/sample_game.h"

namespace {

constexpr Vec2 kSize{1080, 1920};
constexpr double kFrame = 0.016;
#ifdef __EMSCRIPTEN__
constexpr char kResources[] = "/resources";
#else
constexpr char kResources[] = "build/native/resources";
#endif

// The game at one of its sample moments, drawn as far as the graphics card.
struct Screen {
  explicit Screen(const char* moment) {
    host().resources = &resources;
    host().user_files = &files;
    auto services = SamplePage::at(moment);
    enrich(services->run);
    // Taken out before the services are moved into the screen, since they cannot be reached
    // through this pointer afterwards.
    const ScreenState state = services->state;
    stage.change_scene(std::make_unique<GameScreen>(std::move(services), state));
    // 60 frames of 16 ms, almost a second of the game, so that what happens on opening is not
    // measured.
    for (int i = 0; i < 60; ++i) show_frame();
  }
  ~Screen() { host().resources = before; }

  GameView& game() { return static_cast<GameScreen&>(*stage.scene()).view(); }

  // A prince who has learned and found much.
  static void enrich(Value& run) {
    const ContentDB& content = SampleServices().content();
    Value artifacts = Value::array();
    for (const Value& artifact : content.get_definitions("artifacts"))
      artifacts.push(artifact["id"]);
    run.set("chapter1", "inventory", "artifact_ids", artifacts);
    for (const Value& upgrade : content.get_definitions("upgrades")) {
      run.set("chapter1", "prince", "upgrade_levels", upgrade.text("id"), 1);
    }
  }

  void show_frame() {
    // Time moves on even if nothing is drawn, so animations and waiting tasks keep going. Only
    // frames that were really drawn are counted below.
    loop().advance(kFrame);
    if (!stage.needs_drawing()) return;
    canvas.clear(1);
    stage.draw(canvas);
    ++drawn;
  }

  // Remembered while the members are set up, before the constructor's body puts its own resources
  // in the host. Those die with this object, so the destructor has to put the old ones back.
  const Files* const before = host().resources;
  DiskFiles resources{kResources};
  MemoryFiles files;
  Stage stage{kSize};
  Canvas canvas;
  int drawn = 0;
};

// Notes the slow rounds, since a player sees those: the slowest, and what one in a hundred takes.
class Slowest {
 public:
  explicit Slowest(benchmark::State& state) : state_(state) {}
  ~Slowest() {
    // At least one round must have been timed. Of 200 sorted rounds, index 198 is the one in a
    // hundred, the second slowest; up to 100 rounds it is the same as the slowest.
    std::ranges::sort(rounds_);
    state_.counters["slowest"] = rounds_.back();
    state_.counters["one_in_100"] = rounds_[rounds_.size() * 99 / 100];
  }

  template <class Round>
  void time(const Round& round) {
    const auto start = std::chrono::steady_clock::now();
    round();
    const std::chrono::duration<double, std::milli> spent =
        std::chrono::steady_clock::now() - start;
    rounds_.push_back(spent.count());
  }

 private:
  benchmark::State& state_;
  std::vector<double> rounds_;
};

// From a press that opens another page until that page is worked out.
void open_page(benchmark::State& state, const char* page, const char* tab) {
  Screen screen("map");
  Slowest slowest(state);
  // Chosen before the page is opened, so that the first frame already shows this tab.
  screen.game().state.character_tab = tab;
  for (auto _ : state) {
    slowest.time([&] {
      screen.game().turn_to(page);
      screen.show_frame();
    });
    // Going back and the 30 frames that follow, about half a second of the game, are kept out of
    // the figure. Each round thus begins from a map at rest.
    state.PauseTiming();
    screen.game().turn_to("");
    for (int i = 0; i < 30; ++i) screen.show_frame();
    state.ResumeTiming();
  }
}
BENCHMARK_CAPTURE(open_page, state, "character", "状态")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, upgrades, "character", "被动")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, artifacts, "character", "魔具")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, journal, "journal", "")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, next_day, "next_day", "")->Unit(benchmark::kMillisecond);

// A frame of a battle at its fastest, which begins again before it is over.
void show_battle(benchmark::State& state) {
  constexpr int64_t kLastStep = 8;
  Screen screen("battle_party");
  BattlePlaybackModel& battle = screen.game().replay.playback;
  const int64_t end = battle.playback_status().integer("event_count") - kLastStep;
  Slowest slowest(state);
  for (auto _ : state) {
    // With 120 events the battle starts over once the cursor reaches 112, so the end is not among
    // the measured frames.
    if (battle.get_cursor() >= end) std::ignore = battle.restart();
    // Set in each round, so that it also holds after a restart.
    std::ignore = battle.set_speed(6);
    slowest.time([&] { screen.show_frame(); });
  }
}
BENCHMARK(show_battle)->Unit(benchmark::kMillisecond);

void rest_on_the_map(benchmark::State& state) {
  Screen screen("map");
  // Another 1.6 seconds of the game let the map come to rest. The count then starts from 0 and
  // tells how many of the measured frames still had to be drawn.
  for (int i = 0; i < 100; ++i) screen.show_frame();
  screen.drawn = 0;
  for (auto _ : state) screen.show_frame();
  state.counters["drawn"] = screen.drawn;
}
BENCHMARK(rest_on_the_map)->Unit(benchmark::kMillisecond);

}  // namespace
