/*
 * Generates the boss floor ahead of time and keeps it in the exploration under boss_floor_preview.
 * The work is done on a separate value that already stands at the boss floor's entry, so special
 * rooms are scheduled and installed for that floor while the real position stays as it was. Only
 * the finished graph and one disguise roll are carried back. An empty preview means that none has
 * been made yet, which both the making and the validation rely on.
 */
#include "services/floors/boss_floor_preview.h"

#include "core/faults.h"
#include "core/memo.h"
#include "services/documents/exploration_state.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_graph_generator.h"
#include "services/floors/floor_queries.h"
#include "services/floors/special_room_installation.h"
#include "services/rooms/special_room_rules.h"

namespace {

constexpr int64_t kFloor = ExplorationState::BOSS_FLOOR_INDEX;

// The expedition as if it stood at the entry of that floor.
Value arrived(Value exploration, const Value& graph) {
  const Value entry = graph["entry_node_id"];
  const Value only_entry = Value::array({entry});
  exploration.set_all({{"current_floor", kFloor},
                       {"current_floor_graph", graph},
                       {"entry_node_id", entry},
                       {"exit_node_id", graph["exit_node_id"]},
                       {"current_room_instance_id", entry},
                       {"discovered_node_ids", only_entry},
                       {"cleared_node_ids", only_entry},
                       {"resolved_node_ids", only_entry},
                       {"hidden_room", HiddenRoomRules::empty()}});
  // The node's own status has to agree with the lists above, which already count the entry as
  // cleared and resolved.
  exploration.set("current_floor_graph", "nodes", entry.as_text(), "status", "safe");
  return exploration;
}

// Whether a floor is still the one whose hash it names. It is asked at every save of the run.
bool is_unchanged(const Value& graph) {
  // The memo is static and so outlives the call: a graph that it still knows is not hashed again.
  static Memo<bool> known;
  return known.of(graph, [&] {
    return FloorQueries::_hash_graph(graph).text("hash") == graph.text("graph_hash");
  });
}

}  // namespace

// The floors right above the boss are the time for it.
bool BossFloorPreview::eligible(const Value& exploration) {
  const int64_t floor = exploration.integer("current_floor");
  // Two floors qualify, so floor 5 is a second chance for an expedition that has no preview from
  // floor 4.
  return StaminaRules::enabled(exploration) && exploration.text("exploration_type") == "dungeon" &&
         (floor == 4 || floor == 5);
}

// What happens on the floors between never changes it, since it is made from its own streams.
Value BossFloorPreview::freeze(const ContentDB& content, RngService& rng, Value& chapter,
                               Value& exploration, const Value& request) {
  // Calling again does no harm: with a preview made on floor 4, the call on floor 5 ends here and
  // leaves it as it is.
  if (!eligible(exploration) || !exploration["boss_floor_preview"].empty()) {
    return Object{{"ok", true}};
  }
  Value ahead = request;
  // These entries belong to the floor that was just made. Left in place, its required rooms, boon
  // and overrides would be asked of the boss floor too.
  ahead.set_all({{"floor_index", kFloor},
                 {"minimum_combat_rooms", 0},
                 {"minimum_recovery_rooms", 0},
                 {"survivor_boon_due", false},
                 {"special_overrides", Value::array()}});
  const Value generated = FloorGraphGenerator::generate(content, rng, ahead);
  // Each failure returns before the preview is written, so it stays empty and a later call on an
  // eligible floor tries again.
  if (!generated.flag("ok")) return generated;
  Value there = arrived(exploration, generated["graph"]);
  const Value scheduled = SpecialRoomRules::ensure_floor(content, rng, there);
  if (!scheduled.flag("ok")) return scheduled;
  // The chapter is the real one, unlike the exploration passed here, so what the installation
  // notes in it remains.
  const Value installed = SpecialRoomInstallation::install_floor(content, rng, chapter, there);
  if (!installed.flag("ok")) return installed;
  // The graph is taken from the prepared exploration and not from the generator's answer, so that
  // it includes the special rooms. The roll's key is written out and doesn't follow kFloor; a
  // change of the boss floor's index must reach both.
  exploration.set(
      "boss_floor_preview",
      Object{{"floor", kFloor},
             {"graph", there["current_floor_graph"]},
             {"disguise_roll", there["special_rooms"]["disguise_rolls"]["6"].as_object()}});
  return Object{{"ok", true}};
}

Value BossFloorPreview::graph(const Value& exploration) {
  return exploration["boss_floor_preview"]["graph"].as_object();
}

// Finds floors that are cut short or were changed since they were made.
void BossFloorPreview::validate(const Value& exploration, Value& errors) {
  const Faults faults(errors);
  const Value preview = exploration["boss_floor_preview"];
  // An empty object passes, but a value of another type is a fault.
  if (!faults.require(preview.is_object(), "boss_floor_preview must be an object") ||
      preview.empty()) {
    return;
  }
  const Value graph = preview["graph"];
  const Value nodes = graph["nodes"];
  // The checks are chained, so the first that fails ends them: at most one fault is added here,
  // and only a graph with nodes and edges gets hashed.
  faults.require(preview["floor"] == kFloor && graph.is_object(),
                 "boss_floor_preview has invalid floor or graph") &&
      faults.require(nodes.is_object() && !nodes.empty() && graph["edges"].is_array(),
                     "boss_floor_preview graph is incomplete") &&
      faults.require(is_unchanged(graph), "boss_floor_preview graph hash mismatch");
}
