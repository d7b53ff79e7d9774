#pragma once

#include <string>

#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"

// What all entries for tests share: a profile apart from the player's, and a run that is written
// into it.
struct StagedProfile {
  static constexpr const char* kSeed = "12345678-12345678-12345678-12345678";

  // Whether a store keeps the profile of the entry with that folder.
  static bool is_at(const SaveService& saves, const std::string& folder);
  // Whether no run is being played in it.
  static bool is_free(const Value& meta);
  // A run of that profile on its first morning, in a campaign.
  static Value new_run(const ContentDB& content, const Value& meta, const std::string& name);
  // Makes a run the one that the profile plays.
  static Task<Value> begin(SaveService& saves, Value meta, Value run);
  // Writes a run that the profile doesn't know yet.
  static Task<Value> write_run(const SaveService& saves, Value run);

  // The chapter with all the health that the prince's build gives him.
  static Value healed(const ContentDB& content, Value chapter);
};
