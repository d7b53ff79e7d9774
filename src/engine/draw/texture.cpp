#include "engine/draw/texture.h"

#include <GLES3/gl3.h>

#include <utility>
#include <vector>

#include "engine/draw/image_decoder.h"

namespace {

// Which graphics memory this is, counted from the first one.
int memory = 0;

// Textures that went, to be freed while there is a window.
std::vector<GLuint>& released() {
  static auto* const names = new std::vector<GLuint>;
  return *names;
}

}  // namespace

Texture::Texture() = default;

Texture::~Texture() {
  if (name_ && memory_ == memory) released().push_back(name_);
}

void Texture::fill(Pixels pixels) {
  pixels_ = std::move(pixels);
  pixels_.premultiply();
  waits_ = true;
  file_ = nullptr;
  decoder_ = nullptr;
  ++changes_;
}

void Texture::fill(std::string file) {
  pixels_ = {};
  waits_ = false;
  file_ = std::make_shared<const std::string>(std::move(file));
  decoder_ = std::make_unique<ImageDecoder>(file_);
}

bool Texture::filled() const {
  return changes_ > 0 || decoder_;
}

int Texture::changes() const {
  return changes_ + (decoder_ && decoder_->ready() ? 1 : 0);
}

void Texture::upload(const Pixels& premultiplied) {
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, premultiplied.width, premultiplied.height, 0, GL_RGBA,
               GL_UNSIGNED_BYTE, premultiplied.rgba.data());
}

void Texture::read_smoothly(unsigned kind) {
  glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(kind, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(kind, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// Gives the texture's name in the graphics memory, and brings there what waits. Without an image it
// has none.
unsigned Texture::name() {
  if (name_ && memory_ != memory) {
    name_ = 0;
    waits_ = !pixels_.rgba.empty();
    if (file_ && !decoder_) decoder_ = std::make_unique<ImageDecoder>(file_);
  }
  const bool decoded = decoder_ && decoder_->ready();
  if (!waits_ && !decoded) return name_;
  if (!name_) glGenTextures(1, &name_);
  memory_ = memory;
  glBindTexture(GL_TEXTURE_2D, name_);
  if (decoded) {
    decoder_->upload();
    decoder_ = nullptr;
    ++changes_;
  } else {
    upload(pixels_);
    waits_ = false;
  }
  read_smoothly(GL_TEXTURE_2D);
  return name_;
}

void Texture::forget_all() {
  ++memory;
  released().clear();
}

// Frees the graphics memory of the textures that went.
void Texture::free_released() {
  const std::vector<GLuint> names = std::exchange(released(), {});
  if (!names.empty()) glDeleteTextures(static_cast<GLsizei>(names.size()), names.data());
}
