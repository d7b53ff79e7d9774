/*
 * Turns the document that asks for a floor into typed fields and into the names built from them.
 * check() stops at the first fault it finds; the constructor refuses nothing and puts defaults in
 * place of missing numbers, so a document is to be checked before it is read. The fields then feed
 * both the path in the floor's ids and the context of its random streams.
 */
#include "services/floors/floor_request.h"

#include "core/text_format.h"
#include "services/floors/floor_rules.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_pools.h"
#include "sim/rng/rng_service.h"

namespace {

// An empty field blames the request as a whole, with the path "request"; otherwise the path is
// such as "request.floor_index".
Value refuse(const std::string& field, const char* message) {
  return FloorRules::_failure("invalid_request", field.empty() ? "request" : "request." + field,
                              message);
}

// Writes a number with at least four digits, so that names with it are in its order.
std::string four_digits(int64_t number) {
  std::string digits = std::to_string(number);
  // 7 becomes "0007" and 12345 stays as it is. Negative numbers are not padded, since the zeros
  // would land before the minus sign.
  if (number >= 0 && digits.size() < 4) digits.insert(0, 4 - digits.size(), '0');
  return digits;
}

// Finds the first fault in a list of ids, or null.
Value id_list_refusal(const Value& document, const std::string& field) {
  if (!document.has(field)) return {};
  const Value ids = document[field];
  if (!ids.is_array()) return refuse(field, "field must be an array of unique stable IDs");
  for (size_t i = 0; i < ids.size(); ++i) {
    const std::string place = field + "[" + std::to_string(i) + "]";
    if (!ids[i].is_text()) return refuse(place, "ID must be a string");
    // index_of finds the first equal id, so a repeated one is caught at its second place: in [a,
    // b, a] the last has index 2 but is found at 0, and the fault names place 2.
    if (!RngService::is_valid_context_id(ids[i].as_text()) ||
        ids.index_of(ids[i]) < static_cast<int64_t>(i)) {
      return refuse(place, "IDs must be unique and stable/canonical");
    }
  }
  return {};
}

}  // namespace

// Looks at every field that the generator relies on.
Value FloorRequest::check(const Value& document) {
  // Types come first, so that the checks below can read the values as text and numbers. The
  // dungeon id may be empty, which base_context() writes as "none".
  for (const char* field : {"exploration_id", "exploration_type", "dungeon_id"}) {
    if (!document[field].is_text()) return refuse(field, "field must be a string");
  }
  for (const char* field : {"floor_index", "strength_stage", "preboss_elite_count"}) {
    if (!document[field].is_int()) return refuse(field, "field must be an integer");
  }
  if (!RngService::is_valid_context_id(document.text("exploration_id"))) {
    return refuse("exploration_id", "exploration ID must be stable/canonical");
  }
  if (!RngService::is_valid_context_id(document.text("exploration_type"))) {
    return refuse("exploration_type", "exploration type must be stable/canonical");
  }
  if (document.integer("floor_index") <= 0) {
    return refuse("floor_index", "floor index must be positive");
  }
  if (document.integer("strength_stage") < 0 || document.integer("preboss_elite_count") < 0) {
    return refuse("", "strength stage and elite count cannot be negative");
  }
  // Counts that may be left out. INT64_MAX as the most means that only negative numbers are
  // refused.
  const struct {
    const char* field;
    int64_t most;
    const char* message;
  } counts[] = {
      {"skill_special_room_count", RoomFilter::MAX_SKILL_SPECIAL_ROOMS,
       "skill-special room count must be between zero and two"},
      {"minimum_combat_rooms", INT64_MAX, "required room count cannot be negative"},
      {"minimum_recovery_rooms", INT64_MAX, "required room count cannot be negative"},
  };
  for (const auto& [field, most, message] : counts) {
    const Value* const count = document.find(field);
    if (!count) continue;
    if (!count->is_int()) return refuse(field, "field must be an integer");
    if (count->as_int() < 0 || count->as_int() > most) return refuse(field, message);
  }
  for (const char* field :
       {"excluded_room_ids", "excluded_once_per_exploration_room_ids", "learned_skill_ids"}) {
    const Value refusal = id_list_refusal(document, field);
    if (!refusal.is_null()) return refusal;
  }
  if (document.has("room_category_weights") && !document["room_category_weights"].is_object()) {
    return refuse("room_category_weights", "field must be a room category weight object");
  }
  return Object{{"ok", true}};
}

// Members are initialised in the order of their declaration in the struct, not of this list:
// is_wilderness, all_excluded_room_ids and floor_path_ read other members and must stay declared
// after them. The -1 defaults are values that check() refuses, so a missing number cannot pass for
// a real one; a missing strategy version counts as 1.
FloorRequest::FloorRequest(const Value& document)
    : document(document),
      exploration_id(document.text("exploration_id")),
      exploration_type(document.text("exploration_type")),
      dungeon_id(document.text("dungeon_id")),
      floor_index(document.integer("floor_index", -1)),
      strength_stage(document.integer("strength_stage", -1)),
      preboss_elite_count(document.integer("preboss_elite_count", -1)),
      generation_strategy_version(document.integer("generation_strategy_version", 1)),
      minimum_combat_rooms(document.integer("minimum_combat_rooms")),
      minimum_recovery_rooms(document.integer("minimum_recovery_rooms")),
      skill_special_room_count(document.integer("skill_special_room_count")),
      is_wilderness(FloorRules::_is_wilderness(exploration_type, dungeon_id)),
      excluded_room_ids(RoomPools::_normalized_id_array(document["excluded_room_ids"])),
      excluded_once_per_exploration_room_ids(
          RoomPools::_normalized_id_array(document["excluded_once_per_exploration_room_ids"])),
      learned_skill_ids(RoomPools::_normalized_id_array(document["learned_skill_ids"])),
      all_excluded_room_ids(
          RoomPools::_merged_id_arrays(excluded_room_ids, excluded_once_per_exploration_room_ids)),
      floor_path_(
          TextFormat::concat({"/", exploration_id, "/floor-", four_digits(floor_index), "/"})) {}

// Names the floor and all that it depends on, so that another request draws other rooms.
std::string FloorRequest::base_context() const {
  // An empty dungeon id on floor 2 at stage 0 with one elite ends in
  // "/none/floor-0002/stage-0000/preboss-0001". The text begins the context of the random streams,
  // so another form of it would change the floors of known seeds.
  return TextFormat::concat({"phase5/floor/", exploration_id, "/", exploration_type, "/",
                             dungeon_id.empty() ? "none" : dungeon_id, "/floor-",
                             four_digits(floor_index), "/stage-", four_digits(strength_stage),
                             "/preboss-", four_digits(preboss_elite_count)});
}
