// What the gate asks of each room, and of all of them together.
#include <algorithm>

#include "services/floors/floor_gate.h"
#include "services/floors/floor_rules.h"
#include "services/floors/room_filter.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr char kNoSelection[] = "selection result must be snapshotted";

}  // namespace

// A node that is not an object gets one fault and skips both room checks, since these read its
// fields. It stays in rooms_ all the same, so the checks over the whole floor still walk past it.
// Rooms come in id order, so of two that clash, the later id takes the blame.
void FloorGate::check_rooms() {
  for (const Room& room : rooms_) {
    if (!room.node->is_object()) {
      room_fault(room, "", "node must be an object");
      continue;
    }
    check_room_form(room);
    check_room_choice(room);
  }
}

// Finds fields of a room that are missing, of the wrong kind or not its own.
void FloorGate::check_room_form(const Room& room) {
  const Value& node = *room.node;
  const std::string& instance_id = node.text("instance_id");
  if (instance_id != room.id) {
    room_fault(room, "instance_id", "dictionary key must equal room instance ID");
  }
  if (!RngService::is_valid_context_id(instance_id)) {
    room_fault(room, "instance_id", "room instance ID is not stable/canonical");
  }
  // Bound by reference because node_ids_seen_ keeps a view of this text, which must outlive the
  // walk over the rooms.
  const std::string& node_id = node.text("node_id");
  if (!RngService::is_valid_context_id(node_id)) {
    room_fault(room, "node_id", "node ID is not stable/canonical");
  } else if (std::ranges::count(node_ids_seen_, node_id) > 0) {
    // An ID that is malformed is reported for that alone, not as a duplicate too, but it is
    // remembered either way.
    room_fault(room, "node_id", "duplicate node ID");
  }
  node_ids_seen_.push_back(node_id);

  const Value position = node["position"];
  const Value x = position["x"];
  const Value y = position["y"];
  // The pair is made before the types are known, yet it is compared and stored only once both
  // coordinates prove to be integers. If three rooms claim (1, 2), the first takes the place and
  // the other two are each reported.
  const std::pair place(x.as_int(), y.as_int());
  if (!x.is_int() || !y.is_int()) {
    room_fault(room, "position", "position must use integer x/y coordinates");
  } else if (std::ranges::count(positions_seen_, place) > 0) {
    room_fault(room, "position", "node positions overlap");
  } else {
    positions_seen_.push_back(place);
  }

  // The text fields need only be strings, and an empty one passes. An exit-point room depends on
  // that, as check_exit_points demands an empty room_id from it.
  const struct {
    const char* field;
    bool is_sound;
    const char* message;
  } fields[] = {
      {"room_id", node["room_id"].is_text(), "field must be a string"},
      {"room_kind", node["room_kind"].is_text(), "field must be a string"},
      {"status", node["status"].is_text(), "field must be a string"},
      {"encounter_id", node["encounter_id"].is_text(), "field must be a string"},
      {"definition_snapshot", room.definition.is_object(), "room definition must be snapshotted"},
      {"room_selection", node["room_selection"].is_object(), kNoSelection},
      {"encounter_selection", node["encounter_selection"].is_object(), kNoSelection},
      {"reward_selection", node["reward_selection"].is_object(), kNoSelection},
  };
  for (const auto& [field, is_sound, message] : fields) {
    if (!is_sound) room_fault(room, field, message);
  }
}

// Finds rooms that should not have been chosen.
void FloorGate::check_room_choice(const Room& room) {
  const Value room_id = (*room.node)["room_id"];
  // Exclusion binds just the main and branch roles. A room in another role, such as entry or boss,
  // may be one that the request excludes.
  if ((room.role == "main" || room.role == "branch") &&
      request_.all_excluded_room_ids.contains(room_id)) {
    room_fault(room, "room_id", "excluded room was generated");
  }
  // This applies to a room in whatever role. The ID is pushed even when it is there already, so a
  // third copy is reported as well as the second.
  if (room.definition.flag("once_per_run") || room.definition.flag("once_per_exploration")) {
    if (limited_rooms_seen_.contains(room_id)) {
      room_fault(room, "room_id", "once-limited room is duplicated on the generated floor");
    }
    limited_rooms_seen_.push(room_id);
  }
  const Value selection = (*room.node)["room_selection"];
  // Only this mode rolls a kind before a room, so only here must the roll be on record. If the
  // roll says "combat" and the room is "elite", the snapshot does not explain the room and a fault
  // follows.
  if (selection.text("selection_mode") == "room_kind_then_definition_weight") {
    const Value kind = selection["room_kind_selection"];
    if (!kind.is_object()) {
      room_fault(room, "room_selection.room_kind_selection",
                 "category-first room selection must snapshot the room-kind roll");
    } else if (kind.text("selected_id") != room.kind) {
      room_fault(room, "room_selection.room_kind_selection",
                 "selected room kind does not match the chosen category");
    }
  }
  if (room.kind == "skill_special" && !request_.learned_skill_ids.empty() &&
      request_.learned_skill_ids.contains(RoomFilter::_primary_granted_skill_id(room.definition))) {
    room_fault(room, "room_id", "skill-special room grants an already learned skill");
  }
}

// Compares how many rooms of each kind there are with what a floor needs and may have.
void FloorGate::check_room_counts() {
  const auto count_kind = [&](const char* kind) {
    return count_rooms([&](const Room& room) { return room.kind == kind; });
  };
  // An elite room is a battle too: two combat rooms and one elite satisfy a minimum of three.
  const int64_t battles = count_kind("combat") + count_kind("elite");
  const int64_t benefits =
      count_rooms([](const Room& room) { return room.definition.flag("benefit_room"); });
  // A combat room whose definition carries the flag counts both as a battle and towards the elite
  // cap. An elite room with the flag still counts once.
  const int64_t elites = count_rooms([](const Room& room) {
    return room.kind == "elite" || room.definition.flag("counts_toward_elite_cap");
  });
  if (battles < request_.minimum_combat_rooms) {
    fault("graph.nodes", "graph does not contain the required number of battle rooms");
  }
  // From strategy 2 on, the graph states its own number of benefit rooms. The default of -1 equals
  // no real count, so a graph that leaves the field out fails here.
  if (strategy_ >= 2) {
    if (benefits > FloorRules::MAX_BENEFIT_ROOMS ||
        benefits != graph_.integer("benefit_room_count", -1)) {
      fault("graph.benefit_room_count", "floor benefit budget does not match room instances");
    }
    if (!is_boss_floor_ && battles == 0) {
      fault("graph.nodes", "ordinary floors require at least one combat room");
    }
    if (is_boss_floor_ && benefits != FloorRules::MAX_BENEFIT_ROOMS) {
      fault("graph.nodes", "boss preparation and reward must occupy exactly two benefit nodes");
    }
  }
  if (count_kind("recovery") < request_.minimum_recovery_rooms) {
    fault("graph.nodes", "graph does not contain the required number of recovery rooms");
  }
  // The cap runs over the whole exploration, so elites met on earlier floors are added. With the
  // cap of two that the message names, one met earlier and two here make three, which is a fault.
  // Wilderness floors and the boss floor are exempt.
  if (!request_.is_wilderness && request_.floor_index < FloorRules::BOSS_FLOOR_INDEX &&
      elites + request_.preboss_elite_count > FloorRules::MAX_ELITE_ROOMS) {
    fault("graph.nodes", "floors one through five contain more than two cumulative elite rooms");
  }
  // The request brings the count from before this floor and the nodes add their own. The graph
  // must state exactly that sum, which the generator reaches by another route, counting slots as
  // it settles or builds them.
  const int64_t skill_rooms = request_.skill_special_room_count + count_kind("skill_special");
  if (skill_rooms > RoomFilter::MAX_SKILL_SPECIAL_ROOMS) {
    fault("graph.nodes", "an exploration contains more than two cumulative skill-special rooms");
  }
  if (graph_.integer("skill_special_room_count_after", -1) != skill_rooms) {
    fault("graph.skill_special_room_count_after",
          "skill-special count does not match generated nodes");
  }
}

// Looks for the rooms that every floor has once.
void FloorGate::check_roles() {
  const auto count_role = [&](const char* role) {
    return count_rooms([&](const Room& room) { return room.role == role; });
  };
  if (!find_room(graph_.text("entry_node_id"))) {
    fault("graph.entry_node_id", "entry node is absent");
  }
  if (!find_room(graph_.text("exit_node_id"))) fault("graph.exit_node_id", "exit node is absent");
  if (count_role("entry") != 1) fault("graph.nodes", "graph must contain exactly one entry role");
  // An ordinary floor is done after its exit role. A boss floor is asked for its preparation and
  // boss roles instead, and its edges are counted exactly, so a third edge of whatever sort is a
  // fault.
  if (!is_boss_floor_) {
    if (count_role("exit") != 1) {
      fault("graph.nodes", "random floor must contain exactly one exit role");
    }
    return;
  }
  if (count_role("boss_preparation") != 1 || count_role("boss") != 1) {
    fault("graph.nodes", "Boss floor requires one preparation room and one Boss room");
  }
  if (edges_.size() != 2) {
    fault("graph.edges", "Boss floor must be the fixed three-node chain");
  }
}
