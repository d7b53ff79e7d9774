/*
 * Checks one room definition, from its weights and depth range to the rules for special rooms and
 * for rooms of expeditions. check_room runs the checks that hold for any room and goes on to
 * _validate_phase5_room only if the room has an exploration_type. Special room templates must be
 * empty, so they take a different path from rooms with options. Options, effects and reward
 * profiles are handed to their own checkers. Faults are collected at the place they concern, and
 * the checks carry on after them.
 */
#include "services/content_checks/room_checks.h"

#include "services/content_checks/exploration_effect_checks.h"
#include "services/content_checks/reward_profile_checks.h"
#include "services/content_checks/room_option_checks.h"
#include "services/content_checks/weight_checks.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/room_scenes.h"
#include "services/rooms/special_room_rules.h"

namespace {

// A field that every room of an expedition has.
void check_required(const ContentPlace& room, Words fields, ContentPlace::Predicate holds,
                    std::string_view message) {
  // Presence and type are asked separately, so a missing field is reported as missing and a field
  // of the wrong type as malformed.
  FieldChecks::require_presence(room, fields, "Phase 5 room field '%s' is required.");
  room.require_if_given(fields, holds, "invalid_structure", message);
}

bool is_supply_kind(const Value& kind) {
  const auto& kinds = StaminaRules::KINDS;
  return kind.is_text() && std::find(kinds.begin(), kinds.end(), kind.as_text()) != kinds.end();
}

// Null, a text or a number does not pass as empty, so a template has to declare these fields as an
// array or object with nothing in it.
bool is_empty_container(const Value& value) {
  return (value.is_array() || value.is_object()) && value.empty();
}

void check_template(const ContentPlace& room) {
  const std::string_view group = SpecialRoomRules::group_of(room->text("special_room_kind"));
  // An empty group is how an unknown kind shows itself. The comparison that follows still runs, so
  // a group named next to an unknown kind is reported too.
  if (group.empty()) {
    room["special_room_kind"].fault("invalid_special_room_kind", "Unknown special room kind.");
  }
  if ((*room)["special_group"] != group) {
    room["special_group"].fault("invalid_special_group",
                                "Special room group does not match its kind.");
  }
  // A template must be an event room and cannot be a hidden reward room as well. All of these
  // conditions share one fault on the room.
  if (!(*room)["special_schedule_only"].is_bool() || room->text("room_kind") != "event" ||
      room->flag("hidden_reward_room")) {
    room.fault("invalid_special_room",
               "Stage C special templates must be schedule-only event rooms.");
  }
  room.require({"options", "reward_profile", "encounter_pool", "reward_pool"}, is_empty_container,
               "premature_special_interaction",
               "Stage C templates cannot grant rewards or expose unfinished interactions.");
}

// What a room can also look like must be as complete as the room.
void check_scenes(const ContentPlace& room) {
  const ContentPlace scenes = room["scenes"];
  for (const ContentPlace& scene : scenes) {
    scene.require({"text_id"}, Is::filled_text, "invalid_structure", "A scene needs a '%s'.");
    if (scene->has("condition")) FieldChecks::check_condition(scene["condition"]);
    // The options are worked out from the room and the scene together, and the result is checked
    // as if it stood in the scene's own "options". Faults in it therefore point at the scene.
    const Value options = RoomScenes::options(*room, *scene);
    RoomOptionChecks::_validate_room_options(scene.under("options", options));
  }
}

}  // namespace

void RoomChecks::check_room(const ContentPlace& room) {
  _validate_special_room_definition(room);
  _validate_typed_fields(room, {"depth_minimum", "depth_maximum", "selection_weight"},
                         Value::Kind::kInt);
  _validate_typed_fields(room, {"encounter_pool", "reward_pool"}, Value::Kind::kArray);
  WeightChecks::_validate_weighted_pool(room["encounter_pool"], "encounter_id");
  WeightChecks::_validate_weighted_pool(room["reward_pool"], "reward_id");
  WeightChecks::_validate_rng_weight_field(room, "selection_weight");
  // The range is judged only when both ends are integers, since a wrong type is a matter for the
  // typed field check above. A range of 1 to 1 passes, while 0 to 5 and 3 to 2 are faults.
  const Value lowest = (*room)["depth_minimum"];
  const Value highest = (*room)["depth_maximum"];
  if (lowest.is_int() && highest.is_int() &&
      (lowest.as_int() < 1 || highest.as_int() < lowest.as_int())) {
    room["depth_minimum"].fault(
        "invalid_value",
        "Room depth range must start at 1 or later and maximum must not be below minimum.");
  }
  // Having an exploration_type at all is what brings in the stricter rules, whatever its value.
  // The value itself is checked there.
  if (room->has("exploration_type")) _validate_phase5_room(room);
}

// A room with a special_room_kind is a template, one with the hidden_reward_room flag is hidden,
// and one with neither is ordinary. Only the first two may have a special_group.
void RoomChecks::_validate_special_room_definition(const ContentPlace& room) {
  const bool is_template = room->has("special_room_kind");
  const bool is_hidden = room->flag("hidden_reward_room");
  if (room->has("special_group")) {
    const ContentPlace group = room["special_group"];
    _validate_enum_field(room, "special_group", enum_values("special_group"));
    if (!is_template && !is_hidden) {
      group.fault("ordinary_room_special_group", "Ordinary rooms cannot declare a special group.");
    }
    // A hidden room may leave the group out, but if it names one it must be "reward".
    if (is_hidden && *group != "reward") {
      group.fault("invalid_special_group",
                  "Hidden rooms use reward classification outside the special schedule.");
    }
  }
  if (is_template) {
    check_template(room);
  } else if (room->has("special_schedule_only")) {
    // The schedule marker means something only on a template, so its mere presence elsewhere is a
    // fault, even when it is false.
    room.fault("invalid_special_room", "Schedule marker requires a declared special kind.");
  }
}

void RoomChecks::_validate_phase5_room(const ContentPlace& room) {
  room.require_if_given({"stamina_kind"}, is_supply_kind, "invalid_value", "Unknown supply kind.");
  _validate_enum_field(room, "exploration_type", enum_values("exploration_type"));
  room.require_if_given({"once_per_run", "once_per_exploration", "benefit_room"}, Is::truth,
                        "invalid_structure", "Room recurrence flags must be Boolean.");
  check_required(room, {"danger", "preview_text_id"}, Is::text,
                 "Phase 5 room field '%s' must be a string.");
  check_required(room, {"reward_profile", "resolution"}, Is::object,
                 "Phase 5 room field '%s' must be an object.");
  check_required(room, {"reward_categories", "availability_conditions", "options"}, Is::array,
                 "Phase 5 room field '%s' must be an array.");
  _validate_enum_field(room, "danger", enum_values("danger"));
  // Templates must be left out here. check_template wants their options empty, while
  // _validate_room_options demands at least one, so no template could meet both.
  if (!room->has("special_room_kind")) {
    RoomOptionChecks::_validate_room_options(room["options"]);
    check_scenes(room);
  }
  if (room->has("effects")) {
    ExplorationEffectChecks::_validate_exploration_effects(room["effects"]);
  }
  // This returns quietly when the profile is no object, which check_required has already reported.
  RewardProfileChecks::_validate_reward_profile(room["reward_profile"]);
  const Value resolution = (*room)["resolution"];
  // Only one way of resolving a room is accepted, so all three texts must match exactly. A missing
  // one fails just like a wrong one.
  if (resolution.text("choices_field") != "options" ||
      resolution.text("check_source") != "option" ||
      resolution.text("effects_source") != "option") {
    room["resolution"].fault(
        "invalid_value",
        "Room resolution must declaratively source choices, checks and effects from options.");
  }
  const std::string& kind = room->text("room_kind");
  // Templates do not run into this rule. They need an empty encounter_pool, but their room_kind
  // has to be "event".
  if ((kind == "combat" || kind == "elite" || kind == "boss") &&
      (*room)["encounter_pool"].empty()) {
    room["encounter_pool"].fault("empty_encounter",
                                 "Combat, elite and boss rooms require an encounter.");
  }
}
