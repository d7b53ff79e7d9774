#pragma once

#include <array>
#include <string_view>
#include <utility>

#include "core/value.h"

// The document of the third chapter.
class Chapter3State {
 public:
  static constexpr int64_t SCHEMA_VERSION = 1;
  static constexpr std::array<std::string_view, 6> MAP_IDS = {"map_ch3_hideout",   "map_ch3_market",
                                                              "map_ch3_guild",     "map_ch3_depot",
                                                              "map_ch3_orphanage", "map_ch3_gate"};
  // The chapter's dungeons, each with the name of its record in the document.
  static constexpr std::pair<std::string_view, std::string_view> DUNGEONS[] = {
      {"dungeon_ch3_forge", "forge"}, {"dungeon_ch3_archive", "archive"}};

  static Value create();
  // A list of what is wrong with the document.
  static Value validate(const Value& domain);
  // Whether a run has completed the chapter, and everything about that agrees.
  static bool valid_completion(const Value& run);
};
