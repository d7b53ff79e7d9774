#pragma once

#include <string>

#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"

// Opens the game on the first morning of the second chapter, in a profile of its own:
//
//   velmor --tags=debug --chapter2-test
struct Chapter2TestEntry {
  static constexpr const char* ROOT = "chapter2-test-v6";

  static bool enabled();
  // The run that it begins with, for a profile.
  static Value fixture(const ContentDB& content, const Value& meta,
                       const std::string& run_name = ROOT);
  // Writes that run into the profile, unless one is being played there.
  static Task<Value> install(SaveService& saves, const ContentDB& content);
};
