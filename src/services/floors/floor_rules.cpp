/*
 * Decides how many rooms a floor may have and refuses graph rules that leave the fixed bounds. The
 * number of rooms comes from one of three ways: dungeons with authored floors must match the
 * defaults, strategies from 2 on use a fixed span with a budget, and strategy 1 takes the most
 * particular configured range that fits inside the default. Faults come back as failure values
 * with a path into the rules, and nothing is corrected silently.
 */
#include "services/floors/floor_rules.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>

#include "services/campaign/chapter3_state.h"
#include "services/documents/chapter_context.h"

namespace {

// Both ends are allowed values; a rule whose ends are equal, such as maximum_degree, may be stated
// but not changed.
struct Limit {
  const char* rule;
  int64_t lowest;
  int64_t highest;
};

constexpr Limit kLimits[] = {
    {"maximum_degree", FloorRules::DEFAULT_MAX_DEGREE, FloorRules::DEFAULT_MAX_DEGREE},
    {"main_path_unresolved_minimum", FloorRules::DEFAULT_MAIN_ROOM_MIN,
     FloorRules::DEFAULT_MAIN_ROOM_MAX},
    {"main_path_unresolved_maximum", FloorRules::DEFAULT_MAIN_ROOM_MIN,
     FloorRules::DEFAULT_MAIN_ROOM_MAX},
    {"branch_count_minimum", 1, 1},
    {"branch_length_minimum", FloorRules::DEFAULT_BRANCH_ROOM_MIN,
     FloorRules::DEFAULT_BRANCH_ROOM_MAX},
    {"branch_length_maximum", FloorRules::DEFAULT_BRANCH_ROOM_MIN,
     FloorRules::DEFAULT_BRANCH_ROOM_MAX},
    {"coordinate_spacing", 1, 1000},
};

// The dungeons of the later chapters end with their boss and have no deeper floors.
bool has_six_authored_floors(const std::string& dungeon_id) {
  const auto is_it = [&](const auto& dungeon) { return dungeon.first == dungeon_id; };
  return std::ranges::any_of(ChapterContext::CHAPTER2_DUNGEONS, is_it) ||
         std::ranges::any_of(Chapter3State::DUNGEONS, is_it);
}

// Whether a rule names a lowest and a highest number.
bool is_pair(const Value& range) {
  // Counts the entries only; whether they are integers is checked by _node_count_bounds.
  return range.is_array() && range.size() == 2;
}

// The answer to how many rooms a floor has.
Value bounds(int64_t minimum, int64_t maximum) {
  return Object{{"ok", true}, {"minimum", minimum}, {"maximum", maximum}};
}

// Finds the bounds of a dungeon whose six floors have fixed sizes.
Value authored_floor_bounds(int64_t floor_index, const Value& rules) {
  Value range = rules["node_ranges"][std::to_string(floor_index)];
  if (range.is_object()) {
    range = Value::array({range.integer("minimum"), range.integer("maximum")});
  }
  // The range must equal the default exactly: floor 2 takes [5, 7] and nothing narrower. The index
  // is checked as well, because _node_count_default also answers floor 7, with [6, 8]. Reading
  // range[0] and range[1] below relies on this match.
  if (floor_index < 1 || floor_index > FloorRules::BOSS_FLOOR_INDEX ||
      range != FloorRules::_node_count_default("dungeon", "", floor_index)) {
    return FloorRules::_failure("invalid_graph_rules", "graph_rules.node_ranges",
                                "Finite campaign floor ranges must match their six authored "
                                "floors");
  }
  int64_t minimum = range[0].as_int();
  const int64_t maximum = range[1].as_int();
  if (floor_index != FloorRules::BOSS_FLOOR_INDEX) {
    // A budget may raise the minimum but never lower it: on floor 2, a budget of 6 gives 6 to 7, 4
    // leaves 5 to 7, and 8 exceeds the maximum and fails below.
    minimum = std::max(minimum, rules.integer("budget_min_nodes", minimum));
  }
  if (minimum > maximum) {
    return FloorRules::_failure("combat_budget_exceeded", "graph_rules.node_ranges",
                                "required combat rooms cannot fit the authored floor");
  }
  return bounds(minimum, maximum);
}

// The range that the rules state for a floor, or null. The more a rule speaks of this very floor,
// the more it counts.
Value configured_range(bool wilderness, int64_t floor_index, const Value& rules) {
  const Value by_range = rules["node_ranges"];
  // "infinite" counts only beyond the boss floor; without it, a deeper floor is looked up by its
  // own number.
  const bool deeper = floor_index > FloorRules::BOSS_FLOOR_INDEX && by_range.has("infinite");
  const Value range = by_range[deeper ? "infinite" : std::to_string(floor_index)];
  if (range["minimum"].is_int() && range["maximum"].is_int()) {
    return Value::array({range["minimum"], range["maximum"]});
  }
  // Only one of the two names is read: once node_count_by_floor is there, floor_node_counts is
  // ignored, even for floors that the former leaves out.
  const char* by_floor =
      rules.has("node_count_by_floor") ? "node_count_by_floor" : "floor_node_counts";
  // These go from the most particular to the most general; one that is not a pair is passed over
  // for the next.
  const Value candidates[] = {
      FloorRules::_floor_rule_value(rules[by_floor], floor_index),
      rules[wilderness ? "wilderness_node_count_range" : "dungeon_node_count_range"],
      rules["node_count_range"]};
  const auto* const found = std::ranges::find_if(candidates, is_pair);
  return found == std::end(candidates) ? Value() : *found;
}

// Reads a number that has nothing else around it.
std::optional<int64_t> whole_number(std::string_view digits) {
  int64_t number = 0;
  const char* const end = digits.data() + digits.size();
  // from_chars fails on empty text and on numbers beyond int64_t, and stops early in "3a", which
  // the comparison with end catches.
  const auto read = std::from_chars(digits.data(), end, number);
  if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
  return number;
}

// Whether a key such as "3-5" or "4+" speaks of a floor.
bool covers(std::string_view key, int64_t floor_index) {
  if (key.ends_with('+')) {
    const auto from = whole_number(key.substr(0, key.size() - 1));
    return from && floor_index >= *from;
  }
  // The first hyphen splits the key, so "3-5" covers 3, 4 and 5. A plain "4" is no span;
  // _floor_rule_value finds it by name.
  const size_t hyphen = key.find('-');
  if (hyphen == key.npos) return false;
  const auto from = whole_number(key.substr(0, hyphen));
  const auto to = whole_number(key.substr(hyphen + 1));
  return from && to && floor_index >= *from && floor_index <= *to;
}

}  // namespace

// Finds rules that would make something else than a floor.
Value FloorRules::_validate_structural_rules(const Value& graph_rules) {
  const auto refuse = [](const std::string& rule, const char* message) {
    return _failure("invalid_graph_rules", "graph_rules." + rule, message);
  };
  if (const Value* boss_floor = graph_rules.find("boss_floor_index")) {
    if (!boss_floor->is_int()) {
      return refuse("boss_floor_index", "Boss floor index must be an integer");
    }
    if (boss_floor->as_int() != BOSS_FLOOR_INDEX) {
      return refuse("boss_floor_index", "the Chapter 1 Boss floor is fixed at floor six");
    }
  }
  for (const Limit& limit : kLimits) {
    const Value* number = graph_rules.find(limit.rule);
    if (!number) continue;
    if (!number->is_int()) return refuse(limit.rule, "structural graph rule must be an integer");
    if (number->as_int() < limit.lowest || number->as_int() > limit.highest) {
      return refuse(limit.rule, "structural graph rule violates the frozen Phase 5 bounds");
    }
  }
  // Each number has passed its own limits by now, but the two may still cross: a minimum of 4 and
  // a maximum of 3 both lie within 2 to 4. A side left out counts with its default.
  if (graph_rules.integer("main_path_unresolved_minimum", DEFAULT_MAIN_ROOM_MIN) >
      graph_rules.integer("main_path_unresolved_maximum", DEFAULT_MAIN_ROOM_MAX)) {
    return refuse("main_path_unresolved_minimum", "main-path minimum exceeds maximum");
  }
  if (graph_rules.integer("branch_length_minimum", DEFAULT_BRANCH_ROOM_MIN) >
      graph_rules.integer("branch_length_maximum", DEFAULT_BRANCH_ROOM_MAX)) {
    return refuse("branch_length_minimum", "branch minimum exceeds maximum");
  }
  return Object{{"ok", true}};
}

Value FloorRules::_node_count_bounds(const std::string& exploration_type,
                                     const std::string& dungeon_id, int64_t floor_index,
                                     const Value& graph_rules) {
  if (has_six_authored_floors(dungeon_id)) return authored_floor_bounds(floor_index, graph_rules);
  const bool wilderness = _is_wilderness(exploration_type, dungeon_id);
  // From strategy 2 on, configured ranges are not read here: a dungeon's boss floor has three
  // rooms, and other floors have from the budget, or 5 without one, up to 8.
  if (graph_rules.integer("generation_strategy_version", 1) >= 2) {
    if (!wilderness && floor_index == BOSS_FLOOR_INDEX) return bounds(3, 3);
    return bounds(graph_rules.integer("budget_min_nodes", 5), 8);
  }
  const Value widest = _node_count_default(exploration_type, dungeon_id, floor_index);
  Value range = configured_range(wilderness, floor_index, graph_rules);
  if (range.is_null()) range = widest;
  if (!range[0].is_int() || !range[1].is_int()) {
    return _failure("invalid_graph_rules", "graph_rules.node_count",
                    "node-count range must contain integers");
  }
  const int64_t minimum = range[0].as_int();
  const int64_t maximum = range[1].as_int();
  // A rule may narrow the default but not widen it: on floor 1, whose default is [5, 6], [6, 6]
  // passes while [4, 6] and [5, 7] fail.
  if (minimum < widest[0].as_int() || maximum > widest[1].as_int() || minimum > maximum) {
    return _failure("invalid_graph_rules", "graph_rules.node_count",
                    "configured range must stay inside the frozen Phase 5 range");
  }
  return bounds(minimum, maximum);
}

// Looks for the floor itself, then for a span that covers it.
Value FloorRules::_floor_rule_value(const Value& by_floor, int64_t floor_index) {
  if (const Value* exact = by_floor.find(std::to_string(floor_index))) return *exact;
  std::vector<std::string> keys = by_floor.names();
  // Sorting as text makes the choice the same however the object is ordered. For floor 4, "3-5"
  // comes before "4+" and wins; for floor 12, "10+" comes before "4+".
  std::ranges::sort(keys);
  const auto found =
      std::ranges::find_if(keys, [&](const std::string& key) { return covers(key, floor_index); });
  return found == keys.end() ? Value() : by_floor[*found];
}

// The deeper, the more rooms.
Value FloorRules::_node_count_default(const std::string& exploration_type,
                                      const std::string& dungeon_id, int64_t floor_index) {
  // The wilderness has one range for every depth, so it is answered before the boss floor can
  // match.
  if (_is_wilderness(exploration_type, dungeon_id)) return Value::array({5, 7});
  switch (floor_index) {
    case 1:
      return Value::array({5, 6});
    case 2:
      return Value::array({5, 7});
    case BOSS_FLOOR_INDEX:
      return Value::array({3, 3});
    // Floors 3 to 5 of a dungeon, and those beyond the boss.
    default:
      return Value::array({6, 8});
  }
}

bool FloorRules::_is_wilderness(const std::string& exploration_type, const std::string&) {
  return exploration_type == "wilderness" || exploration_type == "deep_wilderness";
}

Value FloorRules::_failure(const std::string& code, const std::string& path,
                           const std::string& message) {
  // The same message stands in error and as the one entry of errors, so a caller can read either.
  return Object{{"ok", false},
                {"code", code},
                {"error", message},
                {"errors", Value::array({Object{{"path", path}, {"message", message}}})}};
}

void FloorRules::_add_error(Value& errors, const std::string& path, const std::string& message) {
  errors.push(Object{{"path", path}, {"message", message}});
}
