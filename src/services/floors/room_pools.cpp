/*
 * Settles what a floor may draw its rooms from: the pool of candidates and the weights of the room
 * kinds. For both, the request comes before the dungeon, and the answer names its source. Weights
 * are checked before they are returned, so a caller gets either a profile or a failure that names
 * the path. The remaining helpers give a role its default kind, test a room's depth and bring
 * lists of ids into sorted form.
 */
#include "services/floors/room_pools.h"

#include <algorithm>
#include <vector>

#include "services/floors/floor_rules.h"
#include "sim/rng/rng_service.h"

namespace {

// Tells what is wrong with the weights of the kinds of rooms.
Value refuse_weights(const std::string& path, const char* message) {
  return FloorRules::_failure("invalid_room_category_weights", path, message);
}

// The name under which a dungeon or a wilderness keeps its weights for a floor.
std::string profile_for(const std::string& exploration_type, int64_t floor_index,
                        int64_t strength_stage) {
  // The wilderness goes by strength, a dungeon by depth: floor 2 is in "floors_1_2", floor 5 still
  // in "floors_3_5", and floor 6 is "infinite".
  if (FloorRules::_is_wilderness(exploration_type)) {
    if (strength_stage <= 0) return "stage_0";
    return strength_stage == 1 ? "stage_1" : "stage_2_plus";
  }
  if (floor_index <= 2) return "floors_1_2";
  return floor_index <= 5 ? "floors_3_5" : "infinite";
}

// Whether an object has the weights themselves, not those of several floors.
bool holds_only_integers(const Value& object) {
  const Members members = object.members();
  // True for an empty object too, which is then taken as direct weights and refused for having no
  // positive one.
  return std::all_of(members.begin(), members.end(),
                     [](const Member& member) { return member.value().is_int(); });
}

}  // namespace

// Takes the first pool that has any rooms.
Value RoomPools::_resolve_room_pool(const Value& dungeon, const Value& request,
                                    int64_t floor_index) {
  const std::string floor = std::to_string(floor_index);
  const bool below_boss = floor_index > FloorRules::BOSS_FLOOR_INDEX;
  // The order is the precedence. Below the boss floor the infinite pool of the request or the
  // dungeon beats its pool for the exact depth; elsewhere a null value stands in its place, which
  // the loop passes over like a pool that is empty or no array.
  const struct {
    const char* source;
    Value pool;
  } candidates[] = {
      {"request.room_pool", request["room_pool"]},
      {"request.infinite_room_pool", below_boss ? request["infinite_room_pool"] : Value()},
      {"request.room_pools_by_depth", request["room_pools_by_depth"][floor]},
      {"dungeon.infinite_room_pool", below_boss ? dungeon["infinite_room_pool"] : Value()},
      {"dungeon.room_pools_by_depth.infinite",
       below_boss ? dungeon["room_pools_by_depth"]["infinite"] : Value()},
      {"dungeon.room_pools_by_depth", dungeon["room_pools_by_depth"][floor]},
  };
  for (const auto& [source, pool] : candidates) {
    if (!pool.is_array() || pool.empty()) continue;
    return Object{{"ok", true}, {"pool", pool}, {"source", source}};
  }
  return FloorRules::_failure("empty_room_pool", "room_pool",
                              "no room pool is configured for this floor");
}

Value RoomPools::_resolve_room_category_weights(const Value& dungeon, const Value& request,
                                                const std::string& exploration_type,
                                                int64_t floor_index, int64_t strength_stage) {
  std::string source = "none";
  Value configured;
  // Presence decides: weights in the request hide those of the dungeon even when they turn out to
  // be invalid.
  if (request.has("room_category_weights")) {
    source = "request.room_category_weights";
    configured = request["room_category_weights"];
  } else if (dungeon.has("room_category_weights")) {
    source = "dungeon.room_category_weights";
    configured = dungeon["room_category_weights"];
  }
  const auto profile = [&](const std::string& id, Value weights) {
    return Object{
        {"ok", true},
        {"profile",
         Object{{"profile_id", id}, {"source", source}, {"weights", std::move(weights)}}}};
  };
  if (configured.is_null()) return profile("unconfigured", Object{});
  if (!configured.is_object()) {
    return refuse_weights(source, "room category weights must be an object");
  }

  std::string id = "direct";
  Value weights = configured;
  if (!holds_only_integers(configured)) {
    id = profile_for(exploration_type, floor_index, strength_stage);
    weights = configured[id];
  }
  // Lets a failure name the exact place, such as "dungeon.room_category_weights.floors_3_5".
  const std::string path = source + "." + id;
  if (id != "direct" && !configured.has(id)) {
    return refuse_weights(path, "required room category profile is missing");
  }
  if (!weights.is_object()) return refuse_weights(path, "room category profile must be an object");

  std::vector<std::string> kinds = weights.names();
  // Sorted so that the profile is built, and the first error found, in the same order however the
  // weights were written down.
  std::ranges::sort(kinds);
  Value sorted = Object{};
  bool any_weight = false;
  for (const std::string& kind : kinds) {
    if (!RngService::is_valid_context_id(kind)) {
      return refuse_weights(path, "room category IDs must be stable/canonical");
    }
    // The default of -1 makes a weight that is no integer fail the same test as a negative one.
    if (weights.integer(kind, -1) < 0) {
      return refuse_weights(path + "." + kind,
                            "room category weight must be a non-negative integer");
    }
    // Single zeros are allowed: weights of 0 and 3 pass, while 0 and 0 are refused after the loop.
    any_weight = any_weight || weights.integer(kind) > 0;
    sorted.set(kind, weights[kind]);
  }
  if (!any_weight) {
    return refuse_weights(path, "room category profile must contain positive total weight");
  }
  return profile(id, sorted);
}

// What a room is when nothing else says so.
std::string RoomPools::_default_kind_for_role(std::string_view role) {
  if (role == "entry") return "entry";
  if (role == "exit") return "deeper_exit";
  if (role == "boss_preparation") return "recovery";
  return role == "boss" ? "boss" : "empty";
}

bool RoomPools::is_within_depth(const Value& room, int64_t floor_index) {
  // Both bounds are included, and a room without them fits floors 1 to 999999.
  return floor_index >= room.integer("depth_minimum", 1) &&
         floor_index <= room.integer("depth_maximum", 999999);
}

Value RoomPools::_normalized_id_array(const Value& ids) {
  std::vector<Value> texts;
  if (ids.is_array()) {
    // Turned into text first because the sort below compares by `as_text`. Duplicates stay, and a
    // value that is no array gives an empty list.
    for (const Value& id : ids) texts.push_back(id.is_text() ? id : Value(id.to_text()));
  }
  std::ranges::sort(texts, {}, [](const Value& id) -> const std::string& { return id.as_text(); });
  return Value::array(std::move(texts));
}

Value RoomPools::_merged_id_arrays(const Value& ids, const Value& more_ids) {
  Value all = ids.as_array();
  for (const Value& id : more_ids) all.push(id);
  Value merged = Value::array();
  for (const Value& id : _normalized_id_array(all)) {
    // After sorting, equal ids are neighbours, so comparing with the last one kept is enough: b, a
    // and another a become a, b.
    if (merged.empty() || merged[merged.size() - 1] != id) merged.push(id);
  }
  return merged;
}
