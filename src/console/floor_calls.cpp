/*
 * Makes the building and checking of floor graphs, the preview of boss floors and the scaling of
 * encounters callable by name from a line of JSON. Whole steps such as generate and validate_graph
 * stand beside the helpers they can be examined with, so a single rule can be tried on its own
 * input. FloorGraphGenerator names lead to four classes: FloorGraphGenerator itself, RoomPools,
 * SpecialOverrides and RoomFilter.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/builds/encounter_scaling.h"
#include "services/floors/boss_floor_preview.h"
#include "services/floors/floor_graph_generator.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_pools.h"
#include "services/floors/special_overrides.h"

// A line finds its function by the text alone, so each entry needs a name of its own, even when
// two functions live in different classes.
void add_floor_calls(Console& console) {
  console.add("FloorGraphGenerator.generate", &FloorGraphGenerator::generate);
  console.add("FloorGraphGenerator.validate_graph", &FloorGraphGenerator::validate_graph);
  console.add("FloorGraphGenerator._build_adjacency", &FloorGraphGenerator::_build_adjacency);
  console.add("FloorGraphGenerator._hash_graph", &FloorGraphGenerator::_hash_graph);
  console.add("FloorGraphGenerator._reachable_ids", &FloorGraphGenerator::_reachable_ids);
  console.add("FloorGraphGenerator._shortest_distance", &FloorGraphGenerator::_shortest_distance);
  console.add("FloorGraphGenerator.exit_guard_ids", &FloorGraphGenerator::exit_guard_ids);
  console.add("FloorGraphGenerator.exit_guard_blocks", &FloorGraphGenerator::exit_guard_blocks);
  console.add("FloorGraphGenerator.exit_guard_survives_replacement",
              &FloorGraphGenerator::exit_guard_survives_replacement);
  console.add("FloorGraphGenerator._validate_structural_rules",
              &FloorGraphGenerator::_validate_structural_rules);
  console.add("FloorGraphGenerator._node_count_bounds", &FloorGraphGenerator::_node_count_bounds);
  console.add("FloorGraphGenerator._floor_rule_value", &FloorGraphGenerator::_floor_rule_value);
  console.add("FloorGraphGenerator._node_count_default", &FloorGraphGenerator::_node_count_default);
  console.add("FloorGraphGenerator._is_wilderness", &FloorGraphGenerator::_is_wilderness, {""});
  console.add("BossFloorPreview.eligible", &BossFloorPreview::eligible);
  console.add("BossFloorPreview.freeze", &BossFloorPreview::freeze);
  console.add("BossFloorPreview.graph", &BossFloorPreview::graph);
  // A call that leaves out the last argument passes an empty array here, not null.
  console.add("BossFloorPreview.validate", &BossFloorPreview::validate, {Value::array()});
  // The FloorGraphGenerator prefix comes back after the boss floors, now for functions of other
  // classes. A new helper in RoomPools, SpecialOverrides or RoomFilter that is to join this family
  // needs the same prefix, not that of its class.
  console.add("FloorGraphGenerator._resolve_room_pool", &RoomPools::_resolve_room_pool);
  console.add("FloorGraphGenerator._resolve_room_category_weights",
              &RoomPools::_resolve_room_category_weights);
  console.add("FloorGraphGenerator._default_kind_for_role", &RoomPools::_default_kind_for_role);
  console.add("FloorGraphGenerator._normalized_id_array", &RoomPools::_normalized_id_array);
  console.add("FloorGraphGenerator._merged_id_arrays", &RoomPools::_merged_id_arrays);
  console.add("FloorGraphGenerator._merge_override", &SpecialOverrides::_merge_override);
  console.add("FloorGraphGenerator._implicit_role_override",
              &SpecialOverrides::_implicit_role_override);
  console.add("FloorGraphGenerator._primary_granted_skill_id",
              &RoomFilter::_primary_granted_skill_id);
  console.add("FloorGraphGenerator._find_granted_skill_id", &RoomFilter::_find_granted_skill_id);
  // This entry keeps the prefix of its own class, EncounterScaling.
  console.add("EncounterScaling.strength_stage", &EncounterScaling::strength_stage);
}
