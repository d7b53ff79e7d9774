#pragma once

#include "core/value.h"

// Examines a whole bundle: every check runs, whatever others have found.
struct ContentValidator {
  // Examines {manifest, catalogs, texts, balance, chapter_dialogues}: what `ContentLoader` answers,
  // and a sound one in normal form as `normalized_bundle`.
  static Value validate_bundle(const Value& raw_bundle);
  // The answer to a bundle with these faults.
  static Value failed_with(Value errors);
};
