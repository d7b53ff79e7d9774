#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/floors/floor_topology.h"
#include "services/floors/room_filter.h"

// What is settled about a floor's rooms before any is drawn, by slot: quest rooms, rooms that a
// dungeon always has, kinds of rooms that a floor must not lack.
struct SpecialOverrides {
  using Nodes = std::vector<TopologyNode>;

  // Gathers what the graph rules and the request ask for, either at a slot or at any free place of
  // the main path or the branch: {ok, overrides}.
  static Value _resolve_special_overrides(const Value& graph_rules, const Value& request,
                                          const Nodes& nodes);
  // Writes an addition over what a slot has.
  static void _merge_override(Value& overrides, const std::string& slot_id, const Value& addition);
  // A document with the given fields written over its own, if it has any.
  static Value _with_fields(const Value& document, const Value& fields);
  // Keeps places free for as many battles and recoveries: {ok, overrides, reservations}.
  static Value _reserve_required_room_kinds(const Nodes& nodes, const Value& overrides,
                                            int64_t combat_rooms, int64_t recovery_rooms);
  // The room that a dungeon has for a role, such as its entry; empty when it has none.
  static Value _implicit_role_override(std::string_view role, const Value& graph_rules,
                                       const Value& dungeon);

  struct Prepared {
    Value overrides;
    std::vector<std::string> reserved_skill_special_slots;
  };
  // Drops those whose room may not be generated any more; their places are drawn instead.
  static Prepared _prepare_special_overrides(const ContentDB& content, const Value& overrides,
                                             const Nodes& nodes, RoomFilter filter);
};
