#include "services/state_checks/exploration_state_checks.h"

#include <algorithm>
#include <set>

#include "core/faults.h"
#include "core/is.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/documents/exploration_state.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/special_room_runtime.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/boss_floor_preview.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/special_room_rules.h"
#include "sim/rng/rng_service.h"

namespace {

// Examines that every field is there and of its kind.
void check_fields(const Value& exploration, const Faults& own) {
  own.require_each(exploration,
                   {"content_version", "exploration_id", "exploration_type", "dungeon_id",
                    "run_seed_context", "status", "current_room_instance_id", "entry_node_id",
                    "exit_node_id", "active_battle_session_id", "last_player_text_id"},
                   Is::text, ".%s must be a string");
  own.require(RngService::is_valid_context_id(exploration.text("exploration_id")),
              ".exploration_id must be stable");
  own.require(Is::one_of(exploration["exploration_type"], ExplorationState::EXPLORATION_TYPES),
              ".exploration_type is invalid");
  own.require(Is::one_of(exploration["status"], ExplorationState::STATUS_VALUES),
              ".status is invalid");
  own.require_each(exploration, {"rng_rules_version", "battle_rules_version", "current_floor"},
                   Is::positive, ".%s has an invalid integer");
  own.require_each(
      exploration,
      {"battle_wins", "elite_wins", "preboss_elite_rooms_generated",
       "preboss_recovery_rooms_generated", "strength_stage", "skill_special_room_count"},
      Is::not_negative, ".%s has an invalid integer");
  own.require_each(exploration,
                   {"exploration_active", "boss_defeated", "dungeon_close_pending",
                    "withdrawal_pending", "defeat_pending"},
                   Is::truth, ".%s must be Boolean");
  own.require_each(
      exploration,
      {"exploration_rng_state", "reward_rng_state", "current_floor_graph",
       "formal_equipment_baseline", "party_snapshot", "pending_loot", "immediate_progress",
       "partner_special_slot", "longline_special_slot", "effect_flags"},
      Is::object, ".%s must be an object");
  own.require_each(
      exploration,
      {"floor_history", "discovered_node_ids", "cleared_node_ids", "resolved_node_ids",
       "movement_history", "shown_strength_stages", "transaction_ids", "reward_feedback"},
      Is::array, ".%s must be an array");
}

// Examines what the prince has found so far.
void check_loot(const Value& loot, const Faults& faults, const Faults& own) {
  if (!loot.is_object()) return;
  own.require(Is::not_negative(loot["gold"]), ".pending_loot.gold must be non-negative");
  own.require_each(
      loot, {"equipment_instances", "artifact_ids", "story_item_ids", "crystal_ids", "herb_ids"},
      Is::array, ".pending_loot.%s must be an array");
  std::set<std::string> seen;
  for (const Value& instance : loot["equipment_instances"]) {
    if (!faults.require(instance.is_object(), "pending equipment entries must be objects")) {
      continue;
    }
    const std::string& id = instance.text("instance_id");
    faults.require(RngService::is_valid_context_id(id) && seen.insert(id).second,
                   "pending equipment instance IDs must be stable and unique");
  }
}

// Examines the choice that the expedition waits for.
void check_choice(const Value& exploration, const Faults& faults, const Faults& own) {
  const Value choice = exploration["blocking_choice"];
  if (choice.is_null()) return;
  if (!own.require(choice.is_object(), ".blocking_choice must be null or an object")) return;
  if (!own.require(Is::one_of(choice["type"], ExplorationState::BLOCKING_CHOICE_TYPES),
                   ".blocking_choice.type is invalid")) {
    return;
  }
  // Taking the artifact leads on to a passive, which must have been drawn with it.
  if (choice.text("type") == "artifact_end" &&
      !faults.require(exploration.integer("schema_version") >= 2 &&
                          choice["next_choice"].text("type") == "endpoint_passive",
                      "artifact choice requires exploration 2 and saved endpoint continuation")) {
    return;
  }
  own.require(choice["candidate_ids"].is_array(),
              ".blocking_choice.candidate_ids must be an array");
}

// Examines the current floor and what goes on in its room.
void check_floor(const Value& exploration, const Faults& own) {
  const Value graph = exploration["current_floor_graph"];
  if (!graph.empty()) {
    own.require(graph["nodes"].is_object() && graph["edges"].is_array(),
                ".current_floor_graph is incomplete");
    const std::string& room = exploration.text("current_room_instance_id");
    own.require(room.empty() || graph["nodes"].has(room), ".current room is absent from its graph");
  }
  const Value resolution = exploration["room_resolution"];
  if (resolution.is_null()) return;
  if (!own.require(resolution.is_object(), ".room_resolution must be null or an object")) return;
  const std::string& type = resolution.text("type");
  if (own.require(type == "room_choice" || type == "battle", ".room_resolution.type is invalid")) {
    own.require(!resolution.has("participant_map") || resolution["participant_map"].is_object(),
                ".room_resolution.participant_map must be an object");
  }
}

// Examines what is kept of the floors before.
void check_earlier_floors(const Value& floors, const Faults& own) {
  if (!floors.is_array()) return;  // which was told already
  for (size_t i = 0; i < floors.size(); ++i) {
    const Value& floor = floors.begin()[i];
    const auto require = [&](bool holds, const char* fault) {
      if (!holds) own.report(".floor_history[" + std::to_string(i) + "]" + fault);
      return holds;
    };
    if (!require(floor.is_object(), " must be an object")) continue;
    require(floor["graph_snapshot"].is_object(), ".graph_snapshot must be an object");
    require(floor["movement_history"].is_array(), ".movement_history must be an array");
  }
}

}  // namespace

Value ExplorationStateChecks::validate(const Value& exploration) {
  Value errors = Value::array();
  const Faults faults(errors);
  const Faults own(errors, "run.chapter1.exploration");
  if (exploration.is_object()) {
    const Value version = exploration["schema_version"];
    own.require(version == 1 || version == 2, ".schema_version must be 1 or 2");
    check_fields(exploration, own);
    check_loot(exploration["pending_loot"], faults, own);
    for (const auto validate :
         {StaminaRules::validate, HiddenRoomRules::validate, SpecialRoomRules::validate,
          SpecialRoomRuntime::validate, ExplorationExitRules::validate,
          ExpeditionSkillRules::validate, BossFloorPreview::validate}) {
      validate(exploration, errors);
    }
    check_choice(exploration, faults, own);
    check_floor(exploration, own);
    check_earlier_floors(exploration["floor_history"], own);
  } else {
    own.require(exploration.is_null(), " must be null or an object");
  }
  return Object{{"ok", errors.empty()}, {"errors", errors}};
}
