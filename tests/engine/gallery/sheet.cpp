/*
 * Paints two small pictures pixel by pixel, so the gallery needs no image files. Each is made at
 * the first call and shared by later ones.
 */
#include "engine/gallery/sheet.h"

#include <algorithm>

namespace {

// Makes a picture by asking for the colour of each pixel.
template <class ColorOf>
std::shared_ptr<Picture> paint(int width, int height, ColorOf color_of) {
  Pixels pixels{width, height, {}};
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Color color = color_of(x, y);
      for (const float part : {color.red, color.green, color.blue, color.alpha}) {
        // Adding a half rounds to the nearest byte: 0.5 becomes 128. Parts must lie between 0 and
        // 1 to fit.
        pixels.rgba.push_back(static_cast<uint8_t>(part * 255 + 0.5f));
      }
    }
  }
  return std::make_shared<Picture>(std::move(pixels));
}

}  // namespace

std::shared_ptr<Picture> gallery_sheet() {
  static const std::shared_ptr<Picture> sheet = paint(64, 48, [](int x, int y) {
    // The slope repeats in both halves: land starts at row 31 on the left of each and at row 16 on
    // the right.
    const bool hill = y > 30 - x % 32 / 2;
    const Color sky = x < 32 ? Color::hex(0xc1a67d) : Color::hex(0x8baca5);
    const Color land = x < 32 ? Color::hex(0x52654b) : Color::hex(0x536d72);
    return hill ? land : sky;
  });
  return sheet;
}

std::shared_ptr<Picture> gallery_frame() {
  static const std::shared_ptr<Picture> frame = paint(32, 32, [](int x, int y) {
    // The distance to the nearest side. Pixel (5, 7) has 5 and lies in a corner, so it is dark;
    // (5, 16) lies in none and stays light.
    const int edge = std::min({x, y, 31 - x, 31 - y});
    const bool corner = std::min(x, 31 - x) < 10 && std::min(y, 31 - y) < 10;
    if (edge < 2 || (corner && edge == 5)) return Color::hex(0x382e27);
    return Color::hex(0xf5ead3);
  });
  return frame;
}
