/*
 * Supplies the blank record of a hidden room, gives it to expeditions saved without one, and
 * checks such a record against itself and against the floor's graph. The blank record passes every
 * check, so an expedition is valid before any room has been hidden. Validation changes nothing in
 * the expedition and collects its findings in the caller's list, going on after most of them.
 */
#include "services/documents/hidden_room_rules.h"

#include <algorithm>
#include <string_view>

#include "core/faults.h"
#include "core/is.h"

Value HiddenRoomRules::empty() {
  return Object{{"initialized", false},   {"floor", 0},
                {"anchor_id", ""},        {"node", Object{}},
                {"outcome", ""},          {"trap", ""},
                {"artifact_id", ""},      {"passive_ids", Value::array()},
                {"revealed", false},      {"claimed", false},
                {"rng_before", Object{}}, {"rng_after", Object{}}};
}

// Does nothing for a chapter without an expedition, and leaves a record that is already there
// alone, even a damaged one: finding that is up to validate.
void HiddenRoomRules::migrate_chapter(Value& chapter) {
  const Value exploration = chapter["exploration"];
  if (exploration.is_object() && !exploration.has("hidden_room")) {
    chapter.set("exploration", "hidden_room", empty());
  }
}

void HiddenRoomRules::validate(const Value& exploration, Value& errors) {
  const Faults faults(errors);
  const Value hidden = exploration["hidden_room"];
  // The one finding that ends the checks at once, as the others all read members of this object.
  if (!faults.require(hidden.is_object(), "exploration.hidden_room must be an object")) return;
  faults.require_each(hidden, {"initialized", "revealed", "claimed"}, Is::truth,
                      "hidden_room.%s must be Boolean");
  faults.require(Is::not_negative(hidden["floor"]), "hidden_room.floor invalid");
  faults.require_each(hidden, {"node", "rng_before", "rng_after"}, Is::object,
                      "hidden_room.%s must be an object");
  faults.require_each(hidden, {"anchor_id", "outcome", "trap", "artifact_id"}, Is::text,
                      "hidden_room.%s must be a string");
  const Value passives = hidden["passive_ids"];
  if (faults.require(passives.is_array(), "hidden_room.passive_ids must be an array")) {
    faults.require(std::ranges::all_of(passives, Is::filled_text),
                   "hidden_room.passive_ids invalid");
  }
  faults.require(Is::one_of(hidden["outcome"], {"", "stamina", "artifact", "passive", "trap"}),
                 "hidden_room.outcome invalid");
  faults.require(Is::one_of(hidden["trap"], {"", "hp", "stamina", "weakness"}),
                 "hidden_room.trap invalid");
  // Only a record in use is tied to a floor. With initialized set and floor 3, a current_floor of
  // 4 is an error; the blank record with floor 0 passes on any floor.
  faults.require(!hidden.flag("initialized") ||
                     hidden.integer("floor") == exploration.integer("current_floor"),
                 "hidden_room floor mismatch");
  faults.require(!hidden.flag("claimed") || hidden.flag("revealed"),
                 "hidden_room claimed before reveal");
  const Value node = hidden["node"];
  // Without a node there is nothing to compare with the graph. A node of the wrong type has been
  // reported above.
  if (!node.is_object() || node.empty()) return;
  const Value rooms = exploration["current_floor_graph"]["nodes"];
  const std::string& id = node.text("instance_id");
  faults.require(node["definition_snapshot"].is_object() && node.flag("hidden_room"),
                 "hidden_room node snapshot invalid");
  // The anchor has to be a room of the current floor whether or not the hidden one has been found.
  faults.require(!id.empty() && rooms.has(hidden.text("anchor_id")),
                 "hidden_room anchor or node invalid");
  // Holds in both directions: the room joins the floor's nodes exactly when it is revealed. One
  // that is in the graph too early is as wrong as a revealed one that is missing from it.
  faults.require(hidden.flag("revealed") == rooms.has(id), "hidden_room reveal snapshot mismatch");
}
