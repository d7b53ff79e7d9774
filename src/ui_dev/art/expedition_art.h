#pragma once

#include <memory>
#include <string>

#include "engine/draw/picture.h"

// What a way out of a dungeon looks like.
struct ExpeditionArt {
  static std::shared_ptr<Picture> exit_texture(const std::string& kind);
};
