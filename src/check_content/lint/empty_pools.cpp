/*
 * Faults room rewards that may find nothing to draw, and content that hands out too early what the
 * end of day 14 needs. Rooms are walked from the top with the room itself carried along, because a
 * reward's pool, slots and depth can come from the room or its profile. Kept artifacts are checked
 * on their own definitions first; the other categories and the chapter dialogues are then searched
 * for their ids.
 */
#include <algorithm>

#include "check_content/lint/content_lint.h"
#include "services/milestones/final_artifacts.h"

namespace {

// A reward steps down to common pieces, but from there on to nothing.
bool has_common_piece(const Value& equipment, const Value& room, const std::string& pool,
                      const Value& slots) {
  // One piece must meet all conditions at once, so an empty list of equipment gives false. A room
  // with depth_minimum 0 counts as floor 1, and one with 3 takes pieces whose minimum floor is 3
  // or less.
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
  const Value profile = room["reward_profile"];
  const bool is_grant = type == "grant_pending_equipment";
  // A reward_profile needs no type to be looked at: its equipment_count brings it in.
  if (is_grant || type == "roll_equipment_or_ambush" || place.name() == "search_profile" ||
      place->integer("equipment_count") > 0) {
    // A grant takes from the room's profile what it does not say itself.
    const Value usual = is_grant ? profile : Value();
    // The place's own tag comes first, then for a grant the profile's, and at last 'wilderness'.
    const std::string pool =
        place->text_or("equipment_pool_tag", usual.text_or("equipment_pool_tag", "wilderness"));
    // Asks whether the filter is there, not whether it holds anything: a grant with an empty
    // filter of its own allows every slot, even if the profile names some.
    const Value slots = place->has("slot_filter") ? (*place)["slot_filter"] : usual["slot_filter"];
    if (!has_common_piece(equipment, room, pool, slots)) {
      place.fault("empty_pool", "No common equipment is there to be drawn from '%s'.", {pool});
    }
  }
  if (type == "grant_pending_artifact_pool" && profile["artifact_pool"].empty()) {
    place.fault("empty_pool", "The room has no artifacts to give.");
  }
  for (const ContentPlace& inner : place) check_rewards(inner, room, equipment);
}

// Some rewards of the second chapter's end must still be there when it comes.
bool is_kept_for_day14(const std::string& artifact_id) {
  return FinalArtifacts::is_in_pool(artifact_id, "CH2_FINAL_S") &&
         !artifact_id.starts_with("artifact_ch1_");
}

// Finds what gives them away before.
void check_kept(const ContentPlace& place) {
  // Compares the value itself, whatever field it stands in, so a gift is found without a list of
  // the fields that can give one.
  if (is_kept_for_day14(place->as_text())) {
    place.fault("empty_pool", "Only the end of day 14 gives '%s', or too few are left then.",
                {*place});
  }
  for (const ContentPlace& inner : place) check_kept(inner);
}

}  // namespace

void ContentLint::find_empty_pools(const ContentDB& content, Value& errors) {
  const Value equipment = content.get_definitions("equipment");
  for_each(content, "rooms", errors,
           [&](const ContentPlace& room) { check_rewards(room, *room, equipment); });
  for_each(content, "artifacts", errors, [](const ContentPlace& artifact) {
    if (!is_kept_for_day14(artifact->text("id")) || artifact->flag("quest_only")) return;
    artifact["quest_only"].fault(
        "empty_pool", "This must be true, or special rooms give away what day 14 needs.");
  });
  for (const char* const category :
       {"dungeons", "rooms", "events", "services", "units", "upgrades", "equipment"}) {
    // Artifacts aren't in this list, since each kept one would be faulted for its own id.
    for_each(content, category, errors, check_kept);
  }
  const Value dialogues = content.export_bundle()["chapter_dialogues"];
  check_kept(ContentPlace("chapter_dialogues", dialogues, errors));
}
