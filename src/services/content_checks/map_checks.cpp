/*
 * Checks a map's kind, its travel edges and its lists of ids. Kinds of values are judged first,
 * then their contents, and edges are compared with one another within a single map.
 */
#include "services/content_checks/map_checks.h"

#include <set>

void MapChecks::check_map(const ContentPlace& map) {
  constexpr WordList kIdLists = {"arrival_random_ids", "side_quest_ids", "mandatory_event_ids",
                                 "service_ids"};

  _validate_typed_fields(map, {"map_kind"}, Value::Kind::kText);
  _validate_typed_fields(map, {"travel_edges"}, Value::Kind::kArray);
  _validate_typed_fields(map, kIdLists, Value::Kind::kArray);
  map.require({"map_kind"}, {"hub", "outer"}, "illegal_enum", "Map kind must be hub or outer.");
  _validate_map_edges(map["travel_edges"]);
  for (const std::string_view list : kIdLists) {
    // Without the guard a missing list would be faulted as neither text nor array, though these
    // lists are optional.
    if (map->has(list)) _validate_reference_value(list, map[list]);
  }
}

void MapChecks::_validate_map_edges(const ContentPlace& edges) {
  // A missing or wrongly typed list ends here; the caller's kind check covers the latter.
  if (!edges->is_array()) return;
  std::set<std::string> targets;
  for (const ContentPlace& edge : edges) {
    if (!edge.must_be_object("invalid_structure", "Map edge must be an object.")) continue;
    _validate_exact_dictionary_keys(edge, {"map_id", "time_cost"});
    edge.require({"map_id"}, Is::filled_text, "dangling_reference",
                 "Map edge requires a stable map ID.");
    edge.require({"time_cost"}, Is::positive, "invalid_value", "Map edge time must be positive.");
    // Insertion fails for a target already seen, so the first edge stands and each repeat is
    // reported.
    if (!targets.insert((*edge)["map_id"].to_text()).second) {
      edge["map_id"].fault("duplicate_stable_candidate", "Map edge target is duplicated.");
    }
  }
}
