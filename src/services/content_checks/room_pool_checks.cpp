/*
 * Checks the rooms that a dungeon can draw from, both its ordinary pools by depth and its pool of
 * special room templates. _validate_room_pools looks at each pool and then at which depths are
 * covered. _validate_special_room_pool makes sure that a full expedition lists each special kind
 * once and that no template turns up in the ordinary fields. It uses _contains_schedule_only_room
 * to search those fields at any level of nesting.
 */
#include "services/content_checks/room_pool_checks.h"

#include <charconv>
#include <set>

#include "services/content_checks/expedition_checks.h"
#include "services/rooms/special_room_rules.h"

namespace {

// Where a dungeon names its ordinary rooms.
constexpr std::string_view kOrdinaryFields[] = {
    "room_ids",    "room_sequence", "room_pools_by_depth", "infinite_room_pool",
    "graph_rules", "entry",         "special_rooms",       "special_event_pool"};

// So many missing depths are told one by one; a mistyped endpoint may be millions deep.
constexpr int64_t kDeepestTold = 1000;

// The depth that a key names, or 0 when it is none in its plain form.
int64_t depth_of(std::string_view key) {
  int64_t depth = 0;
  const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), depth);
  // The whole key must be used up and must not start with zero. "12" gives 12, while "012", "3a",
  // "-4" and a number too large for the type all give 0. An empty key already fails in from_chars,
  // so key[0] is not read for it.
  const bool plain = error == std::errc() && end == key.data() + key.size() && key[0] != '0';
  return plain && depth > 0 ? depth : 0;
}

}  // namespace

void RoomPoolChecks::_validate_room_pools(const ContentPlace& pools, int64_t endpoint_depth) {
  if (!pools->is_object()) return;
  std::set<int64_t> depths;
  for (const ContentPlace& pool : pools) {
    const int64_t depth = depth_of(pool.name());
    if (depth > 0) {
      // The depth counts as declared even if its pool turns out to be malformed or empty, so it is
      // not reported as missing too.
      depths.insert(depth);
    } else if (pool.name() != "infinite") {
      pool.fault("invalid_depth_key", "Room pool depth keys must be canonical positive integers.");
    }
    if (!pool->is_array()) {
      pool.fault("invalid_structure", "Room depth pool must be an ID array.");
      continue;
    }
    if (pool->empty()) {
      pool.fault("empty_room_pool",
                 "Every declared dungeon depth must have at least one room candidate.");
    }
    // The pool's own name is a depth such as "3", so the reference check is given a field name
    // instead.
    _validate_reference_value("room_sequence", pool);
    _validate_stable_set_unique(pool, "room_pool");
  }
  // Without a positive endpoint there is no range to cover, so only the pools themselves are
  // checked.
  if (endpoint_depth <= 0) return;
  // With endpoint 3 and pools for 1 and 3, this reports depth 2.
  for (int64_t depth = 1; depth <= std::min(endpoint_depth, kDeepestTold); ++depth) {
    if (depths.contains(depth)) continue;
    pools[std::to_string(depth)].fault(
        "missing_depth_pool", "Dungeon room pools must cover every depth through the endpoint.");
  }
  // This starts at the first declared depth past the endpoint. With endpoint 3 and pools for 1 to
  // 5, it reports 4 and 5. It needs no limit, as it visits only depths that were declared.
  for (auto depth = depths.upper_bound(endpoint_depth); depth != depths.end(); ++depth) {
    pools[std::to_string(*depth)].fault("depth_beyond_endpoint",
                                        "Dungeon room pool depth cannot exceed endpoint_depth.");
  }
}

void RoomPoolChecks::_validate_special_room_pool(const ContentPlace& dungeon, const Value& rooms) {
  const ContentPlace pool = dungeon["special_room_pool_ids"];
  // For other dungeons the field must be absent altogether. Even an empty list is a fault.
  if (!ExpeditionChecks::is_full_expedition(*dungeon)) {
    if (dungeon->has("special_room_pool_ids")) {
      dungeon.fault("invalid_special_pool",
                    "Fixed teaching exploration is outside the special room schedule.");
    }
    return;
  }
  static_assert(std::size(SpecialRoomRules::KIND_GROUPS) == 8,
                "every dungeon needs a room of the new kind in its special_room_pool_ids, and the "
                "message below has to name the new number");
  if (!pool->is_array() || pool->size() != std::size(SpecialRoomRules::KIND_GROUPS)) {
    pool.fault("invalid_special_pool", "Eight explicit special room templates are required.");
    return;
  }
  std::set<std::string> kinds;
  for (const Value& id : *pool) {
    const Value room = rooms[id.as_text()];
    const std::string& kind = room.text("special_room_kind");
    // The size was checked above, so if every entry has a known kind and none repeats, no kind can
    // be left out. A repeated kind therefore also means that another one is missing.
    const bool is_new = kinds.insert(kind).second;
    if (!is_new || SpecialRoomRules::group_of(kind).empty() || room.text("coverage") != "formal" ||
        !room.flag("enabled") || !room["special_schedule_only"].is_bool()) {
      pool.fault("invalid_special_pool",
                 "Each formal special kind must appear exactly once in the pool.");
    }
  }
  for (const std::string_view field : kOrdinaryFields) {
    if (!_contains_schedule_only_room((*dungeon)[field], rooms)) continue;
    dungeon[field].fault("special_room_pool_leak",
                         "Schedule-only special rooms cannot enter ordinary generation pools.");
  }
}

bool RoomPoolChecks::_contains_schedule_only_room(const Value& value, const Value& rooms) {
  // A text is taken as a room id and looked up. A room counts as a template as soon as it has a
  // special_room_kind, whatever its schedule marker says.
  if (value.is_text()) return rooms[value.as_text()].has("special_room_kind");
  const auto contains = [&](const Value& inner) {
    return _contains_schedule_only_room(inner, rooms);
  };
  if (value.is_array()) return std::any_of(value.begin(), value.end(), contains);
  // Only the values of an object are searched, not its member names. In {"1": ["room_a"]} the key
  // "1" is ignored and "room_a" is looked up.
  for (const auto& [name, inner] : value.members()) {
    if (contains(inner)) return true;
  }
  return false;
}
