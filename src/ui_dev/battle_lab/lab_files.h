#pragma once

#include <string>

#include "core/value.h"

// What the laboratory keeps and gives away: in a browser in the page's storage and as downloads,
// elsewhere as files in the folder `battle_lab` of the user's own.
struct LabFiles {
  static constexpr const char* STORAGE_KEY = "dravik-prince/battle-lab/presets/v1";

  // Name to preset; whatever can't be read is left out.
  static Value load_presets();
  static bool store_presets(const Value& presets);

  // JSON for people: members in the order of their names, a tab for each level.
  static std::string pretty(const Value& value);
  // Gives a file to the developer. Answers what to tell him about it.
  static std::string hand_out(const std::string& name, const std::string& text,
                              const std::string& mime_type);
};
