#include <algorithm>

#include "check_content/lint/content_lint.h"

namespace {

constexpr WordList kGivesEquipment = {"grant_pending_equipment", "roll_equipment_or_ambush"};

// A reward steps down to common pieces, but from there on to nothing.
bool has_common_piece(const Value& equipment, const Value& room, const std::string& pool,
                      const Value& slots) {
  return std::any_of(equipment.begin(), equipment.end(), [&](const Value& piece) {
    const Value pools = piece["acquisition_pools"];
    return piece.text("rarity") == "common" && pools.index_of(pool) >= 0 &&
           (slots.empty() || slots.index_of(piece["equipment_slot"]) >= 0) &&
           piece.integer("acquisition_minimum_floor") <=
               std::max<int64_t>(1, room.integer("depth_minimum")) &&
           (!piece.flag("endpoint_only") || room.text("room_kind") == "boss");
  });
}

// Looks through everything that a room can give.
void check_rewards(const ContentPlace& place, const Value& room, const Value& equipment) {
  const std::string& type = place->text("type");
  if (place->integer("equipment_count") > 0 || kGivesEquipment.contains(type)) {
    const std::string pool = place->text_or("equipment_pool_tag", "wilderness");
    if (!has_common_piece(equipment, room, pool, (*place)["slot_filter"])) {
      place.fault("empty_pool", "No common equipment is there to be drawn from '%s'.", {pool});
    }
  }
  if (type == "grant_pending_artifact_pool" && room["reward_profile"]["artifact_pool"].empty()) {
    place.fault("empty_pool", "The room has no artifacts to give.");
  }
  for (const ContentPlace& inner : place) check_rewards(inner, room, equipment);
}

}  // namespace

void ContentLint::find_empty_pools(const ContentDB& content, Value& errors) {
  const Value equipment = content.get_definitions("equipment");
  for_each(content, "rooms", errors,
           [&](const ContentPlace& room) { check_rewards(room, *room, equipment); });
}
