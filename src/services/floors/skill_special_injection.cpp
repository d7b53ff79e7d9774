/*
 * Picks a skill room and a free slot for it, and writes the two into a copy of the floor's
 * overrides. The dungeon's list is checked and narrowed down to rooms that fit the floor, the
 * slots to those that take content and have no override. One stream then draws the room first and
 * the slot second. When there is nothing to do, the result carries the overrides unchanged, a
 * snapshot with attempted set to false and no failure.
 */
#include "services/floors/skill_special_injection.h"

#include <algorithm>

#include "services/floors/floor_rules.h"
#include "services/floors/room_pools.h"
#include "services/floors/room_selection.h"

namespace {

constexpr char kPool[] = "invalid_skill_special_pool";
constexpr char kRoomIds[] = "dungeon.special_rooms.skill_room_ids";

// Checks the rooms that a dungeon lists and collects those that a floor may have. Answers a fault
// or null.
Value collect_eligible(const ContentDB& content, const Value& listed, int64_t floor_index,
                       const RoomFilter& filter, Value& eligible) {
  // Every entry is checked until the first fault, whether or not its room fits this floor, so a
  // mistake in the list shows on whichever floor gets this far.
  for (size_t i = 0; i < listed.size(); ++i) {
    const Value id = listed[i];
    const auto refuse = [&](const char* code, const char* message) {
      return FloorRules::_failure(code, kRoomIds + ("[" + std::to_string(i) + "]"), message);
    };
    if (!id.is_text()) return refuse(kPool, "skill special room ID must be a string");
    // index_of finds the first place of an id, so an earlier place than i means a repeat: in [a,
    // b, a] the last entry finds 0 < 2 and is refused.
    if (!RngService::is_valid_context_id(id.as_text()) ||
        listed.index_of(id) < static_cast<int64_t>(i)) {
      return refuse(kPool, "skill special room IDs must be unique stable IDs");
    }
    const Value room = content.get_definition("rooms", id.as_text());
    if (room.empty()) {
      return refuse("unknown_room", "skill special room definition does not exist");
    }
    if (room.text("room_kind") != "skill_special") {
      return refuse(kPool, "skill special pool may contain only skill_special rooms");
    }
    if (RoomPools::is_within_depth(room, floor_index) && !filter._room_is_filtered(id, room)) {
      eligible.push(id);
    }
  }
  // Sorted so that the candidates do not depend on the order of the dungeon's list.
  eligible = RoomPools::_normalized_id_array(eligible);
  return {};
}

// The slots where content may stand and nothing is settled yet, sorted.
Value free_slots(const FloorTopology& topology, const Value& overrides) {
  Value slots = Value::array();
  for (const TopologyNode& node : topology.nodes) {
    // Any override takes a slot out, even one that names no room.
    if (node.takes_content() && !overrides.has(node.slot_id)) slots.push(node.slot_id);
  }
  return RoomPools::_normalized_id_array(slots);
}

}  // namespace

// Draws a room that teaches a skill, and a place for it.
SkillSpecialInjection SkillSpecialInjection::_inject_skill_special_override(
    const ContentDB& content, RngService& rng, const Value& dungeon,
    const std::string& base_context, int64_t floor_index, const FloorTopology& topology,
    const Value& overrides, const RoomFilter& filter) {
  SkillSpecialInjection result;
  // Set before the first return, because the early ways out hand back this result as it stands.
  result.overrides = overrides;
  result.snapshot = Object{{"attempted", false},
                           {"selected_room_id", ""},
                           {"selected_slot_id", ""},
                           {"candidate_room_ids", Value::array()},
                           {"candidate_slot_ids", Value::array()}};
  const auto fail = [&](const std::string& code, const std::string& path, const char* message) {
    result.failure = FloorRules::_failure(code, path, message);
    return result;
  };
  const Value special_rooms = dungeon["special_rooms"];
  if (!special_rooms.is_object()) return result;
  const Value* listed = special_rooms.find("skill_room_ids");
  if (listed && !listed->is_array()) {
    return fail(kPool, kRoomIds, "skill special room IDs must be an array");
  }
  // A dungeon can lower the number of skill rooms but not raise it above the maximum, which also
  // applies when no limit is given.
  const int64_t limit =
      std::min(RoomFilter::MAX_SKILL_SPECIAL_ROOMS,
               special_rooms.integer("skill_limit", RoomFilter::MAX_SKILL_SPECIAL_ROOMS));
  if (limit < 0) {
    return fail(kPool, "dungeon.special_rooms.skill_limit",
                "skill special limit cannot be negative");
  }
  // A limit of 0 is met at once and so turns the injection off without a fault; the room list is
  // then not checked.
  if (filter.skill_special_count >= limit) return result;
  Value rooms = Value::array();
  result.failure =
      collect_eligible(content, listed ? *listed : Value::array(), floor_index, filter, rooms);
  const Value slots = free_slots(topology, overrides);
  // Covers both a fault in the list and the lack of a room or a slot. The stream is opened after
  // this, so neither case draws anything.
  if (!result.failure.is_null() || rooms.empty() || slots.empty()) return result;

  FloorStream stream(rng, FloorStream::STREAM_SPECIAL_SLOT_PREFERRED,
                     base_context + "/skill-special-slot");
  if (!stream.is_available()) {
    return fail("rng_unavailable", "rng.skill_special_slot",
                "skill-special slot RNG stream is unavailable");
  }
  // The entries are plain ids, so each room counts with the selection_weight of its definition.
  // With no required kind and no category profile, this is a single draw by weight.
  const RoomSelection::Pick room =
      RoomSelection::_select_room(content, rooms, filter, Value::array(), stream);
  if (!room.failure.is_null()) {
    result.failure = room.failure;
    return result;
  }
  // Slots have no weights, so this is a plain bounded draw. It comes from the stream that has just
  // drawn the room; swapping the two would change both results for the same seed.
  const Value slot = slots[stream->next_bounded(static_cast<int64_t>(slots.size()))];
  result.injected_slot_id = slot.as_text();
  result.snapshot = Object{{"attempted", true},           {"selected_room_id", room.selected_id},
                           {"selected_slot_id", slot},    {"candidate_room_ids", rooms},
                           {"candidate_slot_ids", slots}, {"room_selection", room.snapshot}};
  // The slot had no override until now, so nothing settled is replaced.
  result.overrides.set(result.injected_slot_id, Object{{"room_id", room.selected_id},
                                                       {"special_slot_id", "skill-special-auto"},
                                                       {"special_kind", "skill"},
                                                       {"injection_snapshot", result.snapshot}});
  // Taken last, once both draws are done.
  result.stream_record = stream._stream_record();
  return result;
}
