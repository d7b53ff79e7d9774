/*
 * Works out travel on the chapter's map from the map definitions in the content and the place and
 * time written in the chapter. preview_move judges a single road from the present place, and both
 * the list of destinations and the nodes of the drawn graph take their answers from it.
 * after_travel instead searches over many roads and gives back a changed copy of the chapter.
 * Nothing is kept between calls, and the chapter that is passed in stays as it was.
 */
#include "services/world/map_service.h"

#include <algorithm>
#include <map>
#include <vector>

#include "core/failure.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"

namespace {

// The first road of a map to another; empty when there is none.
Value direct_edge(const Value& map, const std::string& target_map_id) {
  for (const Value& edge : map["travel_edges"]) {
    if (edge.text("map_id") == target_map_id) return edge;
  }
  return Object{};
}

// A location as the map shows it.
Value node(const ContentDB& content, const Value& chapter, const std::string& map_id) {
  // preview_move refuses the present place with "same_location", so it is answered before that
  // call.
  if (map_id == chapter.text("location_id")) {
    return Object{{"map_id", map_id}, {"current", true}, {"adjacent", false},
                  {"enabled", true},  {"time_cost", 0},  {"disabled_reason", ""}};
  }
  const Value move = MapService::preview_move(content, chapter, map_id);
  // A refusal that brings no disabled_reason shows its code instead.
  return Object{{"map_id", map_id},
                {"current", false},
                {"adjacent", move.flag("adjacent")},
                {"enabled", move.flag("enabled")},
                {"time_cost", move.integer("time_cost")},
                {"disabled_reason", move.text_or("disabled_reason", move.text("code"))}};
}

}  // namespace

Value MapService::preview_move(const ContentDB& content, const Value& chapter,
                               const std::string& target_map_id) {
  if (!content.is_loaded()) return failure("content_db_unavailable", "ContentDB must be loaded");
  const std::string& source = chapter.text("location_id");
  const Value maps = ChapterContext::map_ids(chapter);
  // Both ends are checked against the chapter before a definition is read, so a map that the
  // content knows but the chapter lacks gives "inactive_chapter", not "unknown_map".
  if (!maps.contains(source) || !maps.contains(target_map_id)) {
    return failure("inactive_chapter", "map is outside the active chapter");
  }
  if (source == target_map_id) {
    return failure("same_location", "current node opens the location panel");
  }
  const Value map = content.get_definition("maps", source);
  if (map.empty() || content.get_definition("maps", target_map_id).empty()) {
    return failure("unknown_map", "source or target map ID is unknown");
  }
  const Value edge = direct_edge(map, target_map_id);
  if (edge.empty()) {
    Value refused = failure("not_adjacent", "movement is restricted to directly connected nodes");
    refused.set_all({{"source_map_id", source},
                     {"target_map_id", target_map_id},
                     {"enabled", false},
                     {"adjacent", false},
                     {"disabled_reason", "not_adjacent"}});
    return refused;
  }
  const int64_t cost = edge.integer("time_cost");
  const int64_t available = chapter.integer("time_current");
  // What blocks the chapter is named before a lack of time. With 3 left, a road of 3 is still open
  // and its shortfall is 0; a road of 4 gives "insufficient_time" and a shortfall of 1.
  std::string reason = Chapter1State::blocking_reason(chapter);
  if (reason.empty() && cost > available) reason = "insufficient_time";
  // Here ok only says that a road exists. Whether it can be taken now is in enabled.
  return Object{{"ok", true},
                {"path", Value::array({source, target_map_id})},
                {"time_cost", cost},
                {"source_map_id", source},
                {"target_map_id", target_map_id},
                {"time_available", available},
                {"time_shortfall", std::max<int64_t>(0, cost - available)},
                {"adjacent", true},
                {"enabled", reason.empty()},
                {"disabled_reason", reason}};
}

Value MapService::list_destinations(const ContentDB& content, const Value& chapter) {
  Value moves = Value::array();
  const Value map = content.get_definition("maps", chapter.text("location_id"));
  for (const Value& edge : map["travel_edges"]) {
    moves.push(preview_move(content, chapter, edge.text("map_id")));
  }
  // Sorting by target keeps the order independent of how the content lists the roads.
  moves.sort([](const Value& left, const Value& right) {
    return left.text("target_map_id") < right.text("target_map_id");
  });
  return moves;
}

// Looks at a place again whenever a shorter way to it was found.
Value MapService::after_travel(const ContentDB& content, const Value& chapter,
                               const std::string& target_map_id) {
  const Value maps = ChapterContext::map_ids(chapter);
  std::vector<std::string> reached = {
      chapter.text_or("location_id", ChapterContext::base_location(chapter))};
  std::map<std::string, int64_t> time_left = {{reached[0], chapter.integer("time_current")}};
  // The list serves as a queue and grows while it is walked, which is why the loop counts instead
  // of using iterators.
  for (size_t next = 0; next < reached.size(); ++next) {
    // A copy, because push_back below may move the strings of the list.
    const std::string source = reached[next];
    for (const Value& edge : content.get_definition("maps", source)["travel_edges"]) {
      const std::string& target = edge.text("map_id");
      const int64_t left = time_left[source] - edge.integer("time_cost");
      const auto known = time_left.find(target);
      // Say 10 is left, a road to B costs 6, one to C costs 2, and C to B costs 3. B is first
      // reached with 4 left, then through C with 5, and is queued again so that the places behind
      // it gain too. An equal time does not count, so roads that cost 0 cannot go round for ever.
      const bool is_shorter = known == time_left.end() || known->second < left;
      if (left <= 0 || !is_shorter || !maps.contains(target)) continue;
      time_left[target] = left;
      reached.push_back(target);
    }
  }
  // The start is known from the beginning, so asking for it gives the chapter with its time
  // unchanged.
  if (!maps.contains(target_map_id) || !time_left.contains(target_map_id)) return {};
  Value there = chapter;
  there.set_all({{"location_id", target_map_id}, {"time_current", time_left[target_map_id]}});
  return there;
}

// A road that leads both ways is drawn once, with the cost that is found first.
Value MapService::graph_model(const ContentDB& content, const Value& chapter) {
  const Value maps = ChapterContext::map_ids(chapter);
  Value nodes = Value::array();
  std::map<std::string, Value> edges;
  for (const Value& map : content.get_definitions("maps")) {
    const std::string& id = map.text("id");
    if (!maps.contains(id)) continue;
    nodes.push(node(content, chapter, id));
    for (const Value& edge : map["travel_edges"]) {
      const std::string& target = edge.text("map_id");
      if (!maps.contains(target)) continue;
      // Ordering the two ends gives both directions one id: "b" to "a" and "a" to "b" are both
      // "a--b".
      const auto& [from, to] = std::minmax(id, target);
      const std::string edge_id = from + "--" + to;
      edges.try_emplace(
          edge_id,
          Object{
              {"edge_id", edge_id}, {"from", from}, {"to", to}, {"time_cost", edge["time_cost"]}});
    }
  }
  Value roads = Value::array();
  for (const auto& [id, edge] : edges) roads.push(edge);
  return Object{{"nodes", nodes}, {"edges", roads}};
}
