#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/draw/pixels.h"

class ImageDecoder;

// An image in the graphics memory. It can stand empty until its image comes, and comes back when
// that memory was lost.
class Texture {
 public:
  Texture();
  Texture(const Texture&) = delete;
  ~Texture();

  // Takes an image, or a file that is decoded beside the frames, in place of what it had.
  void fill(Pixels pixels);
  void fill(std::string file);
  // Whether it has got an image, though that may still be decoded.
  bool filled() const;
  // Grows whenever another image is there to be shown.
  int changes() const;

  // Brings an image into the texture that is bound.
  static void upload(const Pixels& premultiplied);

 private:
  friend class Renderer;

  // Sets how the texture that is bound is read between its pixels and at its edges.
  static void read_smoothly(unsigned kind);
  // Begins with a new graphics memory, which has none of the textures.
  static void forget_all();
  static void free_released();
  unsigned name();

  Pixels pixels_;  // premultiplied; none if it comes from a file
  std::shared_ptr<const std::string> file_;
  std::unique_ptr<ImageDecoder> decoder_;  // until its image is in the graphics memory
  bool waits_ = false;                     // the pixels are not in the graphics memory
  int changes_ = 0;
  unsigned name_ = 0;
  int memory_ = 0;  // in which the name counts
};
