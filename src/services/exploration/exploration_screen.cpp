/*
 * Turns a run into the value that the exploration screen shows. model passes the parts of the run
 * on as they are and has graph_model work out the floor. graph_model marks the rooms with what the
 * expedition knows of them and sorts them, without changing the exploration it reads.
 */
#include "services/exploration/exploration_screen.h"

#include <utility>

#include "services/floors/floor_queries.h"

Value ExplorationScreen::model(const Value& run, const Value& entries) {
  const Value chapter = run["chapter1"];
  const Value exploration = chapter["exploration"];
  return Object{{"ok", true},
                {"document", run},
                {"chapter1", chapter},
                {"entries", entries},
                {"exploration", exploration},
                {"graph_model", graph_model(exploration)}};
}

Value ExplorationScreen::graph_model(const Value& exploration) {
  if (!exploration.is_object()) return Object{};
  const Value graph = exploration["current_floor_graph"];
  const std::string& current = exploration.text("current_room_instance_id");
  Value nodes = Value::array();
  for (const auto& [key, room] : graph["nodes"].members()) {
    if (!room.is_object()) continue;
    const std::string& id = room.text("instance_id");
    // The marks go onto a copy, so they do not end up in the saved graph.
    Value node = room;
    node.set_all({{"current", id == current},
                  {"adjacent", FloorQueries::_has_edge(graph, current, id)},
                  {"discovered", exploration["discovered_node_ids"].contains(id)},
                  {"cleared", exploration["cleared_node_ids"].contains(id)}});
    nodes.push(node);
  }
  // Rooms that were added later have no node id.
  const auto place_of = [](const Value& node) {
    return std::pair(node.text("node_id"), node.text("instance_id"));
  };
  // Pairs compare node_id first and instance_id on a tie, so rooms without a node_id still get a
  // fixed order among themselves.
  nodes.sort([&](const Value& one, const Value& other) { return place_of(one) < place_of(other); });
  return Object{{"nodes", nodes},
                {"edges", graph["edges"].as_array()},
                {"graph_hash", graph.text("graph_hash")}};
}
