/*
 * Gets images from files, from pixels or from a computed gradient, and hands them to a shared
 * texture that the renderer reads. A file's size is read first; its area then decides whether the
 * image is decoded at once or by the texture's decoder. A picture cut from another gets no texture
 * from its constructor and asks its source whether an image has come.
 */
#include "engine/draw/picture.h"

#include <algorithm>
#include <cmath>

#include "core/host.h"
#include "engine/draw/texture.h"

namespace {

// An image of so many pixels is decoded within a millisecond. It comes at once, so that no frame or
// button stands there without its paper.
constexpr float kSmall = 200 * 200;

}  // namespace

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
  const std::optional<Vec2> size = file.ok() ? Pixels::size_of(file.text.as_text()) : std::nullopt;
  if (!size) return nullptr;
  auto picture = std::make_shared<Picture>(*size);
  picture->show_file(file.text.as_text());
  return picture;
}

std::shared_ptr<Picture> Picture::load_whole(const std::string& path) {
  const FileText file = host().resources->read(path);
  std::optional<Pixels> pixels = file.ok() ? Pixels::decode(file.text.as_text()) : std::nullopt;
  return pixels ? std::make_shared<Picture>(*std::move(pixels)) : nullptr;
}

// Each pixel is mixed by its distance from the middle. With size 4 the middle is 1.5 and the
// divisor 2: the inner pixels are about 0.71 away and get 0.35 of the edge colour, while the
// corners, 2.12 away, are held at 1. The half that is added also keeps size 1 from dividing by
// zero.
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

bool Picture::ready() const {
  return source_ ? source_->ready() : texture_ && texture_->filled();
}

void Picture::show(Pixels pixels) {
  texture_->fill(std::move(pixels));
}

void Picture::show_file(std::string file) {
  // An image of 200 by 200 is still decoded here, one of 201 by 200 goes to the decoder. If
  // decoding fails here, the texture stays as it was.
  if (size_.x * size_.y > kSmall) {
    texture_->fill(std::move(file));
  } else if (std::optional<Pixels> pixels = Pixels::decode(file)) {
    texture_->fill(*std::move(pixels));
  }
}
