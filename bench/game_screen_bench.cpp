#include <benchmark/benchmark.h>

#include <utility>

#include "core/disk_files.h"
#include "core/host.h"
#include "core/loop.h"
#include "core/memory_files.h"
#include "engine/control/stage.h"
#include "ui_dev/gallery/sample_game.h"

namespace {

constexpr Vec2 kSize{1080, 1920};
constexpr double kFrame = 0.016;

// The game at one of its sample moments, drawn as far as the graphics card.
struct Screen {
  explicit Screen(const char* moment) {
    host().resources = &resources;
    host().user_files = &files;
    auto services = SamplePage::at(moment);
    enrich(services->run);
    const ScreenState state = services->state;
    stage.change_scene(std::make_unique<GameScreen>(std::move(services), state));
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
    loop().advance(kFrame);
    if (!stage.needs_drawing()) return;
    canvas.clear(1);
    stage.draw(canvas);
    ++drawn;
  }

  const Files* const before = host().resources;
  DiskFiles resources{"build/native/resources"};
  MemoryFiles files;
  Stage stage{kSize};
  Canvas canvas;
  int drawn = 0;
};

// From a press that opens another page until that page is worked out.
void open_page(benchmark::State& state, const char* page) {
  Screen screen("map");
  for (auto _ : state) {
    screen.game().turn_to(page);
    screen.show_frame();
    state.PauseTiming();
    screen.game().turn_to("");
    for (int i = 0; i < 30; ++i) screen.show_frame();
    state.ResumeTiming();
  }
}
BENCHMARK_CAPTURE(open_page, character, "character")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, journal, "journal")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, next_day, "next_day")->Unit(benchmark::kMillisecond);

// A frame of a battle at its fastest.
void show_battle(benchmark::State& state) {
  Screen screen("battle");
  for (auto _ : state) {
    screen.game().replay.playback.set_speed(6);
    screen.show_frame();
    if (!screen.game().replay.playback.is_complete()) continue;
    state.PauseTiming();
    screen.game().redraw();
    screen.game().replay.playback.restart();
    screen.game().replay.settling = false;
    state.ResumeTiming();
  }
}
BENCHMARK(show_battle)->Unit(benchmark::kMillisecond);

void rest_on_the_map(benchmark::State& state) {
  Screen screen("map");
  for (int i = 0; i < 100; ++i) screen.show_frame();
  screen.drawn = 0;
  for (auto _ : state) screen.show_frame();
  state.counters["drawn"] = screen.drawn;
}
BENCHMARK(rest_on_the_map)->Unit(benchmark::kMillisecond);

}  // namespace
