#pragma once

#include <algorithm>
#include <string>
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
  void fault(const std::string& path, const std::string& message);
  void node_fault(const std::string& key, const std::string& field, const std::string& message);
  bool is_node(const std::string& id) const { return nodes_.has(id); }

  // How many nodes are such as the condition says.
  int64_t count_rooms(auto holds) const {
    return std::ranges::count_if(rooms_, holds, &Member::value);
  }

  void compare_with_request();
  void check_rules();
  void check_rooms();
  void check_room_form(const Member& room);
  void check_room_choice(const Member& room);
  void check_room_counts();
  void check_roles();
  void check_edges();
  void check_exit_points();
  void check_ways();
  void check_branch();
  void check_snapshots();

  const Value& graph_;
  const FloorRequest& request_;
  std::string hash_;
  const int64_t strategy_;
  Value rules_;
  bool is_boss_floor_ = false;
  Value nodes_ = Object{};
  Value edges_ = Value::array();
  std::vector<const Member*> rooms_;  // the nodes, by key
  Value adjacency_;                   // as the edges have it
  Value errors_ = Value::array();

  // What is found while the rooms are walked.
  Value node_ids_seen_ = Value::array();
  std::vector<std::pair<int64_t, int64_t>> positions_seen_;
  Value limited_rooms_seen_ = Value::array();
};
