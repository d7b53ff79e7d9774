#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Fills a content database. A bundle with any fault is refused as a whole, and what was loaded
// before stays.
//
// Both answer {ok, status, errors, content_schema_version, content_version, content_hash,
// definition_count}.
struct ContentLoader {
  // Within the game's own files.
  static constexpr const char* DEFAULT_ROOT = "content";

  static Value load_from_root(ContentDB& content, const std::string& root = DEFAULT_ROOT);
  // Takes {manifest, catalogs, texts, balance, chapter_dialogues}.
  static Value load_bundle(ContentDB& content, const Value& raw_bundle);
};
