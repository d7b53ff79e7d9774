#pragma once

#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/daily_checkpoint_save_service.h"

// Opens the game on the first morning of the third chapter, in a profile of its own: with the
// argument --chapter3-test, or in the browser with ?chapter3-test=1. There `feature-ui-test` can
// name another moment (see FeatureUiTestFixture). Only debug builds know it.
struct Chapter3TestEntry {
  static constexpr const char* ROOT = "chapter3-test-v1";

  static bool enabled();
  // The same for what only pages can ask for.
  static bool enabled_on_page();
  static Value fixture(const ContentDB& content, const Value& meta);
  static Task<Value> install(DailyCheckpointSaveService& saves, const ContentDB& content);
};
