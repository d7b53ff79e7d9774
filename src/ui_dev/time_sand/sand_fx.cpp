/*
 * Plays the hourglass scene: sand falls, stands still, and then runs back up while the page washes
 * out, or, if it failed, the glass fades away instead. ready() builds the parts, and frame()
 * advances the clock until the end. turn() handles what happens once, at a change of phase; show()
 * sets what can be computed from the time afresh in each frame. Everything but the paper lies in
 * one picture of 1080x1920, which fit() scales to the window.
 */
#include "ui_dev/time_sand/sand_fx.h"

#include <cmath>
#include <numbers>

#include "engine/control/picture_view.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/time_sand/rewinding_light.h"
#include "ui_dev/time_sand/smoothstep.h"

namespace {

// Both lengths match the last fades in show(): the wash is complete at 10, and the failed glass is
// gone at 5.5. Change them together.
constexpr double kSeconds = 10;
constexpr double kFailedSeconds = 5.5;
constexpr Vec2 kCanvas{1080, 1920};
constexpr Vec2 kPlace{540, 870};  // of the hourglass
constexpr Vec2 kDust{540, 880};
constexpr float kDegree = std::numbers::pi_v<float> / 180;
constexpr Vec2 kDown{0, 1};
constexpr Vec2 kUp{0, -1};

// Two bulbs of glass. Sand runs from the upper one into the lower one, and back as time does.
constexpr char kGlass[] = R"(
uniform float rewind_amount;
uniform float shimmer;

float half_width(float y) {
  float away = abs(y);
  return mix(0.035, 0.9, smoothstep(0.02, 0.6, away)) * sqrt(1.0 - pow(away, 7.0));
}

vec4 shade(vec2 place) {
  float x = place.x * 2.0 - 1.0;
  float y = place.y * 2.0 - 1.0;
  float inside = half_width(y) - abs(x);
  float edge = smoothstep(0.0, 0.022, inside);
  float upper = mix(-0.1, -0.74, rewind_amount) + 0.05 * (1.0 - abs(x)) + 0.008 * sin(9.0 * x);
  float lower = mix(0.26, 0.97, rewind_amount) + 0.16 * abs(x) * (1.0 - rewind_amount);
  float sand = y < 0.0 ? smoothstep(upper - 0.006, upper + 0.006, y)
                       : smoothstep(lower - 0.006, lower + 0.006, y);
  float grain = fract(sin(dot(floor(place * vec2(154.0, 225.0)), vec2(12.9898, 78.233))) * 43758.5);
  vec3 gold = mix(vec3(0.69, 0.50, 0.20), vec3(0.91, 0.74, 0.40), 0.55 - 0.45 * x + 0.3 * grain);
  float gleam = smoothstep(0.09, 0.0, abs(x + 0.62 * half_width(y))) * (0.34 + shimmer);
  vec4 color = mix(vec4(0.93, 0.94, 0.88, 0.2), vec4(gold, 0.97), sand);
  color = mix(color, vec4(1.0, 0.99, 0.94, 0.8), gleam);
  color = mix(color, vec4(0.25, 0.18, 0.15, 0.75), smoothstep(0.05, 0.0, inside) * 0.7);
  return vec4(color.rgb, color.a * edge);
}
)";

// The page fades to bare paper, from the hourglass outwards and unevenly, as a wash dries.
constexpr char kPaperWash[] = R"(
uniform float progress;

float blot(vec2 p) {
  return 0.5 + 0.25 * sin(p.x * 7.0 + 2.0 * sin(p.y * 5.0)) + 0.25 * sin(p.y * 9.0 - p.x * 4.0);
}

vec4 shade(vec2 place) {
  float away = length((place - vec2(0.5, 0.45)) * vec2(0.8, 1.1));
  float begins = 0.45 * away + 0.2 * blot(place);
  float washed = smoothstep(begins, begins + 0.36, progress * 1.1);
  return vec4(0.957, 0.918, 0.839, washed);
}
)";

Particles::Look grain_look() {
  return {.picture = Picture::radial_gradient(10, kWhite, kWhite.with_alpha(0)),
          .color = {0.88f, 0.77f, 0.51f, 0.85f},
          .count = 96,
          .lifetime = 0.72f,
          .direction = kDown,
          .spread = 0.8f * kDegree,
          .gravity = {0, 60},
          .least_speed = 120,
          .most_speed = 155,
          .least_scale = 0.22f,
          .most_scale = 0.52f,
          .opacities = {{0, 0}, {0.14f, 1}, {0.7f, 1}, {1, 0}}};
}

Particles::Look dust_look() {
  // Takes over the grains' picture and their fading in and out; the other values are replaced.
  Particles::Look look = grain_look();
  look.color = {0.82f, 0.72f, 0.49f, 0.33f};
  look.count = 160;
  look.lifetime = 5;
  look.half_extents = {490, 850};
  look.spread = 12 * kDegree;
  look.gravity = {};
  look.least_speed = 12;
  look.most_speed = 24;
  look.least_scale = 0.2f;
  look.most_scale = 0.56f;
  return look;
}

}  // namespace

SandFx::SandFx()
    : glass_(std::make_shared<Shader>(kGlass)), wash_(std::make_shared<Shader>(kPaperWash)) {
  cover();
}

void SandFx::ready() {
  constexpr double kDustBefore = 3;
  picture_ = &add<Area>().set_size(kCanvas);
  dust_ = &picture_->add<ParticleView>(dust_look()).set_position(kDust);
  dust_->particles.restart(kDustBefore);
  light_ = &picture_->add<RewindingLight>().set_visible(false);
  build_hourglass();
  // The paper is added to the whole effect, not to the scaled picture, so it also covers the
  // margins that fit() leaves. It comes last to lie over everything else.
  paper_ = &add<Panel>(Style::flat(kWhite)).cover().set_shader(wash_).set_visible(false);
  resized.connect([this] { fit(); });
  fit();
  show();
  set_working(true);
}

void SandFx::build_hourglass() {
  constexpr Vec2 kGlow{1024, 1024};
  constexpr Rect kBulbs{{-154, -241}, {308, 450}};
  constexpr Vec2 kFrame{780, 780};
  constexpr Vec2 kNeck{0, -8};
  // The parts are laid out around this area's own origin, hence the negative halves of their
  // sizes; kPlace is thus the middle of the hourglass.
  hourglass_ = &picture_->add<Area>().set_position(kPlace);
  glow_ = &hourglass_
               ->add<PictureView>(Picture::radial_gradient(512, {0.76f, 0.63f, 0.38f, 0.18f},
                                                           {0.6f, 0.44f, 0.23f, 0}),
                                  kGlow, Fit::kStretch)
               .set_position(-kGlow / 2);
  hourglass_->add<Panel>(Style::flat(kWhite))
      .set_min_size(kBulbs.size)
      .set_position(kBulbs.position)
      .set_shader(glass_);
  // Added after the glass and before the frame, so that the grains run in front of the one and
  // behind the other.
  grains_ = &hourglass_->add<ParticleView>(grain_look()).set_position(kNeck);
  hourglass_
      ->add<PictureView>(ArtStream::texture("assets/art/time_sand/hourglass-frame.png"), kFrame)
      .set_position(-kFrame / 2);
}

// Brings the whole picture onto the screen, whatever its shape is.
void SandFx::fit() {
  // The smaller ratio keeps the whole picture visible: a window of 1920x1080 gives 0.5625, and the
  // picture, 607.5 wide, is centred with 656.25 on either side.
  const float scale = std::min(size().x / kCanvas.x, size().y / kCanvas.y);
  picture_->set_scale({scale, scale});
  picture_->set_position((size() - kCanvas * scale) / 2);
}

void SandFx::frame(double seconds) {
  const double end = failed ? kFailedSeconds : kSeconds;
  // Stopping exactly at the end lets the last show() draw the final state, however long the frame
  // was.
  elapsed = std::min(elapsed + seconds, end);
  // A long frame may skip the standing phase, say from 2.2 to 3.1 seconds. That does no harm,
  // because the turn to the returning phase sets speeds and looks by itself.
  const Sand now = elapsed < 2.3 ? Sand::kFalls : elapsed < 3 ? Sand::kStands : Sand::kReturns;
  if (now != sand_) turn(now);
  show();
  if (elapsed < end) return;
  dust_->particles.stop();
  // The signal goes out last, when the particles have been stopped and the work is switched off.
  grains_->particles.stop();
  set_working(false);
  finished.emit();
}

void SandFx::turn(Sand next) {
  sand_ = next;
  if (next == Sand::kStands) {
    dust_->particles.set_speed(0);
    grains_->particles.set_speed(0);
    return;
  }
  // After a failure time doesn't run back: the sand that stood still is stopped rather than sent
  // upwards.
  if (failed) {
    dust_->particles.stop();
    grains_->particles.stop();
    return;
  }
  // The grains start in the lower bulb. At 425 to 455 a second, over 0.83 seconds and with the
  // upward pull, they climb about 368 to 393, which ends just below the top of the glass at -241.
  constexpr Vec2 kHeap{0, 155};
  Particles::Look rising = grain_look();
  rising.direction = kUp;
  rising.gravity = {0, -45};
  rising.least_speed = 425;
  rising.most_speed = 455;
  rising.lifetime = 0.83f;
  grains_->set_position(kHeap);
  grains_->particles.change(std::move(rising));
  // The standing phase has set the speed to 0, so it must be raised again for anything to move.
  grains_->particles.set_speed(1);
  grains_->particles.restart();
  Particles::Look dust = dust_look();
  dust.direction = kUp;
  dust_->particles.change(std::move(dust));
  dust_->particles.set_speed(1.8);
  dust_->particles.restart();
}

// Everything that follows from the time alone.
void SandFx::show() {
  const double t = elapsed;
  const float returned = failed ? 0 : smoothstep(3, 7.9, t);
  const float leaves = failed ? smoothstep(3.5, 5.5, t) : smoothstep(8, 9.4, t);
  const auto time = static_cast<float>(t);
  // At 0 the upper sand is nearly down at the neck and the lower bulb holds a heap; at 1 the upper
  // bulb is full and the lower one almost empty. A failure keeps it at 0.
  glass_->set("rewind_amount", returned);
  // The shader adds 0.34 to this, so the gleam's strength swings between 0.19 and 0.49.
  glass_->set("shimmer", 0.15f * std::sin(4 * time));
  // Fades in over 1.2 seconds and out again with `leaves`, which starts at 8 seconds, or at 3.5
  // after a failure.
  hourglass_->set_opacity(smoothstep(0, 1.2, t) * (1 - leaves));
  hourglass_->set_position(kPlace + Vec2{0, 2 * std::sin(time)});
  const float scale = std::lerp(0.95f, 1.035f, smoothstep(0, 7.8, t));
  hourglass_->set_scale({scale, scale});
  glow_->set_opacity(0.65f + 0.35f * returned);
  if (!failed) light_->show_at(t);
  const float washed = failed ? 0 : smoothstep(8, 10, t);
  // At a progress of 1 the shader compares 1.1 with at most about 0.89, reached in the furthest
  // corner, so the page is wholly bare before the end.
  wash_->set("progress", washed);
  paper_->set_visible(washed > 0);
  // The material is optional. Its strength grows over 1.8 seconds and stays, as the paper covers
  // the scene in the end; after a failure it has to go back to 0, since no paper comes.
  if (!scene_material) return;
  scene_material->set("strength",
                      smoothstep(0, 1.8, t) * (failed ? 1 - smoothstep(3.8, 5.5, t) : 1));
  scene_material->set("phase", time);
}
