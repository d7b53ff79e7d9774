#pragma once

#include <functional>
#include <memory>

#include "engine/control/chained.h"
#include "engine/draw/picture.h"

// Room that is left on a paper. If it is high enough, a faint drawing stands in its middle, which
// is asked for only then.
class Vignette : public Chained<Vignette> {
 public:
  explicit Vignette(std::function<std::shared_ptr<Picture>()> drawing);

 private:
  void draw_if_high_enough();

  std::function<std::shared_ptr<Picture>()> drawing_;
};
