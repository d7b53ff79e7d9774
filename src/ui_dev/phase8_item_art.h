/*
 * Builds the path of an item's icon from its id, to check for it or to show it; view() doesn't
 * check, so ask has_item() first about a doubtful id.
 */
#pragma once

#include <memory>
#include <string>

#include "core/host.h"
#include "engine/control/picture_view.h"

// The pictures of items.
class Phase8ItemArt {
 public:
  static bool has_item(const std::string& id) {
    return !id.empty() && host().resources->exists(file(id));
  }
  static std::unique_ptr<PictureView> view(const std::string& id, Vec2 dimensions) {
    return std::make_unique<PictureView>(Picture::load(file(id)), dimensions);
  }

 private:
  static std::string file(const std::string& id) { return "assets/art/icons/" + id + ".png"; }
};
