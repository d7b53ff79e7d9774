#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "core/value.h"
#include "services/documents/chapter_context.h"

// The document of the third chapter.
struct Chapter3State {
  static constexpr int64_t SCHEMA_VERSION = 1;
  static constexpr auto& MAP_IDS = ChapterContext::CHAPTER3_MAPS;
  // The chapter's dungeons, each with the name of its record in the document.
  static constexpr std::pair<std::string_view, std::string_view> DUNGEONS[] = {
      {"dungeon_ch3_forge", "forge"}, {"dungeon_ch3_archive", "archive"}};

  // The chapter as it stands before its first morning.
  static Value create();
  // A list of what is wrong with the document.
  static Value validate(const Value& domain);
  // Whether a dungeon of the chapter, "forge" or "archive", was left safely after its last boss.
  static bool safe_clear(const Value& domain, const std::string& dungeon);
  // Whether a run has completed the chapter, and everything about that agrees.
  static bool valid_completion(const Value& run);
};
