#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/value.h"
#include "services/floors/floor_request.h"

// Examines a finished floor: whether it is what was asked for, and whether it is a floor at all. It
// reports every fault that it finds, in a fixed order, and mends none.
class FloorGate {
 public:
  // Whoever has just hashed the graph may say so, which spares a second time.
  FloorGate(const Value& graph, const FloorRequest& request, std::string known_hash = "");

  // {ok, errors: [{path, message}], computed_hash, node_count, edge_count}
  Value verdict();

 private:
  // A room as most checks read it.
  struct Room {
    std::string_view id;  // under which the graph has it
    const Value* node;
    std::string_view kind;
    std::string_view role;
    Value definition;
    std::vector<const Room*> neighbours;
  };

  void fault(const std::string& path, const std::string& message);
  void room_fault(const Room& room, const std::string& field, const std::string& message);
  void adjacency_fault(const Room& room, const std::string& message);

  Room* find_room(const std::string& id);
  int64_t count_rooms(auto holds) const { return std::ranges::count_if(rooms_, holds); }

  void compare_with_request();
  void check_rules();
  void read_graph();
  void check_size();
  void check_rooms();
  void check_room_form(const Room& room);
  void check_room_choice(const Room& room);
  void check_room_counts();
  void check_roles();
  void check_edges();
  void check_exit_points();
  void check_ways();
  void check_branch();
  bool matches_edges(const Value& adjacency) const;
  void check_snapshots();

  const Value& graph_;
  const FloorRequest& request_;
  std::string hash_;
  const int64_t strategy_;
  Value rules_ = Object{};
  bool is_boss_floor_ = false;
  Value nodes_;
  Value edges_;
  std::vector<Room> rooms_;  // by id
  Value errors_ = Value::array();

  // What is found while the rooms are walked.
  std::vector<std::string_view> node_ids_seen_;
  std::vector<std::pair<int64_t, int64_t>> positions_seen_;
  Value limited_rooms_seen_ = Value::array();
};
