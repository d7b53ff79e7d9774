#include "console/calls.h"
#include "services/floors/floor_rules.h"

void add_floor_calls(Console& console) {
  console.add("FloorGraphGenerator._validate_structural_rules",
              &FloorRules::_validate_structural_rules);
  console.add("FloorGraphGenerator._node_count_bounds", &FloorRules::_node_count_bounds);
  console.add("FloorGraphGenerator._floor_rule_value", &FloorRules::_floor_rule_value);
  console.add("FloorGraphGenerator._node_count_default", &FloorRules::_node_count_default);
  console.add("FloorGraphGenerator._is_wilderness", &FloorRules::_is_wilderness, {""});
}
