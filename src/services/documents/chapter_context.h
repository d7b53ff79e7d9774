#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>

#include "core/value.h"

// Which chapter a run is in, and what belongs to it. The first seven days are the first chapter,
// the next seven the second, the last seven the third.
//
// A run has one chapter state for the whole campaign, and for each later chapter a domain: what
// only that chapter's story needs.
struct ChapterContext {
  static constexpr int64_t SCHEMA_VERSION = 1;
  static constexpr int64_t LAST_IMPLEMENTABLE_DAY = 21;
  static constexpr std::array<std::string_view, 5> CHAPTER2_MAPS = {
      "map_ch2_relay", "map_ch2_town", "map_ch2_guild", "map_ch2_warehouse", "map_ch2_pass"};
  // The dungeons of the second chapter, each with the name of its record in the chapter's document.
  static constexpr std::pair<std::string_view, std::string_view> CHAPTER2_DUNGEONS[] = {
      {"dungeon_ch2_ogre_fortress", "fortress"}, {"dungeon_ch2_corrupted_abbey", "abbey"}};
  static constexpr std::array<std::string_view, 6> CHAPTER3_MAPS = {
      "map_ch3_hideout", "map_ch3_market",    "map_ch3_guild",
      "map_ch3_depot",   "map_ch3_orphanage", "map_ch3_gate"};
  // The last days of the chapters, and one that no chapter has yet.
  static const Value BOUNDARIES;
  // The artifacts with which a run can begin, unless their definitions say otherwise.
  static constexpr std::array<std::string_view, 24> STARTING_ARTIFACT_IDS = {
      "artifact_ch1_gray_wolf_talisman", "artifact_ch1_goblin_banner",
      "artifact_ch1_bone_ash_bottle",    "artifact_ch1_blood_crystal",
      "artifact_ch1_warm_stone",         "artifact_ch1_small_magic_core",
      "artifact_ch1_hunter_eye",         "artifact_ch1_iron_heart_fragment",
      "artifact_ch1_purified_crystal",   "artifact_ch1_rusted_whetstone",
      "artifact_ch1_warriors_knot",      "artifact_ch1_owls_lens",
      "artifact_ch1_wind_feather",       "artifact_ch1_oak_seed",
      "artifact_ch1_iron_leaf",          "artifact_ch1_lucky_tooth",
      "artifact_ch1_hound_collar",       "artifact_ch1_herbal_sachet",
      "artifact_ch1_hunter_cord",        "artifact_ch1_star_compass",
      "artifact_ch1_pack_whistle",       "artifact_ch1_field_medic_case",
      "artifact_ch1_duelist_badge",      "artifact_ch1_blood_hunter_seal"};

  static Value create_campaign(const std::string& mode = "demo7");
  // The second chapter as it stands before its first morning, when the first one's stories decide
  // some of it.
  static Value create_chapter2();

  // The chapter that the campaign has reached. The day alone is ahead of it while a chapter's end
  // is being settled.
  static int64_t active_chapter(const Value& run);
  // The domain; the first chapter has none and uses the second one's.
  static std::string domain_key(const Value& run);
  static Value domain(const Value& run);
  static bool is_campaign(const Value& run);
  // Whether somebody of a later chapter is talking with the prince.
  static bool has_open_dialogue(const Value& run);

  // These follow the day of the chapter state.
  static int64_t chapter_for_state(const Value& chapter);
  // The places that can be reached; the valley has to be found first.
  static Value map_ids(const Value& chapter);
  // Where the party lives.
  static std::string base_location(const Value& chapter);
  // Where partners and work are found.
  static std::string guild_location(const Value& chapter);
  // Where an expedition comes out.
  static std::string exploration_return_location(const Value& chapter);
  // The day on which the pursuer comes.
  static int64_t last_day(const Value& chapter);
  // How often the prince can have trained or eaten by now.
  static int64_t growth_budget(const Value& chapter);
  // Whether something exists in the chapter that the player is in.
  static bool definition_available(const Value& definition, const Value& chapter);
};
