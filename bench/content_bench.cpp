/*
 * Measures loading the content in full beside merely reading and parsing it, so that the
 * difference shows what the loader adds.
 */
#include <benchmark/benchmark.h>

#include "core/host.h"
#include "core/json.h"
#include "services/content/content_db.h"
#include "services/content/content_files.h"
#include "services/content_checks/content_loader.h"

namespace {

// What loading the content costs at least: reading and parsing its files.
void read_content(benchmark::State& state) {
  for (auto _ : state) {
    benchmark::DoNotOptimize(ContentFiles::read(*host().resources, ContentLoader::DEFAULT_ROOT));
  }
}
BENCHMARK(read_content);

void load_content(benchmark::State& state) {
  for (auto _ : state) {
    // A new database for each round, so that none starts with content already in it.
    ContentDB content;
    if (!ContentLoader::load_from_root(content).flag("ok"))
      state.SkipWithError("the content is refused");
  }
}
BENCHMARK(load_content);

}  // namespace
