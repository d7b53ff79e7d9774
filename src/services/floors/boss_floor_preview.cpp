#include "services/floors/boss_floor_preview.h"

#include "core/faults.h"
#include "core/memo.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_queries.h"

namespace {

// Whether a floor is still the one whose hash it names. It is asked at every save of the run.
bool is_unchanged(const Value& graph) {
  static Memo<bool> known;
  return known.of(graph, [&] {
    return FloorQueries::_hash_graph(graph).text("hash") == graph.text("graph_hash");
  });
}

}  // namespace

// The floors right above the boss are the time for it.
bool BossFloorPreview::eligible(const Value& exploration) {
  const int64_t floor = exploration.integer("current_floor");
  return StaminaRules::enabled(exploration) && exploration.text("exploration_type") == "dungeon" &&
         (floor == 4 || floor == 5);
}

// Reads the floor that was made beforehand.
Value BossFloorPreview::graph(const Value& exploration) {
  return exploration["boss_floor_preview"]["graph"].as_object();
}

// Finds floors that are cut short or were changed since they were made.
void BossFloorPreview::validate(const Value& exploration, Value& errors) {
  const Faults faults(errors);
  const Value preview = exploration["boss_floor_preview"];
  if (!faults.require(preview.is_object(), "boss_floor_preview must be an object") ||
      preview.empty()) {
    return;
  }
  const Value graph = preview["graph"];
  const Value nodes = graph["nodes"];
  faults.require(preview["floor"] == 6 && graph.is_object(),
                 "boss_floor_preview has invalid floor or graph") &&
      faults.require(nodes.is_object() && !nodes.empty() && graph["edges"].is_array(),
                     "boss_floor_preview graph is incomplete") &&
      faults.require(is_unchanged(graph), "boss_floor_preview graph hash mismatch");
}
