#pragma once

#include <string>

#include "core/value.h"

// Questions about a floor's graph, whose rooms are its `nodes` by instance id. They read its
// `edges`, so that rooms which were added later count too.
struct FloorQueries {
  // Every room's neighbours, sorted.
  static Value _build_adjacency(const Value& nodes, const Value& edges);
  // {ok, text, hash} of a graph without its own hash.
  static Value _hash_graph(const Value& graph);

  // Whether two rooms are next to each other; every way leads in both directions.
  static bool _has_edge(const Value& graph, const std::string& one_id, const std::string& other_id);
  // An object with every id that can be reached from a start, itself included.
  static Value _reachable_ids(const std::string& start_id, const Value& adjacency);
  // The number of edges between two rooms; -1 when no way leads there.
  static int64_t _shortest_distance(const std::string& start_id, const std::string& target_id,
                                    const Value& adjacency);

  // Whether a room is an ordinary battle, which guards an exit next to it.
  static bool can_guard(const Value& room);
  // The ordinary battles right before an exit. They must be won before anyone may go down.
  static Value exit_guard_ids(const Value& graph, const std::string& exit_node_id);
  // Whether any guard of an exit is still undefeated.
  static bool exit_guard_blocks(const Value& graph, const std::string& exit_node_id,
                                const Value& resolved_node_ids);
  // Whether the exit is still guarded when a room becomes another.
  static bool exit_guard_survives_replacement(const Value& graph, const std::string& exit_node_id,
                                              const std::string& node_id);
};
