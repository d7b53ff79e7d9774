#pragma once

#include <functional>
#include <memory>

#include "engine/control/chained.h"
#include "engine/draw/picture.h"

class PictureView;

// Room that is left on a paper. If it is high enough, a drawing stands in its middle, which is
// asked for only then.
class Vignette : public Chained<Vignette> {
 public:
  explicit Vignette(std::function<std::shared_ptr<Picture>()> drawing);

 private:
  void fill();

  std::function<std::shared_ptr<Picture>()> drawing_;
  PictureView* picture_ = nullptr;
};
