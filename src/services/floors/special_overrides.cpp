/*
 * Settles which slots of a floor get a particular room or kind of room, as an object that maps a
 * slot id to its override. Overrides are first gathered from the graph rules and then from the
 * request; those that name a slot are merged there at once, and the others wait until both sources
 * are read and then get free places. Separate steps reserve slots for battles and recoveries, look
 * up the room for a role, and drop overrides whose rooms the filter refuses. Where a step can
 * fail, it answers a fault in place of its result.
 */
#include "services/floors/special_overrides.h"

#include <algorithm>

#include "services/floors/floor_rules.h"

namespace {

using Nodes = SpecialOverrides::Nodes;

Value refuse(const std::string& path, const char* message) {
  return FloorRules::_failure("invalid_special_override", path, message);
}

// An override that goes to some free place; its name says what for.
struct Placement {
  std::string name;
  Value payload;
};

// The overrides of one floor while they come in.
class Gathering {
 public:
  // Begins with no override.
  explicit Gathering(const Nodes& nodes) : nodes_(nodes) {}

  // Takes up one source: an object by slot, or a list whose items name theirs. Answers a fault or
  // null.
  Value take(const Value& source) {
    if (source.is_null()) return {};
    // An array under "placements" decides the form: the object's other fields are then not read as
    // slots.
    if (source["placements"].is_array()) return take_list(source["placements"]);
    if (source.is_array()) return take_list(source);
    if (!source.is_object()) {
      return refuse("special_overrides", "overrides must be an object or array");
    }
    std::vector<std::string> names = source.names();
    // Sorted because the order decides who gets the better place when several overrides wait for
    // one.
    std::ranges::sort(names);
    for (const std::string& name : names) {
      if (!source[name].is_object()) {
        return refuse("special_overrides." + name, "override payload must be an object");
      }
      add(name, source[name]);
    }
    return {};
  }

  // Finds a place for each override that has none yet. Branches come first.
  Value settle_placements() {
    // Collected once, branches ahead of the main path and otherwise in node order. The front of
    // this list is thus the first choice for "any" and the fallback for a wish that cannot be met.
    std::vector<const TopologyNode*> free_places;
    for (const char* path : {"branch", "main"}) {
      for (const TopologyNode& node : nodes_) {
        if (node.takes_content() && node.path_kind() == path) free_places.push_back(&node);
      }
    }
    for (Placement& placement : placements_) {
      const std::string wish = placement.payload.text("placement");
      // An override whose name is no slot of this floor ends up here too, so it has to carry a
      // valid placement or the floor is refused.
      if (wish != "main" && wish != "branch" && wish != "any") {
        return refuse("special_overrides.placement", "placement must be main, branch, or any");
      }
      // Drops places settled by slot as well as those given away in earlier rounds, since each
      // round adds its place to the overrides. That keeps two placements from sharing a slot.
      std::erase_if(free_places,
                    [&](const TopologyNode* node) { return overrides.has(node->slot_id); });
      if (free_places.empty()) {
        return FloorRules::_failure("special_override_capacity", "special_overrides",
                                    "floor has no free content node for a scheduled special room");
      }
      const auto wished = std::ranges::find_if(free_places, [&](const TopologyNode* node) {
        return wish == "any" || node->path_kind() == wish;
      });
      // A wish is a preference, not a condition. With branch b1 and main m1 and m2 free, "main"
      // takes m1, "any" then takes b1, and a following "branch" finds no branch left and takes m2.
      const TopologyNode* place = wished == free_places.end() ? free_places.front() : *wished;
      // The slot id is now that of the place found, so the name the override came with is kept in
      // the payload.
      placement.payload.set("special_slot_id", placement.name);
      SpecialOverrides::_merge_override(overrides, place->slot_id, placement.payload);
    }
    return {};
  }

  Value overrides = Object{};

 private:
  // Takes up a list whose items name where they go.
  Value take_list(const Value& items) {
    for (size_t i = 0; i < items.size(); ++i) {
      const std::string path = "special_overrides[" + std::to_string(i) + "]";
      Value payload = items[i];
      if (!payload.is_object()) return refuse(path, "override must be an object");
      // "slot_id" goes before "slot" when an item has both. The two are removed below because they
      // say where the override goes and are no part of it.
      const std::string name = payload[payload.has("slot_id") ? "slot_id" : "slot"].to_text();
      if (name.empty()) return refuse(path + ".slot", "override slot must be non-empty");
      payload.erase("slot_id");
      payload.erase("slot");
      add(name, payload);
    }
    return {};
  }

  // Puts an override at its slot, or keeps it until a place is found.
  void add(const std::string& name, const Value& payload) {
    const bool is_slot = std::ranges::count(nodes_, name, &TopologyNode::slot_id) > 0;
    // A payload with a placement waits even if its name is a slot of the floor; the name is then a
    // mere label. Waiting overrides of the same name are not merged, and each gets a place of its
    // own.
    if (is_slot && !payload.has("placement")) {
      SpecialOverrides::_merge_override(overrides, name, payload);
    } else {
      placements_.push_back({name, payload});
    }
  }

  // Held by reference, and the list of free places points into it, so the nodes must outlive the
  // gathering and stay unchanged meanwhile.
  const Nodes& nodes_;
  std::vector<Placement> placements_;
};

// An override for a room that is given by its id or described by an object; null for neither.
Value as_override(const Value& room) {
  if (room.is_text()) return Object{{"room_id", room}};
  return room.is_object() ? room : Value();
}

}  // namespace

// Gathers the overrides; those of the request are written over those of the rules.
Value SpecialOverrides::_resolve_special_overrides(const Value& graph_rules, const Value& request,
                                                   const Nodes& nodes) {
  Gathering gathering(nodes);
  // The order matters: a later source writes over the fields of an earlier one at the same slot.
  for (const Value* source : {&graph_rules, &request}) {
    Value fault = gathering.take((*source)["special_overrides"]);
    if (!fault.is_null()) return fault;
  }
  // Runs after both sources are in; otherwise a placement from the rules could take a slot that
  // the request names outright.
  Value fault = gathering.settle_placements();
  if (!fault.is_null()) return fault;
  return Object{{"ok", true}, {"overrides", gathering.overrides}};
}

// Adds to what is settled about a slot.
void SpecialOverrides::_merge_override(Value& overrides, const std::string& slot_id,
                                       const Value& addition) {
  overrides.set(slot_id, _with_fields(overrides[slot_id], addition));
}

Value SpecialOverrides::_with_fields(const Value& document, const Value& fields) {
  Value changed = document.as_object();
  // Fields are replaced whole, not merged in depth, and those not mentioned stay. {"room_id": "a",
  // "kind": "x"} with {"room_id": "b"} added becomes {"room_id": "b", "kind": "x"}.
  for (const auto& [name, value] : fields.members()) changed.set(name, value);
  return changed;
}

// Reserves the first free places, for battles before recoveries.
Value SpecialOverrides::_reserve_required_room_kinds(const Nodes& nodes, const Value& overrides,
                                                     int64_t combat_rooms, int64_t recovery_rooms) {
  const int64_t required = combat_rooms + recovery_rooms;
  Value changed = overrides;
  Value reservations = Value::array();
  for (const TopologyNode& node : nodes) {
    const auto reserved = static_cast<int64_t>(reservations.size());
    // Tested before the node is looked at, so with both counts at 0 nothing is reserved and the
    // overrides come back as they were.
    if (reserved >= required) break;
    if (!node.takes_content()) continue;
    // The number reserved so far picks the kind: with 2 battles and 1 recovery, counts 0 and 1
    // give combat and count 2 gives recovery.
    const char* kind = reserved < combat_rooms ? "combat" : "recovery";
    reservations.push(
        Object{{"slot_id", node.slot_id},
               {"required_room_kind", kind},
               {"replaced_special_room_id", overrides[node.slot_id].text("room_id")}});
    // Replaces the slot's override instead of merging with it, so a room settled there gives way.
    // Its id lives on in the reservation above.
    changed.set(node.slot_id,
                Object{{"required_room_kind", kind}, {"structural_requirement", true}});
  }
  if (static_cast<int64_t>(reservations.size()) < required) {
    return FloorRules::_failure(
        "required_room_capacity", "request.minimum_room_counts",
        "floor topology has too few content slots for its battle and recovery guarantees");
  }
  return Object{{"ok", true}, {"overrides", changed}, {"reservations", reservations}};
}

// Looks in all the places where a dungeon may name the room for a role.
Value SpecialOverrides::_implicit_role_override(std::string_view role, const Value& graph_rules,
                                                const Value& dungeon) {
  // Gives "boss_room_id" for "boss", but "preparation_room_id" for "boss_preparation".
  const std::string role_field =
      (role == "boss_preparation" ? "preparation" : std::string(role)) + "_room_id";
  const Value special_rooms = dungeon["special_rooms"];
  // One list is used, not a mix: if the graph rules have the field, the dungeon's list is not
  // consulted, even for a place that the rules leave out.
  const Value fixed_rooms =
      (graph_rules.has("fixed_floor_room_ids") ? graph_rules : dungeon)["fixed_floor_room_ids"];
  const Value role_room = graph_rules[role_field];
  const Value entry_room = role == "entry" ? dungeon["entry"]["room_id"] : Value();
  const int fixed_place = role == "entry" ? 0 : role == "boss_preparation" ? 1 : 2;
  const bool has_fixed_place = role == "entry" || role == "boss_preparation" || role == "boss";

  // From here on the first source that gives a text or an object wins, from the graph rules'
  // structural rooms down to the fixed list. Each further step runs only while nothing is found,
  // so their order is their rank.
  Value found = as_override(graph_rules["structural_rooms"][role]);
  if (found.is_null() && role_room.is_text()) found = as_override(role_room);
  if (found.is_null()) {
    found = as_override(special_rooms[special_rooms.has(role_field) ? role_field : role]);
  }
  if (found.is_null() && entry_room.is_text()) found = as_override(entry_room);
  // The list is read by position: 0 for the entry, 1 for the preparation and 2 for the boss. The
  // guard matters because other roles also compute place 2 and would get the boss's room.
  if (found.is_null() && has_fixed_place) found = as_override(fixed_rooms[fixed_place]);
  if (found.is_null()) found = Object{};
  // Added wherever the room came from, even if none was found, and written over an encounter that
  // the override brings itself.
  if (role == "boss" && !dungeon.text("boss_encounter_id").empty()) {
    found.set("boss_encounter_id", dungeon["boss_encounter_id"]);
  }
  return found;
}

// Gives up what was settled for rooms that may not come any more.
SpecialOverrides::Prepared SpecialOverrides::_prepare_special_overrides(const ContentDB& content,
                                                                        const Value& overrides,
                                                                        const Nodes& nodes,
                                                                        RoomFilter filter) {
  Prepared prepared = {overrides, {}};
  // Node order matters, because each skill room that is kept counts against those after it.
  for (const TopologyNode& node : nodes) {
    const Value special = overrides[node.slot_id];
    if (!node.takes_content() || !special.is_object()) continue;
    const Value room_id = special["room_id"];
    Value definition =
        room_id.as_text().empty() ? Object{} : content.get_definition("rooms", room_id.as_text());
    const bool is_unknown = !room_id.as_text().empty() && definition.empty();
    // An unknown room that is not marked as virtual keeps its override untouched; it is neither
    // filtered nor counted.
    if (is_unknown && !special.flag("allow_virtual_room")) continue;
    // The filter must judge the room as this override shapes it, so the override's fields go over
    // the definition, and its kind, where given, over both.
    definition = _with_fields(definition, special["room_fields"]);
    const Value kind = special[special.text("kind").empty() ? "room_kind" : "kind"];
    if (!kind.as_text().empty()) definition.set("room_kind", kind);
    if (filter._room_is_filtered(room_id, definition)) {
      prepared.overrides.erase(node.slot_id);
    } else if (definition.text("room_kind") == "skill_special") {
      // The filter was passed by value, so this count serves the later nodes of this loop and does
      // not reach the caller's filter.
      ++filter.skill_special_count;
      prepared.reserved_skill_special_slots.push_back(node.slot_id);
    }
  }
  return prepared;
}
