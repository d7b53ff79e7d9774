/*
 * Gives the kobold one plain battle room on the main path of a third-chapter dungeon floor. The
 * candidate rooms come from the floor graph, DragonQuestRules picks among them, and the outcome
 * goes back into the chapter's flags, the exploration and the random streams.
 */
#include "services/exploration/kobold_room.h"

#include "core/failure.h"
#include "services/documents/chapter_context.h"
#include "services/floors/floor_queries.h"
#include "services/stories/dragon_quest_rules.h"

namespace {

// Whether a room is a battle that no other story needs.
bool is_free(const Value& room) {
  const Value definition = room["definition_snapshot"];
  return room.text("room_kind") == "combat" && !room.flag("hidden_room") &&
         definition.text("special_kind").empty() && definition.text("special_room_kind").empty() &&
         definition.text("chapter3_dialogue_root").empty() && !definition.flag("once_per_run");
}

// The ids keep the order of the main path. Entry and exit are left out whatever they hold, and an
// empty list is handed to the plan as it is.
Value eligible_rooms(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  Value ids = Value::array();
  for (const Value& id : graph["main_path_node_ids"]) {
    if (id != exploration["entry_node_id"] && id != exploration["exit_node_id"] &&
        is_free(graph["nodes"][id.as_text()])) {
      ids.push(id);
    }
  }
  return ids;
}

}  // namespace

Value KoboldRoom::install_floor(Value& chapter, Value& exploration, RngService& rng,
                                const std::string& run_id) {
  // Set before the checks, so that expeditions of other chapters and kinds get it too.
  exploration.set("source_run_id", run_id);
  if (ChapterContext::chapter_for_state(chapter) != 3 ||
      exploration.text("exploration_type") != "dungeon") {
    return Object{{"ok", true}};
  }
  const Value plan = DragonQuestRules::plan_kobold(
      chapter, run_id, rng, exploration.text("exploration_id"),
      exploration.integer("current_floor", 1), eligible_rooms(exploration));
  if (!plan.flag("ok")) return plan;
  // Taken over even if no kobold appears, so that later draws go on from where the plan ended.
  if (rng.import_state(plan["rng_after"]) != RngService::Status::kOk) {
    return failure("dragon floor RNG restore failed");
  }
  // Comes before the check on `spawned`, because the plan's flags also count on a floor without
  // him.
  chapter.set("flags", plan["chapter1"]["flags"]);
  if (!plan.flag("spawned")) return Object{{"ok", true}};
  exploration.change("current_floor_graph", "nodes", plan.text("selected_room_id"),
                     [&](Value& room) {
                       room.set("encounter_id", DragonQuestRules::KOBOLD);
                       room.set("dragon_floor_key", plan["floor_key"]);
                     });
  // The room was changed inside the graph, so the hash made before no longer fits it and has to be
  // replaced last.
  const Value hashed = FloorQueries::_hash_graph(exploration["current_floor_graph"]);
  if (!hashed.flag("ok")) return hashed;
  exploration.set("current_floor_graph", "graph_hash", hashed["hash"]);
  return Object{{"ok", true}};
}
