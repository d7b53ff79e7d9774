#include "engine/draw/particles.h"

#include <cmath>

namespace {

constexpr float kStep = 1 / 30.0f;

}  // namespace

// Gives the next number from 0 to 1. Nothing but the picture depends on it.
float Particles::random() {
  random_ = random_ * 1664525 + 1013904223;
  return static_cast<float>(random_ >> 8) / (1 << 24);
}

void Particles::restart(double seconds_before) {
  flying_.clear();
  emitting_ = true;
  waiting_seconds_ = 0;
  waiting_particles_ = 0;
  for (double done = 0; done < seconds_before; done += kStep) step();
}

void Particles::advance(double seconds) {
  waiting_seconds_ += seconds * speed_;
  for (; waiting_seconds_ >= kStep; waiting_seconds_ -= kStep) step();
}

// Moves all particles on by a thirtieth of a second, and lets new ones begin.
void Particles::step() {
  for (Particle& particle : flying_) {
    particle.velocity += look_.gravity * kStep;
    particle.position += particle.velocity * kStep;
    particle.age += kStep;
  }
  std::erase_if(flying_, [](const Particle& one) { return one.age >= one.lifetime; });
  if (!emitting_) return;
  const auto between = [this](float least, float most) {
    return least + (most - least) * random();
  };
  const float forwards = std::atan2(look_.direction.y, look_.direction.x);
  waiting_particles_ += static_cast<float>(look_.count) * kStep / look_.lifetime;
  for (; waiting_particles_ >= 1; waiting_particles_ -= 1) {
    Particle particle{};
    particle.position = look_.half_extents * Vec2{between(-1, 1), between(-1, 1)};
    particle.velocity = Vec2::at_angle(forwards + look_.spread * between(-1, 1)) *
                        between(look_.least_speed, look_.most_speed);
    particle.scale = between(look_.least_scale, look_.most_scale);
    particle.lifetime = look_.lifetime;
    flying_.push_back(particle);
  }
}

// Tells how opaque a particle is after a part of its life.
float Particles::opacity_at(float life) const {
  const std::vector<Look::Opacity>& points = look_.opacities;
  if (points.empty()) return 1;
  size_t next = 0;
  while (next < points.size() && points[next].life <= life) ++next;
  if (next == 0) return points.front().opacity;
  if (next == points.size()) return points.back().opacity;
  const auto& [from, before] = points[next - 1];
  const auto& [to, after] = points[next];
  return before + (after - before) * (life - from) / (to - from);
}

void Particles::draw(Canvas& canvas) const {
  if (!look_.picture) return;
  for (const Particle& particle : flying_) {
    // Between two steps they fly on, so that they don't jerk on faster screens.
    const Vec2 place = particle.position + particle.velocity * static_cast<float>(waiting_seconds_);
    const Vec2 size = look_.picture->size() * particle.scale;
    const float opacity = opacity_at(particle.age / particle.lifetime);
    canvas.picture(*look_.picture, {place - size / 2, size},
                   look_.color.with_alpha(look_.color.alpha * opacity));
  }
}
