#pragma once

#include <string>

#include "core/value.h"
#include "services/documents/exploration_state.h"

// How large a floor may be and how its rooms may hang together. Dungeons state their own rules, but
// only within these bounds.
//
// A failure is {ok: false, code, error, errors: [{path, message}]}.
struct FloorRules {
  static constexpr int64_t BOSS_FLOOR_INDEX = ExplorationState::BOSS_FLOOR_INDEX;
  static constexpr int64_t DEFAULT_MAX_DEGREE = 3;
  // Rooms between entry and exit, and rooms on the one branch.
  static constexpr int64_t DEFAULT_MAIN_ROOM_MIN = 2;
  static constexpr int64_t DEFAULT_MAIN_ROOM_MAX = 4;
  static constexpr int64_t DEFAULT_BRANCH_ROOM_MIN = 1;
  static constexpr int64_t DEFAULT_BRANCH_ROOM_MAX = 3;
  // Elite rooms of a dungeon above its boss, over all floors.
  static constexpr int64_t MAX_ELITE_ROOMS = 2;
  // Rooms of one floor that do the prince good.
  static constexpr int64_t MAX_BENEFIT_ROOMS = 2;

  // {ok}, or the first rule that leaves its bounds.
  static Value _validate_structural_rules(const Value& graph_rules);
  // {ok, minimum, maximum}: how many rooms a floor has, an exit point not counted.
  static Value _node_count_bounds(const std::string& exploration_type,
                                  const std::string& dungeon_id, int64_t floor_index,
                                  const Value& graph_rules);
  // What an object keyed by floors gives a floor: "4" wins over "3-5" and "4+". Null for nothing.
  static Value _floor_rule_value(const Value& by_floor, int64_t floor_index);
  // The widest range of rooms that a floor's own rules may narrow, as [minimum, maximum].
  static Value _node_count_default(const std::string& exploration_type,
                                   const std::string& dungeon_id, int64_t floor_index);
  // The wilderness has no boss floor and no limit on elite rooms.
  static bool _is_wilderness(const std::string& exploration_type,
                             const std::string& dungeon_id = "");

  static Value _failure(const std::string& code, const std::string& path,
                        const std::string& message);
  static void _add_error(Value& errors, const std::string& path, const std::string& message);
};
