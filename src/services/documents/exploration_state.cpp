/*
 * Builds the full record of an expedition, answers from its fields what holds it up and whether
 * its room is safe, and fills in what an older save lacks. Creation joins plain starting values
 * with the empty records that the rules for stamina, hidden rooms, special rooms and skills
 * supply. Migration creates such a record too and copies missing parts from it, so that new and
 * old expeditions share one set of defaults. The two queries only read, and migration hands back
 * its result and leaves its argument as it was.
 */
#include "services/documents/exploration_state.h"

#include "services/documents/expedition_skill_rules.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/special_room_runtime.h"
#include "services/documents/stamina_rules.h"

namespace {

// The place of a story's room that no floor has taken yet.
Value free_story_slot() {
  // Both ids are present as empty text, so a free slot differs from a taken one in its values and
  // not in its shape.
  return Object{{"status", "unassigned"}, {"room_instance_id", ""}, {"special_id", ""}};
}

}  // namespace

// The expedition is active at once, but stands on floor 1 without a graph, a room or any state of
// the random streams: those have to be filled in before anyone can move. The caller's baseline and
// party go in as given, without a check.
Value ExplorationState::create(const std::string& exploration_id,
                               const std::string& exploration_type, const std::string& dungeon_id,
                               const std::string& content_version, int64_t rng_rules_version,
                               int64_t battle_rules_version, const Value& formal_equipment_baseline,
                               const Value& party_snapshot) {
  // Stage 0 already counts as shown, in step with a strength_stage of 0. The seed context hangs on
  // the expedition's id alone, so that an id of "a1" gives "exploration/a1". A key that is added
  // here reaches older saves only if migrate_legacy lists it as well.
  return Object{{"schema_version", SCHEMA_VERSION},
                {"generation_strategy_version", 3},
                {"content_version", content_version},
                {"rng_rules_version", rng_rules_version},
                {"battle_rules_version", battle_rules_version},
                {"exploration_id", exploration_id},
                {"exploration_type", exploration_type},
                {"dungeon_id", dungeon_id},
                {"run_seed_context", "exploration/" + exploration_id},
                {"exploration_active", true},
                {"status", "admitted"},
                {"exploration_rng_state", Object{}},
                {"reward_rng_state", Object{}},
                {"current_floor", 1},
                {"current_room_instance_id", ""},
                {"current_floor_graph", Object{}},
                {"floor_history", Value::array()},
                {"discovered_node_ids", Value::array()},
                {"cleared_node_ids", Value::array()},
                {"resolved_node_ids", Value::array()},
                {"entry_node_id", ""},
                {"exit_node_id", ""},
                {"movement_history", Value::array()},
                {"battle_wins", 0},
                {"elite_wins", 0},
                {"preboss_elite_rooms_generated", 0},
                {"preboss_recovery_rooms_generated", 0},
                {"strength_stage", 0},
                {"shown_strength_stages", Value::array({0})},
                {"partner_special_slot", free_story_slot()},
                {"longline_special_slot", free_story_slot()},
                {"skill_special_room_count", 0},
                {"formal_equipment_baseline", formal_equipment_baseline},
                {"party_snapshot", party_snapshot},
                {"pending_loot", empty_pending_loot()},
                {"stamina", StaminaRules::empty()},
                {"hidden_room", HiddenRoomRules::empty()},
                {"special_room_schedule", no_special_rooms()},
                {"special_rooms", SpecialRoomRuntime::empty()},
                {"exit_points", no_exits()},
                {"expedition_skills", ExpeditionSkillRules::empty()},
                {"boss_floor_preview", Object{}},
                {"immediate_progress", Object{{"xp_gained", 0},
                                              {"levels_gained", 0},
                                              {"upgrade_ids", Value::array()},
                                              {"skill_ids", Value::array()},
                                              {"endpoint_passive_ids", Value::array()}}},
                {"boss_defeated", false},
                {"dungeon_close_pending", false},
                {"withdrawal_pending", false},
                {"defeat_pending", false},
                {"blocking_choice", nullptr},
                {"active_battle_session_id", ""},
                {"room_resolution", nullptr},
                {"last_player_text_id", ""},
                {"transaction_ids", Value::array()},
                {"effect_flags", Object{}},
                {"reward_feedback", Value::array()}};
}

// Loot belongs to the prince only once he has brought it home.
Value ExplorationState::empty_pending_loot() {
  // Gold is a sum and the rest are lists. The same shape serves as the baseline of the exits, so a
  // new kind of loot appears in both places.
  return Object{{"gold", 0},
                {"equipment_instances", Value::array()},
                {"artifact_ids", Value::array()},
                {"story_item_ids", Value::array()},
                {"crystal_ids", Value::array()},
                {"herb_ids", Value::array()}};
}

// Floors count from 1 in a new expedition, so a 0 in the floor fields stands for no floor yet.
Value ExplorationState::no_special_rooms() {
  return Object{{"version", 1},
                {"initialized", false},
                {"schedule_only", true},
                {"start_floor", 0},
                {"end_floor", 0},
                {"observed_through_floor", 0},
                {"planned_groups", Value::array()},
                {"seen_groups", Value::array()},
                {"floor_records", Value::array()},
                {"rng_context", ""},
                {"rng_before", Object{}},
                {"rng_after", Object{}}};
}

// The baseline has the full shape of empty loot and not just an empty object, so it can be read in
// the same way as pending_loot.
Value ExplorationState::no_exits() {
  return Object{{"version", 1},
                {"installed", false},
                {"floor", 0},
                {"legacy_skipped", false},
                {"points", Value::array()},
                {"pending_baseline", empty_pending_loot()},
                {"paid_node_id", ""},
                {"receipt", Object{}},
                {"rng_context", ""},
                {"rng_before", Object{}},
                {"rng_after", Object{}}};
}

// Several causes can hold at once, and the first in this order wins. With a choice of type
// "level_up" open during a battle, the answer is "level_up" and not "exploration_battle".
std::string ExplorationState::blocking_reason(const Value& exploration) {
  if (!exploration.flag("exploration_active")) return "";
  const Value choice = exploration["blocking_choice"];
  // A choice without a type still blocks, under the general name "choice".
  if (choice.is_object()) return choice.text_or("type", "choice");
  if (!exploration.text("active_battle_session_id").empty()) return "exploration_battle";
  if (exploration.flag("defeat_pending")) return "exploration_defeat";
  if (exploration.flag("withdrawal_pending")) return "exploration_withdrawal";
  if (exploration["room_resolution"].is_object()) return "room_resolution";
  // An active expedition blocks even if nothing in it is waiting. Callers therefore get "" only
  // for one that is not active.
  return "exploration_active";
}

// Safe means that the room is done with and that no choice, battle or room resolution is open.
// Pending defeat or withdrawal has no say here, unlike in blocking_reason.
bool ExplorationState::current_room_is_safe(const Value& exploration) {
  const std::string& room = exploration.text("current_room_instance_id");
  if (!exploration.flag("exploration_active") || exploration["blocking_choice"].is_object() ||
      exploration["room_resolution"].is_object() ||
      !exploration.text("active_battle_session_id").empty() || room.empty()) {
    return false;
  }
  // The room is looked up among the nodes of the current floor alone. Any status besides these
  // three counts as not safe.
  const Value node = exploration["current_floor_graph"]["nodes"][room];
  const std::string& status = node.text("status");
  return status == "cleared" || status == "resolved" || status == "safe";
}

// Takes versions 1 and 2, the latter being the current one, since a save of either may lack keys.
// A missing version reads as -1 and gives null, as does a newer one. A second pass over the result
// changes nothing more.
Value ExplorationState::migrate_legacy(const Value& value) {
  const int64_t version = value.integer("schema_version", -1);
  if (version != 1 && version != 2) return {};
  Value exploration = value;
  // Serves only as a source of defaults. The blank ids and the versions of 1 passed here end up in
  // keys that the list below does not name, so they never reach the save.
  const Value fresh = create("", "", "", "", 1, 1, Object{}, Object{});
  for (const char* added :
       {"stamina", "hidden_room", "special_room_schedule", "special_rooms", "exit_points",
        "expedition_skills", "boss_floor_preview", "preboss_elite_rooms_generated",
        "preboss_recovery_rooms_generated", "last_player_text_id"}) {
    // A key that is present keeps its value, whatever that is; only absent ones are filled.
    if (!exploration.has(added)) exploration.set(added, fresh[added]);
  }
  // Entries are changed in place and none is added or removed, so the index means the same entry
  // in this list and in the expedition.
  const Value floors = exploration["floor_history"];
  for (size_t i = 0; i < floors.size(); ++i) {
    const Value floor = floors[i];
    if (!floor.is_object()) continue;
    if (!floor["graph_snapshot"].is_object()) {
      // Without a snapshot, the floor's hash is all that is left of its graph. It is kept as text
      // under a name of its own, so that it can't pass for a real graph.
      exploration.set("floor_history", i, "graph_snapshot",
                      Object{{"legacy_graph_hash", floor["graph_hash"].to_text()}});
    }
    if (!floor["movement_history"].is_array()) {
      exploration.set("floor_history", i, "movement_history", Value::array());
    }
  }
  return exploration;
}
