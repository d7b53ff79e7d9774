#pragma once

#include <memory>
#include <string>

// Decodes an image file beside the game's frames: natively in a thread of its own, in the browser
// by the browser. Ending it early costs nothing.
class ImageDecoder {
 public:
  explicit ImageDecoder(const std::shared_ptr<const std::string>& file);
  ImageDecoder(const ImageDecoder&) = delete;
  ~ImageDecoder();

  // Whether the image is there; never if the file can't be decoded.
  bool ready() const;
  // Brings the image, once it is ready, into the texture that is bound.
  void upload() const;

 private:
  struct Work;
  std::shared_ptr<Work> work_;
};
