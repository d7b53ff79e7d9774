#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What an artifact does, a line for each effect.
struct ArtifactPresentation {
  // The content tells the names of the skills that it changes.
  static Value effect_lines(const Value& definition, const ContentDB* content = nullptr);
  // One of these lines: what a modifier does in a battle.
  static std::string modifier_text(Value modifier, const ContentDB* content = nullptr);
};
