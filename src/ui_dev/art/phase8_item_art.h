#pragma once

#include <memory>
#include <string>

#include "core/value.h"
#include "engine/control/control.h"

// The pictures of things: what can be worn, owned or learned. Each lies on a sheet with others.
struct Phase8ItemArt {
  // Id to {file, region, polygon, transparent}. Region and polygon are shares of the file's size;
  // what isn't transparent stands on a light ground.
  static constexpr const char* CATALOG_PATH = "src/ui_dev/phase8_items.json";

  static const Value& bindings();
  static bool has_item(const std::string& id) { return bindings().has(id); }
  // The rectangle of a binding in the pixels of its sheet.
  static Rect source_rect(const Value& binding, const Picture& source);
  static std::unique_ptr<Control> view(const std::string& id, Vec2 dimensions);
  // Has a picture come that the player is likely to see next.
  static void fetch(const std::string& id);
};
