#pragma once

#include <span>
#include <string>
#include <vector>

#include "ui_dev/art/art_table.h"

// Who the first two chapters show, on sheets with many figures.
struct Phase8Cast {
  static const std::span<const ArtRegion> PORTRAITS;
  static const std::span<const ArtRegion> UNITS;
  // Units that look like another one.
  static const std::span<const ArtName> ALIASES;
  // Names in dialogues.
  static const std::span<const ArtName> SPEAKER_ALIASES;

  // The unit whose figure an id borrows, or the id itself.
  static std::string canonical(const std::string& id);
  // Who speaks under a name, in any chapter; "" for a name that nobody has.
  static std::string speaker_id(const std::string& display_name);
  // What shows of a figure into whose rectangle another one reaches; empty for all others.
  static std::vector<Vec2> clip(const std::string& id);
};
