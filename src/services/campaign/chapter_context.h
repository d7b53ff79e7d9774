#pragma once

#include <string_view>
#include <utility>

// What belongs to which chapter of the campaign.
class ChapterContext {
 public:
  // The dungeons of the second chapter, each with the name of its record in the chapter's document.
  static constexpr std::pair<std::string_view, std::string_view> CHAPTER2_DUNGEONS[] = {
      {"dungeon_ch2_ogre_fortress", "fortress"}, {"dungeon_ch2_corrupted_abbey", "abbey"}};
};
