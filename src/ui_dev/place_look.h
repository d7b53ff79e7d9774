#pragma once

#include <string_view>

#include "engine/draw/geometry.h"

// What the screens know of a place of the world.
struct PlaceLook {
  std::string_view map_id;
  std::string_view scene;     // its picture; the base only stands on the sheet of landmarks
  std::string_view ambience;  // what is heard there
  Rect sign;                  // where its name stands on the painting of its chapter's map
  Vec2 english_shift;         // English names are longer, and some signs give way

  // Whether only the story leads there. Such a place has no sign, and can do without a picture.
  bool is_hidden() const { return sign.empty(); }

  // Null for a place that no screen knows.
  static const PlaceLook* find(std::string_view map_id);
};
