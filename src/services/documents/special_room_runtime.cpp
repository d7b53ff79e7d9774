/*
 * Creates, migrates and checks the record of special rooms within an expedition. empty() gives the
 * starting shape, migrate_chapter() puts it into saves that have none, and validate() appends what
 * it finds wrong to the errors without changing the expedition. Checks mostly go on after a
 * failure, so that one pass can report several errors; they stop only where later ones need the
 * shape that was missing.
 */
#include "services/documents/special_room_runtime.h"

#include <algorithm>
#include <set>
#include <string>

#include "core/faults.h"
#include "core/is.h"
#include "services/documents/special_room_kinds.h"

namespace {

// Examines what the three searches of a tampered camp bring; the first is always safe.
void check_camp(const Value& events, const Faults& faults) {
  // Stops here on a wrong size, as the check of the first event below needs one to be there.
  if (!faults.require(events.is_array() && events.size() == 3,
                      "special room camp events missing")) {
    return;
  }
  const bool are_known = std::ranges::all_of(events, [](const Value& event) {
    return Is::one_of(event, {"safe", "trap", "battle"});
  });
  // ["safe", "trap", "battle"] passes; ["trap", "safe", "safe"] fails although all its words are
  // known.
  faults.require(are_known && events[0] == "safe", "special room camp events invalid");
}

// Examines what has happened in one special room.
void check_room(const std::string& id, const Value& room, const Faults& faults) {
  // A room repeats its own key as its token, so a record filed under another id is found out. A
  // disguised room fails here too, since can_be_entered() refuses that kind.
  if (!faults.require(room.is_object() && room["token"] == id &&
                          SpecialRoomKinds::can_be_entered(room.text("kind")),
                      "special room record invalid")) {
    return;
  }
  const Value rewards = room["rewards"];
  faults.require(room["closed"].is_bool() && room["used"].is_array() &&
                     room["selected"].is_array() && rewards.is_object(),
                 "special room transaction invalid");
  faults.require_each(room, {"invested", "taken", "revision"}, Is::not_negative,
                      "special room amount invalid");
  // Three is still allowed, as many as a camp has events.
  faults.require(room.integer("taken") <= 3, "special room camp limit exceeded");
  faults.require(Is::one_of(room["mode"],
                            {"", "artifact", "artifact_pair", "equipment", "enhance", "passive"}),
                 "special room selection mode invalid");
  // Not tied to the kind: each room needs the three events, not only a camp.
  check_camp(room["camp_events"], faults);
  const Value choices = room["reward_choices"];
  // One to three choices; an empty list is an error as well.
  faults.require(choices.is_array() && !choices.empty() && choices.size() <= 3,
                 "special room reward choices invalid");
  faults.require_each(room, {"rng_before", "rng_after"}, Is::object,
                      "special room RNG snapshot missing");
  for (const auto& [name, reward] : rewards.members()) {
    faults.require(reward.is_object(), "special room reward payload invalid");
  }
}

}  // namespace

Value SpecialRoomRuntime::empty() {
  // The version and the types have to match what validate() asks for, as migrated saves get this
  // very shape.
  return Object{{"version", 1},      {"active_node_id", ""}, {"installed_floors", Value::array()},
                {"rooms", Object{}}, {"shops", Object{}},    {"disguise_rolls", Object{}}};
}

void SpecialRoomRuntime::migrate_chapter(Value& chapter) {
  // Comes before the returns below, because the count belongs to the chapter and is needed without
  // an expedition too.
  if (!chapter["flags"].has("special_disguise_count")) {
    chapter.set("flags", "special_disguise_count", 0);
  }
  const Value exploration = chapter["exploration"];
  if (!exploration.is_object() || exploration.has("special_rooms")) return;
  Value special_rooms = empty();
  // A floor graph means that the floor is already laid out. Listing its number, say [2] on the
  // second floor, marks it as installed; without a number it counts as the first.
  if (!exploration["current_floor_graph"].empty()) {
    special_rooms.push("installed_floors", exploration.integer("current_floor", 1));
  }
  chapter.set("exploration", "special_rooms", special_rooms);
}

void SpecialRoomRuntime::validate(const Value& exploration, Value& errors) {
  const Faults faults(errors);
  const Value special = exploration["special_rooms"];
  if (!faults.require(special.is_object(), "special_rooms must be an object")) return;
  faults.require(special["version"] == 1 && special["active_node_id"].is_text() &&
                     special["installed_floors"].is_array(),
                 "special_rooms header invalid");
  faults.require_each(special, {"rooms", "shops", "disguise_rolls"}, Is::object,
                      "special_rooms.%s must be an object");
  std::set<int64_t> floors;
  for (const Value& floor : special["installed_floors"]) {
    // insert() answers false for a number already there, so in [1, 2, 2] the last one is reported.
    // Numbers that are not positive never get into the set.
    faults.require(Is::positive(floor) && floors.insert(floor.as_int()).second,
                   "special_rooms installed floor invalid");
  }
  const Value rooms = special["rooms"];
  // Already reported above; there is nothing to walk through.
  if (!rooms.is_object()) return;
  for (const auto& [id, room] : rooms.members()) check_room(id, room, faults);
  const std::string& active = special.text("active_node_id");
  if (active.empty()) return;
  const Value resolution = exploration["room_resolution"];
  // An active room has to be the one the player is in, and the resolution has to name the same
  // room and be marked as special. With no active room neither is asked.
  faults.require(active == exploration.text("current_room_instance_id"),
                 "special room gate outside current room");
  faults.require(resolution.flag("special_room") && resolution.text("room_instance_id") == active,
                 "special room gate without matching resolution");
}
