/*
 * Makes one piece of equipment for a reward. A rarity is fixed or rolled, the definitions that fit
 * it are gathered, and where there are none the rarity steps down; then a slot and a piece are
 * drawn. Every draw comes from the caller's stream, so a draw that is added, dropped or moved
 * changes what is found after it. The piece is only answered: the caller puts it into the loot,
 * while the chapter is changed here just to note a rare one.
 */
#include <algorithm>
#include <array>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/documents/chapter1_state.h"
#include "services/rooms/exploration_loot_service.h"

namespace {

constexpr char kWilderness[] = "wilderness";
constexpr char kRareFound[] = "rare_equipment_generated_ids";
constexpr int64_t kDeepWilderness = 4;

// How often the wilderness gives something common, uncommon and rare, by the strength of its
// floors.
constexpr std::array<std::array<int64_t, 3>, 4> kWildernessQuality = {
    {{10000, 0, 0}, {9000, 1000, 0}, {8000, 2000, 0}, {7000, 3000, 0}}};

// An expedition that has no version counts as version 1, and draws without slots.
bool has_slots(const Value& exploration) {
  return exploration.integer("generation_strategy_version", 1) >= 2;
}

// A stage outside the table takes the nearest row: 7 gives the last one, 7000 common to 3000
// uncommon, and -1 the first. No row holds a chance for rare, so that comes only from a fixed
// rarity or from a profile's own weights.
Value _wilderness_quality(int64_t stage) {
  const auto& [common, uncommon, rare] = kWildernessQuality[std::clamp<int64_t>(stage, 0, 3)];
  return Object{{"common", common}, {"uncommon", uncommon}, {"rare", rare}};
}

// The weights needn't add up to 10000. With 7000, 3000 and 0 a roll of 7000 is common and 7001
// uncommon. Negative weights count as 0, and if nothing is left the answer is common without a
// draw.
std::string _roll_equipment_quality(Xoshiro128SS& stream, const Value& weights) {
  const int64_t common = std::max<int64_t>(0, weights.integer("common"));
  const int64_t uncommon = std::max<int64_t>(0, weights.integer("uncommon"));
  const int64_t total = common + uncommon + std::max<int64_t>(0, weights.integer("rare"));
  if (total == 0) return "common";
  const int64_t roll = stream.next_int_closed(1, total);
  return roll <= common ? "common" : roll <= common + uncommon ? "uncommon" : "rare";
}

// A rarity that is fixed holds, but deep in the wilderness fixed pieces would be too weak.
std::string rarity_of(Xoshiro128SS& stream, const Value& exploration, const Value& profile) {
  const bool is_wild = profile.text("equipment_pool_tag") == kWilderness;
  const bool is_deep = is_wild && has_slots(exploration) &&
                       exploration.integer("current_floor", 1) >= kDeepWilderness;
  const std::string fixed = profile.text("fixed_equipment_rarity");
  const bool is_kept = profile.flag("preserve_fixed_equipment_rarity") || !is_deep;
  // A fixed rarity uses up no draw. With slots, a fixed "common" in the wilderness holds on floor
  // 3 but is rolled from floor 4 on, unless the profile preserves it.
  if (!fixed.empty() && is_kept) return fixed;
  const Value quality = profile["equipment_quality_bp"];
  if (quality.is_object()) return _roll_equipment_quality(stream, quality);
  // Outside the wilderness the first row applies, which is all common.
  return _roll_equipment_quality(
      stream, _wilderness_quality(is_wild ? exploration.integer("strength_stage") : 0));
}

// What the run has found of the rare pieces, also when it was sold or lost since.
Value _owned_rare_ids(const Value& chapter, const Value& exploration) {
  // The note in the flags outlasts the piece itself; the two lists of instances add rare pieces
  // that may not be noted there. An id may occur twice, which doesn't matter, as the list is only
  // searched.
  Value ids = chapter["flags"][kRareFound].as_array();
  for (const Value& place : {chapter["inventory"], exploration["pending_loot"]}) {
    for (const Value& instance : place["equipment_instances"]) {
      if (instance.text("rarity") == "rare") ids.push(instance["definition_id"]);
    }
  }
  return ids;
}

Value _equipment_candidates(const ContentDB& content, const Value& chapter,
                            const Value& exploration, const Value& room, const Value& profile,
                            const std::string& pool, const std::string& rarity) {
  // An empty filter lets every slot through.
  const Value slots = profile["slot_filter"].as_array();
  const Value taken = rarity == "rare" ? _owned_rare_ids(chapter, exploration) : Value::array();
  const int64_t floor = exploration.integer("current_floor", 1);
  Value candidates = Value::array();
  for (const Value& definition : content.get_definitions("equipment")) {
    if (definition.text("rarity") != rarity || !definition["acquisition_pools"].contains(pool) ||
        (!slots.empty() && !slots.contains(definition["equipment_slot"])) ||
        taken.contains(definition["id"])) {
      continue;
    }
    // Tells whether the limits of floor and boss count at all. In a version 1 expedition a piece
    // with a minimum floor of 4 can be found on floor 1, unless it is flagged
    // `introduced_in_refinement`.
    const bool has_band = has_slots(exploration) || definition.flag("introduced_in_refinement");
    const bool is_too_early = floor < definition.integer("acquisition_minimum_floor", 1);
    const bool needs_boss = definition.flag("endpoint_only") && room.text("room_kind") != "boss";
    if (!has_band || (!is_too_early && !needs_boss)) candidates.push(definition);
  }
  return candidates;
}

// Draws a slot first, so that a slot with many pieces isn't found more often.
Value of_one_slot(Xoshiro128SS& stream, const Value& candidates) {
  Value by_slot = Object{};
  for (const Value& candidate : candidates)
    by_slot.push(candidate.text("equipment_slot"), candidate);
  Value slots = Value::array();
  // Goes by the fixed order of the slots, not by that of the definitions, so the index drawn below
  // doesn't depend on how the content is sorted. There must be at least one candidate;
  // `_generate_equipment` sees to that.
  for (const std::string_view slot : Chapter1State::EQUIPMENT_SLOTS) {
    if (by_slot.has(slot)) slots.push(slot);
  }
  return by_slot[slots[stream.choose_index(static_cast<int64_t>(slots.size()))].as_text()];
}

Value draw_weighted(Xoshiro128SS& stream, const Value& candidates) {
  Value weights = Value::array();
  for (const Value& candidate : candidates) {
    // A piece without a weight counts as 100. Zero and less count as 1, so that no candidate drops
    // out of the draw.
    weights.push(std::max<int64_t>(1, candidate.integer("selection_weight", 100)));
  }
  return candidates[stream.weighted_index(weights)];
}

std::string instance_id(const Value& exploration, const Value& room, int64_t index) {
  // Room "room/f2/n5" with index 1 in expedition E gives "equipment/E/f2/n5/01". The index keeps
  // the pieces of one room apart.
  std::string room_part = room.text("instance_id");
  if (room_part.starts_with("room/")) room_part.erase(0, 5);
  return TextFormat::fill("equipment/%s/%s/%02d",
                          {exploration["exploration_id"], room_part, index});
}

}  // namespace

Value ExplorationLootService::_generate_equipment(const ContentDB& content, Xoshiro128SS& stream,
                                                  Value& chapter, const Value& exploration,
                                                  const Value& room_instance,
                                                  const Value& reward_profile, int64_t index) {
  const std::string pool = reward_profile.text_or("equipment_pool_tag", kWilderness);
  std::string rarity = rarity_of(stream, exploration, reward_profile);
  Value fallback;
  // Captures `rarity` by reference, so after a step down the same call searches for the lower one.
  const auto find = [&] {
    return _equipment_candidates(content, chapter, exploration, room_instance, reward_profile, pool,
                                 rarity);
  };
  const auto step_down = [&](const char* lower, const char* reason) {
    // Written before `rarity` changes, since "from" reads the old one.
    fallback = Object{{"from", rarity}, {"to", lower}, {"reason", reason}};
    rarity = lower;
    return find();
  };
  Value candidates = find();
  if (candidates.empty() && rarity == "rare") {
    candidates = step_down("uncommon", "rare_pool_exhausted");
  }
  // Not an `else`: a rare that has become uncommon and still finds nothing goes on to common here.
  if (candidates.empty() && rarity == "uncommon") {
    candidates = step_down("common", "acquisition_band_unavailable");
  }
  if (candidates.empty()) {
    return failure(TextFormat::fill("equipment pool is empty for %s/%s", {pool, rarity}));
  }
  // Older expeditions skip this draw and choose by weight among the pieces of all slots.
  if (has_slots(exploration)) candidates = of_one_slot(stream, candidates);
  const Value definition = draw_weighted(stream, candidates);
  // Looks at the rarity after stepping down, so only a piece that really is rare gets noted and is
  // kept out of later draws.
  if (rarity == "rare") {
    Value found = chapter["flags"][kRareFound].as_array();
    SortedIds::add_once(found, definition["id"]);
    chapter.set("flags", kRareFound, found);
  }
  Value made =
      Object{{"ok", true},
             {"equipment", Object{{"instance_id", instance_id(exploration, room_instance, index)},
                                  {"definition_id", definition["id"]},
                                  {"equipment_slot", definition["equipment_slot"]},
                                  {"rarity", definition["rarity"]},
                                  {"pending", true}}}};
  if (!fallback.is_null()) made.set("rarity_fallback", fallback);
  return made;
}
