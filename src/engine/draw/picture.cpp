#include "engine/draw/picture.h"

#include <stb_image.h>
#include <webp/decode.h>

#include <algorithm>
#include <cmath>

#include "core/host.h"
#include "core/loop.h"
#include "core/wait.h"
#include "engine/draw/texture.h"

namespace {

constexpr int kLargestSide = 8192;

// Reads a WebP file, or gives nothing.
std::optional<Pixels> decode_webp(const uint8_t* file, size_t size) {
  Pixels pixels;
  if (!WebPGetInfo(file, size, &pixels.width, &pixels.height)) return {};
  if (std::max(pixels.width, pixels.height) > kLargestSide) return {};
  pixels.rgba.resize(size_t{4} * pixels.width * pixels.height);
  if (!WebPDecodeRGBAInto(file, size, pixels.rgba.data(), pixels.rgba.size(), pixels.width * 4)) {
    return {};
  }
  return pixels;
}

}  // namespace

std::optional<Pixels> Pixels::decode(std::string_view file) {
  const auto* const bytes = reinterpret_cast<const uint8_t*>(file.data());
  if (auto pixels = decode_webp(bytes, file.size())) return pixels;

  Pixels pixels;
  const int size = static_cast<int>(std::min(file.size(), size_t{INT32_MAX}));
  int parts = 0;
  if (!stbi_info_from_memory(bytes, size, &pixels.width, &pixels.height, &parts)) return {};
  if (std::max(pixels.width, pixels.height) > kLargestSide) return {};
  uint8_t* const rgba =
      stbi_load_from_memory(bytes, size, &pixels.width, &pixels.height, &parts, 4);
  if (!rgba) return {};
  pixels.rgba.assign(rgba, rgba + size_t{4} * pixels.width * pixels.height);
  stbi_image_free(rgba);
  return pixels;
}

Picture::Picture(Pixels pixels)
    : Picture(Vec2{static_cast<float>(pixels.width), static_cast<float>(pixels.height)}) {
  texture_->fill(std::move(pixels));
}

Picture::Picture(Vec2 size) : size_(size), texture_(std::make_shared<Texture>()) {}

Picture::Picture(std::shared_ptr<Picture> source, Rect part)
    : size_(part.size), source_(std::move(source)), part_(part) {
  if (!source_) texture_ = std::make_shared<Texture>();
}

Picture::~Picture() = default;

std::shared_ptr<Picture> Picture::load(const std::string& path) {
  const FileText file = host().resources->read(path);
  std::optional<Pixels> pixels = file.ok() ? Pixels::decode(file.text) : std::nullopt;
  return pixels ? std::make_shared<Picture>(*std::move(pixels)) : nullptr;
}

Task<std::shared_ptr<Picture>> Picture::load_later(std::string path) {
  static double last_frame = -1;
  do {
    co_await next_frame();
  } while (last_frame == loop().time());
  last_frame = loop().time();
  co_return load(path);
}

std::shared_ptr<Picture> Picture::radial_gradient(int size, Color center, Color edge) {
  Pixels pixels{size, size, {}};
  pixels.rgba.reserve(size_t{4} * size * size);
  const float middle = (static_cast<float>(size) - 1) / 2;
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) {
      const Vec2 way{static_cast<float>(x) - middle, static_cast<float>(y) - middle};
      const Color color = center.mixed(edge, std::min(1.0f, way.length() / (middle + 0.5f)));
      for (const float part : {color.red, color.green, color.blue, color.alpha}) {
        pixels.rgba.push_back(static_cast<uint8_t>(std::lround(part * 255)));
      }
    }
  }
  return std::make_shared<Picture>(std::move(pixels));
}

// Whether there is something to draw already.
bool Picture::ready() const {
  return source_ ? source_->ready() : texture_ && texture_->filled();
}

void Picture::show(Pixels pixels) {
  texture_->fill(std::move(pixels));
}
