/*
 * Decides whether the prince may leave his floor, and takes him to the next one. One chain of
 * checks, refuse_descent, serves both obstacle, which turns the refusal into words, and descend,
 * which acts when there is none, so the two can't disagree. descend archives the floor in
 * floor_history and then empties the floor-bound fields, leaving a new floor number without a
 * graph. A beaten boss, known by the room status boss_continue, opens the way without stairs, or
 * is settled with finish_endpoint_room instead.
 */
#include "services/exploration/descent.h"

#include "core/failure.h"
#include "core/is.h"
#include "core/log.h"
#include "core/text_format.h"
#include "services/documents/exploration_state.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/story_rooms.h"
#include "services/floors/floor_queries.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/special_room_rules.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

constexpr int64_t kWinsBeforeBoss = 3;
constexpr char kIntroSeen[] = "dungeon_stamina_intro_seen";

bool has_beaten_boss(const Value& exploration) {
  return exploration["room_resolution"].text("status") == "boss_continue";
}

// Whether somebody still stands in the way to the stairs. A floor without guards has a fault, but
// not one that should keep the prince there.
bool is_guarded(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  const std::string& exit = exploration.text("exit_node_id");
  // A graph without a version counts as version 1 and is let through like a boss floor; guards are
  // asked for from version 3 on.
  if (graph.integer("generation_strategy_version", 1) < 3 ||
      graph.text("layout_kind") == "fixed_boss") {
    return false;
  }
  if (FloorQueries::exit_guard_ids(graph, exit).empty()) {
    Log::warning(
        TextFormat::fill("exit guard missing: %s floor %d has no battle room beside the "
                         "stairs",
                         {exploration["exploration_id"], exploration["current_floor"]}));
  }
  return FloorQueries::exit_guard_blocks(graph, exit, exploration["resolved_node_ids"]);
}

// Gives the first refusal that applies, or null when the way is free. The order decides what the
// player hears: somebody in an unsafe room away from the stairs is told about the stairs.
Value refuse_descent(const ContentDB& content, const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) {
    return no_expedition(run);
  }
  if (Descent::is_at_bottom(content, exploration)) {
    return refusal("dungeon_endpoint", kLastFloor, run);
  }
  // A beaten boss replaces the stairs and the check of the room, but an open choice, a running
  // battle and the exit guards are still looked at.
  const bool goes_on = has_beaten_boss(exploration);
  if (!goes_on && exploration["current_room_instance_id"] != exploration["exit_node_id"]) {
    return failure("stairs_required", "move to the stairs or finish the boss first", run);
  }
  if (exploration["blocking_choice"].is_object() ||
      !exploration.text("active_battle_session_id").empty()) {
    return failure("flow_blocked", ExplorationState::blocking_reason(exploration), run);
  }
  if (!goes_on && !ExplorationState::current_room_is_safe(exploration)) {
    return refusal("room_unresolved", kRoomOpen, run);
  }
  if (is_guarded(exploration)) {
    return refusal("exit_guard_unresolved", kStairsGuarded, run);
  }
  // Only the floor right before the boss has this gate: two battle wins are refused there, three
  // pass.
  const bool is_above_boss =
      exploration.text("exploration_type") == "dungeon" &&
      exploration.integer("current_floor") == ExplorationState::BOSS_FLOOR_INDEX - 1;
  if (is_above_boss && exploration.integer("battle_wins") < kWinsBeforeBoss) {
    return failure("boss_gate", "at least three battle-room victories are required", run);
  }
  return {};
}

}  // namespace

bool Descent::is_at_bottom(const ContentDB& content, const Value& exploration) {
  const Value dungeon = content.get_definition("dungeons", exploration.text("dungeon_id"));
  // With an endpoint_depth of 5, floor 4 still has a next one, floor 5 doesn't. Dungeons of other
  // chapters have no bottom here, whatever their depth.
  return Is::one_of(dungeon["chapter"], {"chapter_2", "chapter_3"}) &&
         exploration.integer("current_floor") >=
             dungeon.integer("endpoint_depth", ExplorationState::BOSS_FLOOR_INDEX);
}

std::string Descent::obstacle(const ContentDB& content, const Value& run) {
  const Value refusal = refuse_descent(content, run);
  // The boss gate's own error is a fixed English sentence, so the player gets a text with his wins
  // so far filled in instead.
  return refusal.text("code") == "boss_gate"
             ? TextFormat::fill(PlayerText::text(kThreeWinsFirst),
                                {run["chapter1"]["exploration"]["battle_wins"]})
             : refusal.text("error");
}

Value Descent::descend(const ContentDB& content, Value& run) {
  const Value refusal = refuse_descent(content, run);
  if (!refusal.is_null()) return refusal;
  Value exploration = run["chapter1"]["exploration"];
  // Must come before the rescheduling and the reset, since the snapshot reads the graph, the rooms
  // and the special room schedule of the floor being left.
  exploration.push("floor_history", _compact_floor_history(exploration));
  StoryRooms::_reschedule_unentered_specials(exploration);
  // The node ids belong to the old graph and mean nothing on the next floor. Dropping
  // room_resolution also drops boss_continue, so a boss beaten once doesn't open the floors after
  // him.
  exploration.set_all({{"generation_strategy_version", 3},
                       {"current_floor", exploration.integer("current_floor") + 1},
                       {"hidden_room", HiddenRoomRules::empty()},
                       {"current_floor_graph", Object{}},
                       {"current_room_instance_id", ""},
                       {"entry_node_id", ""},
                       {"exit_node_id", ""},
                       {"active_battle_session_id", ""},
                       {"discovered_node_ids", Value::array()},
                       {"cleared_node_ids", Value::array()},
                       {"resolved_node_ids", Value::array()},
                       {"room_resolution", nullptr}});
  run.set("chapter1", "exploration", exploration);
  return Object{{"ok", true}};
}

Value Descent::finish_endpoint_room(Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  // An open choice refuses this, so what the boss offers is answered before his room counts as
  // cleared.
  if (!has_beaten_boss(exploration) || exploration["blocking_choice"].is_object()) {
    return refusal("endpoint_not_complete", kBossRoomOpen, run);
  }
  run.set("chapter1", "exploration", RoomResolver::mark_current_resolved(exploration, "cleared"));
  return Object{{"ok", true}};
}

Value Descent::acknowledge_dungeon_stamina_intro(Value& run) {
  const Value chapter = run["chapter1"];
  // Asked before the expedition is looked at, so a repeated call succeeds even when the prince is
  // no longer in a dungeon.
  if (chapter["flags"].flag(kIntroSeen)) return Object{{"ok", true}};
  const Value exploration = chapter["exploration"];
  if (exploration.text("exploration_type") != "dungeon" || !StaminaRules::enabled(exploration)) {
    return failure("notice_unavailable", "dungeon stamina introduction is not available here", run);
  }
  run.set("chapter1", "flags", kIntroSeen, true);
  return Object{{"ok", true}};
}

Value Descent::_compact_floor_history(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  Value movements = Value::array();
  // The history isn't emptied between floors: with moves on floors 1, 1 and 2, leaving floor 2
  // keeps just the last.
  for (const Value& movement : exploration["movement_history"]) {
    if (movement["floor"] == exploration["current_floor"]) movements.push(movement);
  }
  return Object{{"floor", exploration["current_floor"]},
                {"graph_hash", graph.text("graph_hash")},
                {"graph_snapshot", graph},
                {"entry_node_id", exploration["entry_node_id"]},
                {"exit_node_id", exploration["exit_node_id"]},
                {"current_room_instance_id", exploration["current_room_instance_id"]},
                {"discovered_node_ids", exploration["discovered_node_ids"]},
                {"cleared_node_ids", exploration["cleared_node_ids"]},
                {"resolved_node_ids", exploration["resolved_node_ids"]},
                {"movement_history", movements},
                {"stamina_snapshot", exploration["stamina"]},
                {"hidden_room_snapshot", exploration["hidden_room"]},
                {"special_room_schedule_snapshot", SpecialRoomRules::current_record(exploration)},
                {"room_resolution_snapshot", exploration["room_resolution"]}};
}
