#pragma once

#include <memory>
#include <string>

#include "engine/draw/picture.h"

// What the special rooms look like, by their kind; all others have no picture of their own.
struct SpecialRoomArt {
  static std::shared_ptr<Picture> texture_for_kind(const std::string& kind);
};
