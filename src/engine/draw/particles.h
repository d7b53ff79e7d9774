#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/draw/canvas.h"

// Small pictures that fly: dust, grains of sand. They move in steps of a thirtieth of a second, so
// they fly alike on every machine.
class Particles {
 public:
  struct Look {
    std::shared_ptr<Picture> picture;
    Color color;
    int count = 8;       // that fly at the same time
    float lifetime = 1;  // in seconds
    Vec2 half_extents;   // they begin anywhere in a rectangle around the origin
    Vec2 direction{0, 1};
    float spread = 0;  // how far they stray from the direction to each side, in radians
    Vec2 gravity;
    float least_speed = 0;
    float most_speed = 0;
    float least_scale = 1;  // of the picture
    float most_scale = 1;
    // How opaque a particle is in the course of its life; evenly changing in between.
    struct Opacity {
      float life;  // from 0 to 1
      float opacity;
    };
    std::vector<Opacity> opacities;  // always opaque without any
  };

  explicit Particles(Look look) : look_(std::move(look)) {}

  // What flies already goes on as it was, but for the colour and the gravity.
  void change(Look look) { look_ = std::move(look); }
  const Look& look() const { return look_; }
  // Begins anew, as if they had flown for some time already.
  void restart(double seconds_before = 0);
  // No new ones come; those that fly end their life.
  void stop() { emitting_ = false; }
  void set_speed(double speed) { speed_ = speed; }  // 0 lets them stand still

  void advance(double seconds);
  void draw(Canvas& canvas) const;

 private:
  struct Particle {
    Vec2 position;
    Vec2 velocity;
    float scale;
    float age;
    float lifetime;
  };

  void step();
  float random();
  float opacity_at(float life) const;

  Look look_;
  std::vector<Particle> flying_;
  bool emitting_ = true;
  double speed_ = 1;
  double waiting_seconds_ = 0;  // less than a step
  float waiting_particles_ = 0;
  uint32_t random_ = 1;
};
