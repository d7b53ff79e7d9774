/*
 * Turns an image file's content into RGBA bytes, trying WebP first and stb_image for the rest.
 * Both size_of() and decode() start with read_size(), where a width of 0 means failure, so
 * decode() gives up before it reserves memory. The decoded colours are not premultiplied;
 * premultiply() is a separate pass and must run only once, as a second would darken them again.
 */
#include "engine/draw/pixels.h"

#include <stb_image.h>
#include <webp/decode.h>

#include <algorithm>

namespace {

constexpr int kLargestSide = 8192;

const uint8_t* bytes_of(std::string_view file) {
  return reinterpret_cast<const uint8_t*>(file.data());
}

// stb_image takes the length as an int, so a longer file is cut off here instead of getting a
// negative length.
int size_for_stb(std::string_view file) {
  return static_cast<int>(std::min(file.size(), size_t{INT32_MAX}));
}

// Reads the width and the height of an image and tells whether it is a WebP file. Anything else
// that can't be read, or is too large, has none.
bool read_size(std::string_view file, Pixels& pixels) {
  int parts = 0;
  const bool is_webp = WebPGetInfo(bytes_of(file), file.size(), &pixels.width, &pixels.height);
  const bool is_known = is_webp || stbi_info_from_memory(bytes_of(file), size_for_stb(file),
                                                         &pixels.width, &pixels.height, &parts);
  if (!is_known || std::max(pixels.width, pixels.height) > kLargestSide) {
    pixels.width = pixels.height = 0;
  }
  return is_webp;
}

}  // namespace

std::optional<Vec2> Pixels::size_of(std::string_view file) {
  Pixels pixels;
  read_size(file, pixels);
  if (pixels.width == 0) return {};
  return Vec2{static_cast<float>(pixels.width), static_cast<float>(pixels.height)};
}

std::optional<Pixels> Pixels::decode(std::string_view file) {
  Pixels pixels;
  const bool is_webp = read_size(file, pixels);
  if (pixels.width == 0) return {};
  // Starting from size_t keeps the product out of int arithmetic.
  const size_t size = size_t{4} * pixels.width * pixels.height;
  if (is_webp) {
    pixels.rgba.resize(size);
    const bool whole =
        WebPDecodeRGBAInto(bytes_of(file), file.size(), pixels.rgba.data(), size, pixels.width * 4);
    return whole ? std::optional(std::move(pixels)) : std::nullopt;
  }
  int parts = 0;
  // The last argument asks for four channels, whatever the file has; its own number goes to parts.
  uint8_t* const rgba = stbi_load_from_memory(bytes_of(file), size_for_stb(file), &pixels.width,
                                              &pixels.height, &parts, 4);
  if (!rgba) return {};
  pixels.rgba.assign(rgba, rgba + size);
  stbi_image_free(rgba);
  return pixels;
}

void Pixels::premultiply() {
  for (size_t i = 0; i < rgba.size(); i += 4) {
    const unsigned alpha = rgba[i + 3];
    if (alpha == 255) continue;
    for (size_t part = i; part < i + 3; ++part) {
      // Adding 127 rounds to the nearest: 150 at alpha 129 gives 19477 / 255 = 76, where plain
      // division would give 75.
      rgba[part] = static_cast<uint8_t>((rgba[part] * alpha + 127) / 255);
    }
  }
}
