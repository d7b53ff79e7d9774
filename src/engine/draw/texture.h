#pragma once

#include <cstdint>
#include <vector>

struct Pixels;

// An image in the graphics memory. It can stand empty until its pixels come.
class Texture {
 public:
  Texture() = default;
  Texture(const Texture&) = delete;
  ~Texture();

  void fill(Pixels pixels);
  bool filled() const { return width_ > 0; }

 private:
  friend class Renderer;

  // Sets how the texture that is bound is read between its pixels and at its edges.
  static void read_smoothly(unsigned kind);
  unsigned upload();
  static void free_released();

  int width_ = 0;
  int height_ = 0;
  std::vector<uint8_t> waiting_;  // not yet in the graphics memory
  unsigned name_ = 0;
};
