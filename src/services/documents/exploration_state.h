#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/value.h"

// The document of one expedition, from entering a dungeon or the wilderness until its end.
struct ExplorationState {
  static constexpr int64_t SCHEMA_VERSION = 2;
  // The floor of a dungeon's boss.
  static constexpr int64_t BOSS_FLOOR_INDEX = 6;
  static constexpr std::array<std::string_view, 2> EXPLORATION_TYPES = {"wilderness", "dungeon"};
  static constexpr std::array<std::string_view, 6> STATUS_VALUES = {
      "admitted", "active", "withdrawal_pending", "defeat_pending", "boss_reward", "completed"};
  static constexpr std::array<std::string_view, 10> BLOCKING_CHOICE_TYPES = {
      "level_up",         "artifact_end",       "endpoint_passive", "desperate_satchel",
      "strength_warning", "battle_preparation", "survivor_boon",    "demon_contract",
      "stamina_supply",   "hidden_passive"};

  static Value create(const std::string& exploration_id, const std::string& exploration_type,
                      const std::string& dungeon_id, const std::string& content_version,
                      int64_t rng_rules_version, int64_t battle_rules_version,
                      const Value& formal_equipment_baseline, const Value& party_snapshot);
  static Value empty_pending_loot();
  // What it knows of its special rooms and its exits before the first floor.
  static Value no_special_rooms();
  static Value no_exits();

  // What the expedition waits for; "" when there is none.
  static std::string blocking_reason(const Value& exploration);
  static bool current_room_is_safe(const Value& exploration);

  // An expedition that an older version has saved, or null when there is none to go on with.
  static Value migrate_legacy(const Value& value);
};
