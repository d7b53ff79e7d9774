#pragma once

#include <memory>
#include <string>

#include "ui_dev/phase8_item_art.h"
#include "ui_dev/ui_ornament.h"

// An icon for whatever has an id: its picture, or else a small drawing.
class FeatureIconArt {
 public:
  static std::unique_ptr<Control> view(const std::string& id, Vec2 dimensions) {
    if (Phase8ItemArt::has_item(id)) return Phase8ItemArt::view(id, dimensions);
    auto drawing = std::make_unique<UiOrnament>();
    drawing->set_min_size(dimensions);
    return drawing;
  }
};
