#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "sim/rules/rule_interpreter.h"

// The units that come into a battle together. No two share an id, nor a cell of their side.
class FieldedUnits {
 public:
  RuleResult _add_unit(const Value& unit, std::string_view path);

  bool has(const std::string& instance_id) const { return ids_.contains(instance_id); }
  void sort_by_id();

  std::vector<Value> units;

 private:
  std::set<std::string> ids_;
  std::set<std::string> cells_;
};
