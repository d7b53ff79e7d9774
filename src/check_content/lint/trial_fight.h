#pragma once

#include <string>

#include "services/content/content_db.h"

// Begins battles as the game would, to learn which it refuses.
struct TrialFight {
  // The rules by which battles are fought in a chapter, as in "chapter_2".
  static int64_t rules_of(const std::string& chapter);
  // The prince alone, with no skills but these.
  static Value prince(const Value& skill_ids = Value::array());
  // Somebody on the player's side.
  static Value fighter(const Value& unit_id, const char* row);
  // Why the game would refuse a battle, or "". Who joins it later may depend on whether the prince
  // has prepared it.
  static std::string why_refused(const ContentDB& content, const std::string& encounter_id,
                                 int64_t rules, const Value& player_units = prince(),
                                 bool is_prepared = false);
};
