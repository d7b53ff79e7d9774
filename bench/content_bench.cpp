#include <benchmark/benchmark.h>

#include "core/host.h"
#include "core/json.h"
#include "services/content/content_db.h"
#include "services/content/content_files.h"

namespace {

// What loading the content costs at least: reading and parsing its files.
void read_content(benchmark::State& state) {
  for (auto _ : state) {
    benchmark::DoNotOptimize(ContentFiles::read(*host().resources, ContentDB::DEFAULT_ROOT));
  }
}
BENCHMARK(read_content);

void load_content(benchmark::State& state) {
  for (auto _ : state) {
    ContentDB content;
    if (!content.load_from_root().flag("ok")) state.SkipWithError("the content is refused");
  }
}
BENCHMARK(load_content);

}  // namespace
