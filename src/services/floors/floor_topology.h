#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/value.h"
#include "services/floors/floor_request.h"
#include "services/floors/floor_stream.h"

// A place for a room, before any room is chosen.
struct TopologyNode {
  std::string slot_id;  // "entry", "main-01" …, "exit", "branch-01" …, or what its role is called
  std::string_view role;
  int64_t path_index;
  int64_t x;
  int64_t y;
  Value node_id = {};
  Value instance_id = {};  // of its room

  // "main" for all between the entry and the exit, "branch" or "exit_point".
  std::string_view path_kind() const {
    return role == "branch" || role == "exit_point" ? role : "main";
  }

  // Whether a floor may put there whatever it likes.
  bool takes_content() const { return role == "main" || role == "branch"; }
};

// How a floor's rooms hang together: a way from the entry to the exit, and one branch of it.
//
//   entry - main-01 - main-02 - main-03 - exit
//                        |
//                    branch-01 - branch-02 - exit-point-01
struct FloorTopology {
  static constexpr std::string_view ROLE_ENTRY = "entry";
  static constexpr std::string_view ROLE_MAIN = "main";
  static constexpr std::string_view ROLE_BRANCH = "branch";
  static constexpr std::string_view ROLE_EXIT = "exit";
  static constexpr std::string_view ROLE_BOSS_PREPARATION = "boss_preparation";
  static constexpr std::string_view ROLE_BOSS = "boss";
  static constexpr std::string_view ROLE_EXIT_POINT = "exit_point";
  static constexpr const char* EXIT_POINT_SLOT = "exit-point-01";

  // A way and a branch of random lengths within the bounds.
  static FloorTopology _random_topology(const FloorRequest& request, int64_t node_minimum,
                                        int64_t node_maximum, const Value& graph_rules,
                                        FloorStream& stream);
  // Entry, preparation, boss.
  static FloorTopology _boss_topology(const FloorRequest& request);
  // Hangs an exit point on the branch if the floor is lucky. Answers what the floor's document
  // keeps about it, or a failure.
  Value _maybe_append_exit_point_topology(RngService& rng, const FloorRequest& request,
                                          const Value& graph_rules, bool is_boss_floor,
                                          Value& stream_records);

  Value failure;  // null when there is a topology
  // The way from the entry to the exit, then the branch outwards, then the exit point.
  std::vector<TopologyNode> nodes;
  std::vector<std::pair<size_t, size_t>> edges;  // places in `nodes`
  Value branch_attachment_id = "";               // the room from which the branch leads

 private:
  // Adds a room and the edge that leads to it.
  void append(const FloorRequest& request, TopologyNode node, size_t from);
};
