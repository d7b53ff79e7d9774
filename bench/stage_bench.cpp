#include <benchmark/benchmark.h>

#include <utility>

#include "core/disk_files.h"
#include "core/host.h"
#include "core/loop.h"
#include "engine/control/stage.h"
#include "engine/gallery/gallery.h"

namespace {

// A window's frame without the window: the picture is worked out if there is a new one.
void show_frame(Stage& stage, Canvas& canvas) {
  loop().advance(0.016);
  if (!stage.needs_drawing()) return;
  canvas.clear(1);
  stage.draw(canvas);
}

// Reads the font, since letters are most of a page's work.
void load_font() {
  const DiskFiles resources("build/native/resources");
  const Files* const before = std::exchange(host().resources, &resources);
  Theme::plain();
  host().resources = before;
}

// The gallery with its page of three hundred controls.
struct Page {
  Page() {
    load_font();
    gallery.open(Gallery::page_count() - 1);
    show_frame(stage, canvas);
  }

  Stage stage;
  Gallery& gallery = stage.add<Gallery>();
  Canvas canvas;
};

void build_page(benchmark::State& state) {
  for (auto _ : state) Page page;
}
BENCHMARK(build_page);

void show_unchanged_page(benchmark::State& state) {
  Page page;
  for (auto _ : state) show_frame(page.stage, page.canvas);
}
BENCHMARK(show_unchanged_page);

void show_page_with_animation(benchmark::State& state) {
  Page page;
  page.gallery.animate().to(kShift, {0, 9}, 1).to(kShift, {}, 1).forever();
  for (auto _ : state) show_frame(page.stage, page.canvas);
}
BENCHMARK(show_page_with_animation);

}  // namespace
