/*
 * Draws turning arcs and rising streaks from the elapsed time alone. show_at() stores the time and
 * decides whether there is anything to see; draw() works out one opacity for both kinds of line.
 * Nothing is carried over between frames, so a moment looks the same however it was reached.
 */
#include "ui_dev/time_sand/rewinding_light.h"

#include <array>
#include <cmath>
#include <numbers>

#include "ui_dev/time_sand/smoothstep.h"

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr double kBegin = 3.0;
constexpr double kEnd = 8.8;
constexpr Vec2 kCenter{540, 870};

}  // namespace

void RewindingLight::show_at(double elapsed) {
  // These limits match the ends of the fades in draw(), where the opacity is 0, so the lines
  // neither pop up nor vanish suddenly.
  const bool shines = elapsed >= kBegin && elapsed <= kEnd;
  if (shines != visible()) set_visible(shines);
  if (!shines) return;
  elapsed_ = static_cast<float>(elapsed);
  redraw();
}

void RewindingLight::draw(Canvas& canvas) {
  const float opacity = smoothstep(3.0, 3.7, elapsed_) * (1 - smoothstep(7.6, 8.8, elapsed_));
  draw_arcs(canvas, opacity);
  draw_streaks(canvas, opacity);
}

void RewindingLight::draw_arcs(Canvas& canvas, float opacity) const {
  constexpr int kArcs = 5;
  constexpr float kStep = 0.018f;
  for (int i = 0; i < kArcs; ++i) {
    std::array<Vec2, 35> points;
    // The arcs start 72 degrees apart and are about 35 long, which leaves gaps between them.
    float angle = static_cast<float>(i) * 2 * kPi / kArcs - 0.1f * elapsed_;
    for (Vec2& point : points) {
      const float radius = 338 + 2.4f * std::sin(7 * angle + static_cast<float>(i));
      point = kCenter + Vec2::at_angle(angle) * Vec2{radius, radius + 63};
      angle += kStep;
    }
    canvas.polyline(points, {0.68f, 0.56f, 0.36f, 0.17f * opacity}, 1.3f);
  }
}

void RewindingLight::draw_streaks(Canvas& canvas, float opacity) const {
  constexpr int kStreaks = 16;
  constexpr float kGoldenAngle = 2.39996f;
  for (int i = 0; i < kStreaks; ++i) {
    const auto number = static_cast<float>(i);
    float whole = 0;
    // Keeps the fraction, so a streak starts again from below after 1 / 0.18, about 5.6 seconds.
    // The sine in its opacity is 0 at both ends of the climb and hides the jump.
    const float risen = std::modf(0.18f * (elapsed_ - 3) + 0.0618f * number, &whole);
    const float angle = kGoldenAngle * number - 0.35f * elapsed_;
    const Vec2 place{kCenter.x + std::cos(angle) * std::lerp(335.0f, 210.0f, risen),
                     1160 - 620 * risen};
    canvas.line(place, place + Vec2{3 * std::sin(angle), 7},
                {0.83f, 0.72f, 0.48f, std::sin(kPi * risen) * opacity * 0.3f}, 1.4f);
  }
}
