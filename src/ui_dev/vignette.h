#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "engine/control/chained.h"
#include "engine/draw/picture.h"

// Room that is left on a paper. If it is high enough, a picture stands in its middle, which is
// asked for only then.
class Vignette : public Chained<Vignette> {
 public:
  // A drawing stands free on the paper; a painting has a ground of its own, and hangs in a frame.
  struct Scene {
    Scene(std::shared_ptr<Picture> shown, bool painted = false)
        : picture(std::move(shown)), is_painting(painted) {}

    std::shared_ptr<Picture> picture;
    bool is_painting;
  };

  explicit Vignette(std::function<Scene()> scene);

 private:
  void fill();
  void hang(const Scene& scene);

  std::function<Scene()> scene_;
  Vec2 whole_;  // how large the picture is by itself
  Control* shown_ = nullptr;
};
