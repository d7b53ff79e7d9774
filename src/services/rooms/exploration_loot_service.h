#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What an expedition finds, and what the prince does with it. Loot is his only once he has brought
// it home; until then it is pending.
//
// What a room gives is written in its reward profile. Every find also gets an entry in the
// expedition's `reward_feedback`, from which the screen tells of it.
//
// A failure is {ok: false, error}.
struct ExplorationLootService {
  // Gives what a room's profile holds, once for each room: {ok, chapter1, exploration, generated,
  // idempotent}, where `generated` are the new entries of feedback. The expedition in `chapter1` is
  // the changed one.
  static Value generate_room_loot(const ContentDB& content, RngService& rng, const Value& chapter,
                                  const Value& exploration, const Value& room_instance,
                                  const Value& reward_profile);
  // The piece that a survivor offers at a dungeon's entry: {ok, equipment, rarity_fallback,
  // reward_rng_state}. It is no loot yet.
  static Value generate_fixed_equipment_candidate(const ContentDB& content, RngService& rng,
                                                  const Value& chapter, const Value& exploration,
                                                  const Value& entry_room, const std::string& pool,
                                                  const std::string& rarity = "common");
  // Brings the loot home, once for each expedition: {ok, chapter1, exploration, idempotent}. Only
  // the content tells which artifacts can be owned twice.
  static Value commit_pending(const Value& chapter, const Value& exploration,
                              const ContentDB* content = nullptr);
  // Puts on a piece that the prince owns or that the expedition has found: {ok, chapter1, profile}.
  // In the world the expedition is an empty object.
  static Value equip_instance(const ContentDB& content, const Value& chapter,
                              const Value& exploration, const std::string& instance_id);

  // {ok, equipment}, with a `rarity_fallback` where there was nothing of the rarity. The chapter
  // notes rare pieces, since each of them is found only once.
  static Value _generate_equipment(const ContentDB& content, Xoshiro128SS& stream, Value& chapter,
                                   const Value& exploration, const Value& room_instance,
                                   const Value& reward_profile, int64_t index);
  // An artifact's id, or "" when there is none to be had.
  static std::string _choose_artifact(const ContentDB& content, Xoshiro128SS& stream,
                                      const Value& chapter, const Value& exploration,
                                      const Value& reward_profile, const std::string& fixed_id);
};
