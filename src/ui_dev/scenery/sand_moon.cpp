/*
 * Draws the sand left in the moon and a stream of grains beneath it, both from two numbers: the
 * days left and how far the grains have fallen. run() changes these over time and asks for a
 * redraw; draw() keeps no other state of the motion.
 */
#include "ui_dev/scenery/sand_moon.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "core/loop.h"
#include "ui_dev/art/phase8_art.h"

namespace {

// In the coordinates of the painted night.
constexpr Vec2 kMoon{760, 236};
constexpr float kRadius = 114;
constexpr float kHeap = 1752;  // the top of what has fallen
constexpr float kWeek = 7;

}  // namespace

SandMoon::SandMoon(float days_left) : days_left_(days_left) {}

void SandMoon::set_days_left(float days) {
  days_left_ = days;
  redraw();
}

void SandMoon::run(double seconds) {
  constexpr float kFalls = 1.4f;  // in a second
  const float before = days_left_;
  animate().pass(0, 1, seconds, ease::linear, [=, this](float share) {
    // The level sinks in the first half of the run and then rests: at a share of 0.25 half a day
    // is gone, from 0.5 on a whole one. It stops at zero.
    days_left_ = std::max(0.0f, before - std::min(1.0f, 2 * share));  // before one has read it
    fallen_ = share * kFalls * static_cast<float>(seconds);
    redraw();
  });
}

void SandMoon::draw(Canvas& canvas) {
  constexpr double kPatience = 0.2;
  if (!sand_) sand_ = Phase8Art::texture("night-sand.png");
  if (!sand_) return;
  // Until the picture is ready nothing is drawn, and each attempt books the next one 0.2 seconds
  // later.
  if (!sand_->ready()) {
    waiting_ = loop().after(kPatience, [this] { redraw(); });
    return;
  }
  draw_sand(canvas);
  draw_stream(canvas);
}

// Fills the moon from below. The sand lies in waves, which are flat where the moon is narrow.
void SandMoon::draw_sand(Canvas& canvas) const {
  constexpr int kSteps = 24;
  constexpr Color kEdge = Color::hex(0xa8823f);
  // With 3.5 days the surface is at the middle, 114 to either side; with 1.75 it lies 57 below and
  // reaches about 99.
  const float above = kRadius * (1 - 2 * std::min(1.0f, days_left_ / kWeek));  // below the middle
  const float half = std::sqrt(std::max(0.0f, kRadius * kRadius - above * above));
  if (half < 4) return;
  std::vector<Vec2> points;
  for (int i = 0; i <= kSteps; ++i) {
    const float share = static_cast<float>(i) / kSteps;
    const float wave = std::sin(share * 9.4f) * half * 0.05f;
    points.push_back(kMoon + Vec2{(2 * share - 1) * half, above + wave});
  }
  const std::vector<Vec2> surface = points;
  // The outline goes on from the right end of the surface, down through the lowest point and up to
  // the left end. For a surface 57 below the middle that is from 30 to 150 degrees. Both ends are
  // left out, as the surface already has them.
  const float from = std::atan2(above, half);
  for (int i = 1; i < kSteps; ++i) {
    const float angle =
        from + (std::numbers::pi_v<float> - 2 * from) * static_cast<float>(i) / kSteps;
    points.push_back(kMoon + Vec2::at_angle(angle) * kRadius);
  }
  std::vector<Vec2> places;
  // Ties the picture's middle to the moon's, so the grain of the sand stays in place while the
  // level sinks.
  for (const Vec2 point : points) places.push_back(point - kMoon + sand_->size() / 2);
  canvas.polygon(points, *sand_, places);
  canvas.polyline(surface, kEdge, 2.4f);
}

void SandMoon::draw_stream(Canvas& canvas) const {
  if (days_left_ <= 0 && fallen_ == 0) return;
  constexpr int kGrains = 46;
  constexpr Color kGrain = Color::hex(0xf6dc93);
  const float top = kMoon.y + kRadius + 8;
  for (int i = 0; i < kGrains; ++i) {
    // Dropping the whole part sends a grain that has landed back to the top, 1/46 of the way apart
    // from its neighbours.
    const float begun = static_cast<float>(i) / kGrains + fallen_;
    const float share = begun - std::floor(begun);
    const float fall = share * (0.4f + 0.6f * share);  // faster and faster
    // Scatters the grains from -6 to 6 without chance, so each keeps its lane from one drawing to
    // the next.
    const auto aside = static_cast<float>(i * 37 % 13 - 6);
    canvas.rect({{kMoon.x + aside * (0.3f + share) - 2, top + (kHeap - top) * fall}, {5, 9}},
                kGrain);
  }
}
