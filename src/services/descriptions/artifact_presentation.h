#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// What an artifact does, a line for each effect.
struct ArtifactPresentation {
  // The content tells the names of the skills that it changes.
  static Value effect_lines(const Value& definition, const ContentDB* content = nullptr);
};
