#pragma once

#include <memory>
#include <string>

#include "engine/draw/color.h"
#include "engine/draw/geometry.h"
#include "engine/draw/pixels.h"

class Texture;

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
  //
  // It has its size at once. A large image takes some frames to be decoded beside them, and shows
  // up as soon as it is there.
  static std::shared_ptr<Picture> load(const std::string& path);
  // The same with its image, for what the player sees first.
  static std::shared_ptr<Picture> load_whole(const std::string& path);
  // A disc that goes from one colour in its centre to another at its edge.
  static std::shared_ptr<Picture> radial_gradient(int size, Color center, Color edge);

  Vec2 size() const { return size_; }
  // Whether its image has come, though a large one may still be decoded.
  bool ready() const;
  // Takes the image, which is stretched to the picture's size. All who show the picture show it.
  void show(Pixels pixels);
  // The same from a file's content, like load().
  void show_file(std::string file);

  const std::shared_ptr<Picture>& source() const { return source_; }
  const Rect& part() const { return part_; }

 private:
  friend class Canvas;

  Vec2 size_;
  std::shared_ptr<Picture> source_;
  Rect part_;
  std::shared_ptr<Texture> texture_;  // that of the source if there is one
};
