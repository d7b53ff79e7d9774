#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/value.h"

#include "services/content/word_list.h"

// The world as a run has it: day and time, place, the prince, his party and what he owns, and the
// stories of the first chapter. In spite of its name in the run, `chapter1`, it serves all
// chapters.
struct Chapter1State {
  static constexpr int64_t SCHEMA_VERSION = 9;
  static constexpr const char* BASE_LOCATION_ID = "map_ch1_temporary_base";
  static constexpr std::array<std::string_view, 4> LOCATION_IDS = {
      "map_ch1_temporary_base", "map_ch1_refugee_settlement", "map_ch1_wilderness_depths",
      "map_ch1_adventurer_guild"};
  static constexpr WordList EQUIPMENT_SLOTS = {"weapon", "armor", "necklace", "ring"};
  static const Value INITIAL_EQUIPMENT;  // slot to definition
  static const Value INITIAL_SKILLS;
  static const Value DEFAULT_FORMATION;  // unit to cell
  static const Value NO_GROWTH;          // attribute to points gained

  // The first morning, with what a profile's growth gives.
  static Value create(int64_t meta_time_level = 0, const Value& meta_attribute_levels = Object{});

  // What holds the player up, or "" when he is free to act in the world.
  static std::string blocking_reason(const Value& chapter);
  static bool has_unresolved_event(const Value& chapter);

  // Whatever an older version has saved, as the current form. What cannot be read becomes a first
  // morning.
  static Value migrate_legacy(const Value& value);

  static Value _partner_record(int64_t max_hp);
  static Value _equipment_instance(const std::string& instance_id, const std::string& definition_id,
                                   const std::string& slot);
  static Value _legacy_equipment_instances(const Value& definition_ids);
  static Value _migrate_event_instance(const Value& event);
};
