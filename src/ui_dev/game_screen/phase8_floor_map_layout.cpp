// Where the rooms of a floor lie on its map.
#include <algorithm>
#include <cmath>
#include <limits>
#include <set>
#include <tuple>
#include <vector>

#include "ui_dev/game_screen/phase8_floor_map.h"

namespace {

using Places = Phase8FloorMap::Places;

constexpr int kColumns = 4;
constexpr int kRows = 6;

// The middles of the outermost cards.
Vec2 first_place() {
  return Phase8FloorMap::INSET + Phase8FloorMap::CARD_SIZE / 2;
}
Vec2 room_between() {
  return Phase8FloorMap::MAP_SIZE - first_place() * 2;
}
// A place by its shares of the way from the first to the last one.
Vec2 place_at(Vec2 shares) {
  return first_place() + room_between() * shares;
}

float squared_distance(Vec2 a, Vec2 b) {
  const Vec2 way = a - b;
  return way.x * way.x + way.y * way.y;
}

// How much of other cards a card would cover, with a little air around it.
float overlap(Vec2 place, const Places& others) {
  constexpr float kAir = 8;
  const auto card = [](Vec2 middle) {
    return Rect{middle - Phase8FloorMap::CARD_SIZE / 2, Phase8FloorMap::CARD_SIZE};
  };
  const Rect wanted = card(place).grown(kAir);
  float covered = 0;
  for (const auto& [id, other] : others) {
    const Vec2 common = wanted.common(card(other)).size;
    covered += common.x * common.y;
  }
  return covered;
}

bool is_like(float a, float b) {
  constexpr float kTolerance = 0.00001f;
  return std::abs(a - b) <= std::max(kTolerance, kTolerance * std::abs(a));
}

// The free place next to an anchor, or the one where a card is least in the way.
Vec2 free_place(Vec2 anchor, const Places& others) {
  constexpr int kSteps = 32;
  Vec2 best;
  float least = std::numeric_limits<float>::infinity();
  for (int row = 0; row <= kSteps; ++row) {
    for (int column = 0; column <= kSteps; ++column) {
      const Vec2 place =
          place_at(Vec2{static_cast<float>(column), static_cast<float>(row)} / kSteps);
      const float covered = overlap(place, others);
      const bool is_better = is_like(covered, least)
                                 ? squared_distance(place, anchor) < squared_distance(best, anchor)
                                 : covered < least;
      if (!is_better) continue;
      best = place;
      least = covered;
    }
  }
  return best;
}

// Gives each room the nearest place of a regular grid, the closest pair first.
Places packed(const Places& wanted) {
  std::vector<std::tuple<float, std::string, int, Vec2>> pairs;
  for (const auto& [id, middle] : wanted) {
    for (int slot = 0; slot < kColumns * kRows; ++slot) {
      const Vec2 place = place_at({static_cast<float>(slot % kColumns) / (kColumns - 1),
                                   static_cast<float>(slot / kColumns) / (kRows - 1)});
      pairs.emplace_back(squared_distance(middle, place), id, slot, place);
    }
  }
  std::ranges::sort(pairs, {}, [](const auto& pair) {
    return std::tie(std::get<0>(pair), std::get<1>(pair), std::get<2>(pair));
  });
  Places places;
  std::set<int> taken;
  for (const auto& [distance, id, slot, place] : pairs) {
    if (places.contains(id) || !taken.insert(slot).second) continue;
    places[id] = place;
  }
  for (const auto& [id, middle] : wanted) {
    if (!places.contains(id)) places[id] = free_place(middle, places);
  }
  return places;
}

// The room from which a hidden one is reached.
Vec2 anchor_of(const std::string& id, const Value& edges, const Places& places) {
  for (const Value& edge : edges) {
    const std::string from = edge.text("from");
    const std::string to = edge.text("to");
    const auto other = places.find(to == id ? from : from == id ? to : "");
    if (other != places.end()) return other->second;
  }
  return Phase8FloorMap::MAP_SIZE / 2;
}

}  // namespace

Phase8FloorMap::Places Phase8FloorMap::layout(const Value& graph) {
  const Value nodes = graph["nodes"];
  Places points;  // the way down leads from top to bottom, branches go sideways
  std::set<std::string> hidden;
  Vec2 least{std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
  Vec2 most = -least;
  for (const auto& [id, node] : nodes.members()) {
    if (node.flag("hidden_room")) {
      hidden.insert(std::string(id));
      continue;
    }
    const Value position = node["position"];
    const Vec2 point{static_cast<float>(position.integer("y")),
                     static_cast<float>(position.integer("x"))};
    points[std::string(id)] = point;
    least = Vec2::smaller(least, point);
    most = Vec2::larger(most, point);
  }
  const auto share = [](float value, float from, float to) {
    return from == to ? 0.5f : (value - from) / (to - from);
  };
  for (auto& [id, point] : points) {
    point = place_at({share(point.x, least.x, most.x), share(point.y, least.y, most.y)});
  }
  Places places = packed(points);
  for (const std::string& id : hidden) {
    places[id] = free_place(anchor_of(id, graph["edges"], places), places);
  }
  return places;
}
