#pragma once

#include <span>

#include "ui_dev/art/art_table.h"

// Who and what the third chapter shows.
struct Chapter3Art {
  static const std::span<const ArtRegion> UNITS;
  static const std::span<const ArtRegion> PORTRAITS;
  // Names in dialogues, some of them of people who had another one before.
  static const std::span<const ArtName> SPEAKERS;
};
