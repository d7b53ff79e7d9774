#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/draw/geometry.h"

// An image in memory: rows from the top, four bytes a pixel: red, green, blue, alpha.
struct Pixels {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> rgba;

  // Reads a PNG, JPEG or WebP file's content.
  static std::optional<Pixels> decode(std::string_view file);
  // Only its size, which stands at its beginning.
  static std::optional<Vec2> size_of(std::string_view file);
  // Multiplies each colour by its opacity, so that transparent pixels don't tint their neighbours.
  void premultiply();
};
