/*
 * Measures how long it takes to resolve a prince who carries as much as the content offers. The
 * chapter is filled once from the content's own definitions, so the work grows as content is
 * added. Only resolve_prince runs in the timed loop.
 */
#include <benchmark/benchmark.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/chapter1_state.h"

namespace {

// Run from the top of the sources, where our content lies.
const ContentDB& content() {
  static const Value errors = ChosenContent::use("content", true);
  return KeptObject<ContentDB>::get();
}

// A prince who wears, has learned and owns everything that fits him.
Value laden_prince() {
  Value chapter = Chapter1State::create();
  for (const Value& item : content().get_definitions("equipment")) {
    // A slot holds one item, so a later definition for the same slot replaces the earlier one.
    chapter.set("prince", "equipment", item.text("equipment_slot"), item["id"]);
  }
  for (const Value& upgrade : content().get_definitions("upgrades")) {
    // Upgrades of another kind than these three are passed over.
    const std::string& kind = upgrade.text("source_kind");
    if (kind == "level_upgrade") {
      chapter.set("prince", "upgrade_levels", upgrade.text("id"), upgrade["max_level"]);
    } else if (kind == "endpoint_passive") {
      chapter.push("prince", "endpoint_passive_ids", upgrade["id"]);
    } else if (kind == "demon_blessing") {
      chapter.push("prince", "demon_blessing_ids", upgrade["id"]);
    }
  }
  for (const Value& artifact : content().get_definitions("artifacts")) {
    // Artifacts that cannot be acquired are left out.
    if (artifact.text("acquisition_status") == "available") {
      chapter.push("inventory", "artifact_ids", artifact["id"]);
    }
  }
  return chapter;
}

void resolve_laden_prince(benchmark::State& state) {
  const Value chapter = laden_prince();
  for (auto _ : state) {
    benchmark::DoNotOptimize(RuntimeBuildResolver::resolve_prince(content(), chapter));
  }
  // Resolved once more outside the loop, just to report how many modifiers the measured work had
  // to deal with.
  const Value profile = RuntimeBuildResolver::resolve_prince(content(), chapter);
  state.counters["modifiers"] = static_cast<double>(profile["profile"]["modifiers"].size());
}
BENCHMARK(resolve_laden_prince);

}  // namespace
