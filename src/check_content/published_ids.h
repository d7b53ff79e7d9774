#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// The ids that players' runs and profiles may hold, by category: what was published once stays in
// the content. The list lies beside the catalogs and knows nothing of what was written since the
// last release, so that may still change freely.
struct PublishedIds {
  static constexpr const char* PATH = "content/published_ids.json";

  // The list; empty where content has none.
  static Value read();
  // The list with all that the content has now.
  static Value with_todays(const ContentDB& content);
};
