#include "engine/draw/texture.h"

#include <GLES3/gl3.h>

#include <utility>

#include "engine/draw/picture.h"

namespace {

// Textures that went, to be freed while there is a window.
std::vector<GLuint>& released() {
  static auto* const names = new std::vector<GLuint>;
  return *names;
}

// Multiplies each colour by its opacity, so that transparent pixels don't tint their neighbours.
void premultiply(std::vector<uint8_t>& rgba) {
  for (size_t i = 0; i < rgba.size(); i += 4) {
    const unsigned alpha = rgba[i + 3];
    if (alpha == 255) continue;
    for (size_t part = i; part < i + 3; ++part) {
      rgba[part] = static_cast<uint8_t>((rgba[part] * alpha + 127) / 255);
    }
  }
}

}  // namespace

Texture::~Texture() {
  if (name_) released().push_back(name_);
}

// Takes the image's content, in place of any that it had.
void Texture::fill(Pixels pixels) {
  width_ = pixels.width;
  height_ = pixels.height;
  waiting_ = std::move(pixels.rgba);
  premultiply(waiting_);
}

void Texture::read_smoothly(unsigned kind) {
  glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(kind, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(kind, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// Brings what waits into the graphics memory and gives the texture's name there.
unsigned Texture::upload() {
  if (waiting_.empty()) return name_;
  if (!name_) glGenTextures(1, &name_);
  glBindTexture(GL_TEXTURE_2D, name_);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width_, height_, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               waiting_.data());
  read_smoothly(GL_TEXTURE_2D);
  waiting_ = {};
  return name_;
}

// Frees the graphics memory of the textures that went.
void Texture::free_released() {
  const std::vector<GLuint> names = std::exchange(released(), {});
  if (!names.empty()) glDeleteTextures(static_cast<GLsizei>(names.size()), names.data());
}
