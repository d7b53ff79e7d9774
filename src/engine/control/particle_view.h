#pragma once

#include <utility>

#include "engine/control/chained.h"
#include "engine/draw/particles.h"

// Shows particles that fly around its top left corner.
//
//   page.add<ParticleView>(dust).set_position({540, 880}).particles.restart(3);
class ParticleView : public Chained<ParticleView> {
 public:
  explicit ParticleView(Particles::Look look) : particles(std::move(look)) { set_working(true); }

  Particles particles;

 protected:
  void frame(double seconds) override {
    particles.advance(seconds);
    redraw();
  }
  void draw(Canvas& canvas) override { particles.draw(canvas); }
};
