/*
 * Brings an expedition's loot home, prepares the piece that a survivor offers, and puts equipment
 * on the prince. The documents that come in stay as they are: changes are made in copies, and the
 * caller has to keep the answer. Loot moves from `pending_loot` to the inventory under a key in
 * `transaction_ids`, which makes a second call harmless. The survivor's piece comes from the same
 * generator as ordinary loot, but is only answered and put nowhere.
 */
#include "services/rooms/exploration_loot_service.h"

#include <algorithm>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/exploration_state.h"

namespace {

constexpr char kDisaster[] = "magic_disaster";

Value done(const Value& chapter, const Value& exploration, bool idempotent) {
  return Object{{"ok", true},
                {"chapter1", chapter},
                {"exploration", exploration},
                {"idempotent", idempotent}};
}

// Sorted by `instance_id`, so that the order of finding doesn't show in the inventory. Each piece
// goes into two lists, whole into `equipment_instances` and by its definition into
// `equipment_ids`; both pushes belong together.
void commit_equipment(Value& inventory, Value found) {
  found.sort([](const Value& one, const Value& other) {
    return one.text("instance_id") < other.text("instance_id");
  });
  for (Value instance : found) {
    instance.set("pending", false);
    inventory.push("equipment_instances", instance);
    inventory.push("equipment_ids", instance["definition_id"]);
  }
}

// Adds ids to a list of the inventory; only artifacts of the lowest tier can be there twice.
void commit_ids(Value& inventory, const Value& loot, const char* list, const ContentDB* content) {
  Value owned = inventory[list].as_array();
  // `owned` grows during the loop, so duplicates within the loot are caught as well: one "a" at
  // home and two in the loot make three for a repeatable artifact, otherwise one. Without
  // `content` nothing is repeatable.
  for (const Value& id : loot[list]) {
    const bool is_repeatable =
        content &&
        content->get_definition("artifacts", id.as_text()).text("acquisition_tier") == "c";
    if (is_repeatable || !owned.contains(id)) owned.push(id);
  }
  SortedIds::sort(owned);
  inventory.set(list, owned);
}

}  // namespace

Value ExplorationLootService::commit_pending(const Value& chapter, const Value& exploration,
                                             const ContentDB* content) {
  // Without this key a repeated call could add gold and pieces again.
  const std::string key = "withdraw/" + exploration.text("exploration_id");
  if (exploration["transaction_ids"].contains(key)) return done(chapter, exploration, true);
  Value home = chapter;
  const Value loot = exploration["pending_loot"];
  LegacyProgress::add_gold(home, loot.integer("gold"));
  home.change("inventory", [&](Value& inventory) {
    commit_equipment(inventory, loot["equipment_instances"].as_array());
    for (const char* const list : {"artifact_ids", "story_item_ids", "crystal_ids", "herb_ids"}) {
      commit_ids(inventory, loot, list, content);
    }
  });
  // Set only when a crystal comes home. Both entries are read by `_crystal_eligible`, which then
  // lets no further crystal be found.
  if (!loot["crystal_ids"].empty()) {
    home.set("flags", "crystal_extracted_once", true);
    home.set("series", kDisaster, "status", "unprocessed");
  }
  // The emptied loot and the key go into the same copy, so an expedition marked as brought home
  // never still holds its loot.
  Value over = exploration;
  over.set("pending_loot", ExplorationState::empty_pending_loot());
  over.change("transaction_ids", [&](Value& ids) { SortedIds::add(ids, key); });
  home.set("exploration", over);
  return done(home, over, false);
}

Value ExplorationLootService::generate_fixed_equipment_candidate(
    const ContentDB& content, RngService& rng, const Value& chapter, const Value& exploration,
    const Value& entry_room, const std::string& pool, const std::string& rarity) {
  const std::string room_id = entry_room.text_or("instance_id", "entry");
  Xoshiro128SS* const stream =
      rng.get_stream(RngService::STREAM_EXPLORATION_REWARD,
                     "boon/" + exploration.text("exploration_id") + "/" + room_id);
  if (!stream) return failure("survivor boon reward RNG stream unavailable");
  Value room = entry_room;
  // The suffix gives the piece an id of its own; otherwise it would share that of the entry room's
  // first ordinary piece, index 0. For room "entry" of expedition E it is
  // "equipment/E/entry/survivor-boon/00".
  room.set("instance_id", room_id + "/survivor-boon");
  // The generator notes a rare piece in the chapter it is given. Here that is a copy which isn't
  // answered, so a mere offer leaves no mark.
  Value noted = chapter;
  const Value made = _generate_equipment(
      content, *stream, noted, exploration, room,
      Object{{"equipment_pool_tag", pool}, {"fixed_equipment_rarity", rarity}}, 0);
  if (!made.flag("ok")) return made;
  return Object{{"ok", true},
                {"equipment", made["equipment"]},
                {"rarity_fallback", made["rarity_fallback"].as_object()},
                {"reward_rng_state", stream->snapshot()}};
}

Value ExplorationLootService::equip_instance(const ContentDB& content, const Value& chapter,
                                             const Value& exploration,
                                             const std::string& instance_id) {
  if (exploration["blocking_choice"].is_object() ||
      !exploration.text("active_battle_session_id").empty()) {
    return failure("equipment changes are blocked");
  }
  Value next = chapter;
  next.set("exploration", exploration);
  // Searched in `next`, which already holds the expedition, so that a piece still pending can be
  // found too.
  const Value instance = RuntimeBuildResolver::find_equipment_instance(next, instance_id);
  if (instance.empty()) return failure("equipment instance is unavailable");
  const Value definition = content.get_definition("equipment", instance.text("definition_id"));
  if (definition.empty()) return failure("equipment definition is unavailable");
  const std::string& slot = definition.text("equipment_slot");
  // The slot is recorded twice, by definition and by instance; both must name the same piece.
  // Whatever was there before is replaced.
  next.set("prince", "equipment", slot, definition["id"]);
  next.set("prince", "equipped_instance_ids", slot, instance_id);
  return RuntimeBuildResolver::apply_equipment_health_rule(content, next);
}
