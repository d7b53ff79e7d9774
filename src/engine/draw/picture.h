#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/task.h"
#include "engine/draw/color.h"
#include "engine/draw/geometry.h"

class Texture;

// An image in memory: rows from the top, four bytes a pixel: red, green, blue, alpha.
struct Pixels {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> rgba;

  // Reads a PNG, JPEG or WebP file's content.
  static std::optional<Pixels> decode(std::string_view file);
};

// Something that can be drawn: an image, or a rectangle cut out of another picture. Whoever shows
// it keeps it alive; nothing else does, so caches may hold it weakly.
class Picture {
 public:
  explicit Picture(Pixels pixels);
  // Stands for an image that comes later: it has its size and shows nothing until show().
  explicit Picture(Vec2 size);
  // A rectangle of another picture, in that one's pixels. Nothing from outside of it is drawn. It
  // shows what its source shows, and nothing without one.
  Picture(std::shared_ptr<Picture> source, Rect part);
  Picture(const Picture&) = delete;
  ~Picture();

  // The picture in the resource folder, or nothing if there is none or it can't be read. An SVG
  // stands there as the picture that the build made of it, and is asked for by its own name.
  static std::shared_ptr<Picture> load(const std::string& path);
  // The same in a later frame, at most one picture in each, so that animations go on meanwhile.
  static Task<std::shared_ptr<Picture>> load_later(std::string path);
  // A disc that goes from one colour in its centre to another at its edge.
  static std::shared_ptr<Picture> radial_gradient(int size, Color center, Color edge);

  Vec2 size() const { return size_; }
  bool ready() const;
  // Takes the image, which is stretched to the picture's size. All who show the picture show it.
  void show(Pixels pixels);

  const std::shared_ptr<Picture>& source() const { return source_; }
  const Rect& part() const { return part_; }

 private:
  friend class Canvas;

  Vec2 size_;
  std::shared_ptr<Picture> source_;
  Rect part_;
  std::shared_ptr<Texture> texture_;  // that of the source if there is one
};
