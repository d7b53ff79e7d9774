/*
 * Makes the next floor of an expedition and places the prince at its entry. arrive builds a
 * request from the run, takes the prepared boss floor or generates a graph, then counts its rooms,
 * resets the state of the floor, furnishes it and adds choices that must be answered first. It
 * works on local copies of chapter and exploration and stores them in the run at the very end, so
 * a failed step leaves the run untouched. The order matters, because later steps read what earlier
 * ones wrote and draw from the same rng.
 */
#include "services/exploration/floor_arrival.h"

#include <algorithm>

#include "core/failure.h"
#include "core/log.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/encounter_scaling.h"
#include "services/documents/chapter_context.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/documents/exploration_state.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/kobold_room.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/stamina_supplies.h"
#include "services/exploration/story_rooms.h"
#include "services/floors/boss_floor_preview.h"
#include "services/floors/floor_graph_generator.h"
#include "services/floors/hidden_room_plan.h"
#include "services/floors/special_room_installation.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/special_room_rules.h"
#include "services/text/player_text.h"

namespace {

constexpr int64_t kBossFloor = ExplorationState::BOSS_FLOOR_INDEX;
constexpr char kSurvivor[] = "survivor_first_room_boon_dungeon_id";

bool is_dungeon(const Value& exploration) {
  return exploration.text("exploration_type") == "dungeon";
}

// The rooms that an expedition will not see again.
Value visited_once(const Value& exploration) {
  constexpr std::string_view kOnce = "room_once/";
  Value ids = Value::array();
  for (const auto& [flag, value] : exploration["effect_flags"].members()) {
    // A flag room_once/r1 that is true yields r1; a flag that was set to false does not exclude
    // its room.
    if (flag.starts_with(kOnce) && value.as_bool()) ids.push(flag.substr(kOnce.size()));
  }
  // Sorted so that the request does not depend on the order in which the flags are kept.
  SortedIds::sort(ids);
  return ids;
}

// Counts what a dungeon may have only so many of above its boss.
void count_rooms(const Value& graph, Value& exploration) {
  const int64_t floor = exploration.integer("current_floor", 1);
  // The boss floor and expeditions that are not dungeons do not add to these counts.
  if (!is_dungeon(exploration) || floor >= kBossFloor) return;
  int64_t elites = exploration.integer("preboss_elite_rooms_generated");
  for (const auto& [id, room] : graph["nodes"].members()) {
    // The condition adds one at most, so a room that is elite and also has the flag is counted
    // once.
    elites += room.text("room_kind") == "elite" ||
              room["definition_snapshot"].flag("counts_toward_elite_cap");
  }
  exploration.set("preboss_elite_rooms_generated", elites);
  // Recovery rooms of the first floor are left out, so they cannot meet the demand that _request
  // makes on the floor before the boss.
  if (floor < 2) return;
  exploration.set("preboss_recovery_rooms_generated",
                  exploration.integer("preboss_recovery_rooms_generated") +
                      FloorArrival::_count_graph_room_kinds(graph, Value::array({"recovery"})));
}

// Starts the exploration afresh on this graph: position, discovered, cleared and resolved rooms
// all shrink to the entry. The lists of the former floor are replaced, not extended.
void stand_at_entry(const Value& graph, int64_t stage, Value& exploration) {
  const Value entry = graph["entry_node_id"];
  const Value only_entry = Value::array({entry});
  // The old count is both the fallback and the lower bound, so it cannot fall: with 2 so far, a
  // graph that says 3 gives 3, and a graph without the field leaves 2.
  const int64_t skill_rooms = exploration.integer("skill_special_room_count");
  exploration.set_all(
      {{"current_floor_graph", graph},
       {"entry_node_id", entry},
       {"exit_node_id", graph["exit_node_id"]},
       {"current_room_instance_id", entry},
       {"discovered_node_ids", only_entry},
       {"cleared_node_ids", only_entry},
       {"resolved_node_ids", only_entry},
       {"last_player_text_id", ""},
       {"status", "active"},
       {"strength_stage", stage},
       {"skill_special_room_count",
        std::max(skill_rooms, graph.integer("skill_special_room_count_after", skill_rooms))}});
  // Sets the status on the graph inside the exploration; the graph that was passed in stays as it
  // is.
  exploration.set("current_floor_graph", "nodes", entry.as_text(), "status", "safe");
}

void warn_missing_exit_guard(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  // Graphs older than strategy version 3 and fixed boss layouts are not expected to have guards. A
  // missing version counts as 1.
  if (graph.integer("generation_strategy_version", 1) < 3 ||
      graph.text("layout_kind") == "fixed_boss" ||
      !FloorQueries::exit_guard_ids(graph, exploration.text("exit_node_id")).empty()) {
    return;
  }
  Log::warning(TextFormat::fill(
      "exit guard missing on final graph: %s floor %d dungeon %s",
      {exploration["exploration_id"], exploration["current_floor"], exploration["dungeon_id"]}));
}

// The boss floor was furnished when it was made.
void keep_boss_furniture(Value& exploration) {
  // The disguise roll was made together with the preview, so it is carried over from there under
  // the floor number as text.
  const Value roll = exploration["boss_floor_preview"]["disguise_roll"];
  exploration.change("special_rooms", [&](Value& special) {
    special.set("active_node_id", "");
    // The floor is entered once, also when it is already listed.
    if (!special["installed_floors"].contains(kBossFloor)) {
      special.push("installed_floors", kBossFloor);
    }
    special.set("disguise_rolls", std::to_string(kBossFloor), roll);
  });
}

// Puts everything onto the floor that its graph does not know. The order never changes, since each
// step sees what the ones before it have done.
Value furnish(const ContentDB& content, RngService& rng, const Value& run_id, Value& chapter,
              Value& exploration, bool is_made_before) {
  Value done = StaminaSupplies::initialize_floor(content, rng, chapter, exploration);
  if (!done.flag("ok")) return done;
  // The budget is settled before the hidden room and the special rooms are placed.
  SpecialRoomRules::resolve_floor_budget(exploration);
  done = HiddenRoomPlan::initialize_floor(content, rng, chapter, exploration);
  if (!done.flag("ok")) return done;
  done = SpecialRoomRules::ensure_floor(content, rng, exploration);
  if (!done.flag("ok")) return done;
  // Has to come between ensure_floor and install_floor: the installation must find the boss floor
  // already listed and its old roll in place.
  if (is_made_before) keep_boss_furniture(exploration);
  done = SpecialRoomInstallation::install_floor(content, rng, chapter, exploration);
  if (!done.flag("ok")) return done;
  done = ExplorationExitRules::initialize_floor(content, rng, chapter, exploration);
  if (!done.flag("ok")) return done;
  done = KoboldRoom::install_floor(chapter, exploration, rng, run_id.to_text());
  if (!done.flag("ok")) return done;
  // Checked after the last step that installs rooms, so the warning concerns the graph the player
  // will walk. It is written to the log and does not stop the arrival.
  warn_missing_exit_guard(exploration);
  return ExpeditionSkillRules::initialize(exploration);
}

// Tells the player once of each step by which enemies get stronger.
void warn_of_strength(const Value& dungeon, Value& exploration) {
  const int64_t stage =
      EncounterScaling::notice_stage(dungeon, exploration.integer("current_floor", 1));
  // A stage of zero or less needs no notice, and neither does one that is listed as shown. The
  // list is read here but not extended.
  if (stage <= 0 || exploration["shown_strength_stages"].contains(stage)) return;
  exploration.set("blocking_choice",
                  Object{{"schema_version", 1},
                         {"type", "strength_warning"},
                         {"choice_id", TextFormat::fill("choice/%s/strength/%d",
                                                        {exploration["exploration_id"], stage})},
                         {"candidate_ids", Value::array({"acknowledge"})},
                         {"stage", stage},
                         {"message", PlayerText::text(exploration_texts::kStrongerEnemies)}});
}

// Somebody who was saved from this dungeon has left something in its first room.
Value offer_survivor_boon(const ContentDB& content, RngService& rng, const Value& dungeon,
                          const Value& chapter, Value& exploration) {
  // There is one place for a blocking choice. Since the strength warning is set earlier,
  // overwriting it here would lose it, so the whole arrival fails instead.
  if (exploration["blocking_choice"].is_object()) {
    return failure("boon_choice_collision",
                   "first-room boon collided with another mandatory choice");
  }
  const std::string& id = dungeon.text("id");
  const char* const region = id == "dungeon_ch1_goblin_camp"     ? "goblin"
                             : id == "dungeon_ch1_bone_catacomb" ? "bone"
                                                                 : "";
  // A dungeon other than the two above has no equipment region, and fails before any equipment is
  // generated.
  if (!*region) {
    return failure("boon_region", "first-room boon requires a formal regional equipment pool");
  }
  // The equipment is generated for the entry room, so the graph must already be in the
  // exploration.
  const Value entry =
      exploration["current_floor_graph"]["nodes"][exploration.text("entry_node_id")];
  const Value found = ExplorationLootService::generate_fixed_equipment_candidate(
      content, rng, chapter, exploration, entry, region);
  if (!found.flag("ok")) return found;
  // Rewards have their own random state. It is stored so that the next reward goes on from there
  // instead of repeating these draws.
  exploration.set("reward_rng_state", found["reward_rng_state"]);
  // The equipment is fixed now and kept in the choice, so it is already settled when the player
  // answers.
  exploration.set(
      "blocking_choice",
      Object{{"schema_version", 1},
             {"type", "survivor_boon"},
             {"choice_id", "choice/" + exploration.text("exploration_id") + "/survivor-boon"},
             {"candidate_ids", Value::array({"healing", "equipment"})},
             {"selected_id", ""},
             {"dungeon_id", id},
             {"equipment_instance", found["equipment"]},
             {"rarity_fallback", found["rarity_fallback"]}});
  return Object{{"ok", true}};
}

bool has_survivor_boon(const Value& chapter, const Value& exploration, const Value& dungeon) {
  // The dungeon has to match the one noted in the chapter, and the boon belongs to the first
  // floor.
  return exploration["current_floor"] == 1 && chapter["dungeons"][kSurvivor] == dungeon["id"];
}

}  // namespace

bool FloorArrival::is_due(const Value& exploration) {
  // An empty graph is the sign that a floor is still to be made; arrive ends this state by storing
  // one.
  return exploration.flag("exploration_active") && exploration["current_floor_graph"].empty();
}

Value FloorArrival::dungeon_of(const ContentDB& content, const Value& exploration) {
  const std::string& id = exploration.text("dungeon_id");
  // An expedition without a dungeon id takes the definition of the wilderness.
  return content.get_definition("dungeons", id.empty() ? "dungeon_ch1_wilderness_depths" : id);
}

// Finds out by trying: a full arrival is played through on copies of the rng and the run, and then
// thrown away. The answer therefore agrees with a real arrival from the same state, at the cost of
// making the floor twice.
Value FloorArrival::can_arrive(const ContentDB& content, const RngService& rng, const Value& run) {
  RngService ahead = rng;
  Value next = run;
  const Value made = arrive(content, ahead, next);
  return made.flag("ok") ? Object{{"ok", true}} : made;
}

int64_t FloorArrival::_count_graph_room_kinds(const Value& graph, const Value& kinds) {
  int64_t count = 0;
  // Each match adds one, as a bool counts as 0 or 1.
  for (const auto& [id, room] : graph["nodes"].members())
    count += kinds.contains(room["room_kind"]);
  return count;
}

// Collects what the generator has to know. The chapter is read from the run but the exploration
// from the argument, since arrive has already changed its own copy by then. On the floor right
// before the boss the minimums make up for what is lacking: one battle won so far asks for 2
// combat rooms, and three or more ask for none. A recovery room is demanded there if none has been
// counted yet.
Value FloorArrival::_request(const Value& run, const Value& exploration, const Value& dungeon) {
  const Value chapter = run["chapter1"];
  const int64_t floor = exploration.integer("current_floor", 1);
  const bool is_last = is_dungeon(exploration) && floor == kBossFloor - 1;
  // While this quest is accepted, one elite is reserved for it in the request.
  const bool saves_karl = dungeon.text("id") == "dungeon_ch2_ogre_fortress" &&
                          run["chapter2"]["karl"].text("state") == "accepted";
  // The boss floor gets no exit points, nor does an expedition that does not use stamina.
  const bool has_exits = StaminaRules::enabled(exploration) && floor < kBossFloor;
  return Object{
      {"extra_reward_source", SpecialRoomRules::extra_source(exploration)},
      {"exploration_id", exploration["exploration_id"]},
      {"generation_strategy_version", exploration.integer("generation_strategy_version", 1)},
      {"survivor_boon_due", has_survivor_boon(chapter, exploration, dungeon)},
      {"exploration_type", exploration["exploration_type"]},
      {"dungeon_id", dungeon["id"]},
      {"floor_index", floor},
      {"strength_stage", EncounterScaling::strength_stage(dungeon, floor)},
      {"preboss_elite_count", exploration["preboss_elite_rooms_generated"]},
      {"reserved_quest_elites", saves_karl ? 1 : 0},
      {"minimum_combat_rooms",
       is_last ? std::max<int64_t>(0, 3 - exploration.integer("battle_wins")) : 0},
      {"minimum_recovery_rooms",
       is_last && exploration.integer("preboss_recovery_rooms_generated") == 0 ? 1 : 0},
      {"skill_special_room_count", exploration["skill_special_room_count"]},
      {"special_overrides", StoryRooms::_special_overrides_for_floor(exploration)},
      {"excluded_room_ids", chapter["consumed_room_ids"].as_array()},
      {"excluded_once_per_exploration_room_ids", visited_once(exploration)},
      {"learned_skill_ids", chapter["prince"]["learned_skill_ids"].as_array()},
      {"exit_point_chance", has_exits ? ExplorationExitRules::EXIT_NODE_CHANCE : 0.0}};
}

Value FloorArrival::arrive(const ContentDB& content, RngService& rng, Value& run) {
  Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  if (!exploration.is_object()) {
    return no_expedition(run);
  }
  // Calling this again on a finished floor changes nothing, and the answer then lacks
  // floor_generated.
  if (!exploration["current_floor_graph"].empty()) return Object{{"ok", true}};
  const Value dungeon = dungeon_of(content, exploration);
  if (dungeon.empty()) {
    return failure("dungeon_missing", "exploration definition is missing", run);
  }
  // The objective is planned before the request is built, because the request asks StoryRooms for
  // the special overrides of this floor.
  if (ChapterContext::chapter_for_state(chapter) == 3) {
    StoryRooms::_plan_chapter3_objective(chapter, exploration, run["chapter3"]);
  }
  // Has to come before _request as well, which reads the extra reward source from the exploration.
  const Value scheduled = SpecialRoomRules::ensure_floor(content, rng, exploration);
  if (!scheduled.flag("ok")) return scheduled;

  const Value request = _request(run, exploration, dungeon);
  // Other floors, and a boss floor without a preview, leave the graph empty and are generated
  // below.
  Value graph =
      exploration["current_floor"] == kBossFloor ? BossFloorPreview::graph(exploration) : Object{};
  // Remembered now, since the graph is filled in either case afterwards and furnish still has to
  // know where it came from.
  const bool is_made_before = !graph.empty();
  if (!is_made_before) {
    const Value generated = FloorGraphGenerator::generate(content, rng, request);
    if (!generated.flag("ok")) return generated;
    graph = generated["graph"];
  }
  // Counted after the request was built, so that the request holds the elites of earlier floors
  // and not those of this one.
  count_rooms(graph, exploration);
  stand_at_entry(graph, request.integer("strength_stage"), exploration);
  const Value furnished =
      furnish(content, rng, run["run_id"], chapter, exploration, is_made_before);
  if (!furnished.flag("ok")) return furnished;
  // The preview is asked for with the strength of the boss floor; the other fields of the request
  // still describe the floor just made.
  Value ahead = request;
  ahead.set("strength_stage", EncounterScaling::strength_stage(dungeon, kBossFloor));
  const Value frozen = BossFloorPreview::freeze(content, rng, chapter, exploration, ahead);
  if (!frozen.flag("ok")) return frozen;

  // Set after furnishing and before the boon, which checks whether the place for a choice is
  // taken.
  warn_of_strength(dungeon, exploration);
  if (is_dungeon(exploration) && has_survivor_boon(chapter, exploration, dungeon)) {
    const Value offered = offer_survivor_boon(content, rng, dungeon, chapter, exploration);
    if (!offered.flag("ok")) return offered;
  }
  // Exported after the last draw of this arrival, so that the stored state continues where the
  // floor ended.
  exploration.set("exploration_rng_state", rng.export_state());
  chapter.set("exploration", exploration);
  // The one write to the run; all the returns above it leave the run unchanged.
  run.set("chapter1", chapter);
  return Object{{"ok", true}, {"floor_generated", true}};
}
