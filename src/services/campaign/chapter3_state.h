#pragma once

#include <string_view>
#include <utility>

// The document of the third chapter.
class Chapter3State {
 public:
  // The chapter's dungeons, each with the name of its record in the document.
  static constexpr std::pair<std::string_view, std::string_view> DUNGEONS[] = {
      {"dungeon_ch3_forge", "forge"}, {"dungeon_ch3_archive", "archive"}};
};
