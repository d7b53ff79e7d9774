/*
 * Builds a page of three cards: looping balls that compare the curves, a bird that leaves and
 * returns at the press of a button, and falling particles. Each animation is a chain in which to()
 * and rest() follow one another, while with() runs beside the step before it.
 */
#include <array>

#include "engine/control/area.h"
#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/particle_view.h"
#include "engine/control/picture_view.h"
#include "engine/gallery/gallery.h"
#include "engine/gallery/sheet.h"

// Animations: each curve with a loop of its own, and steps that follow one another.
std::unique_ptr<Control> motion_page() {
  struct Curve {
    const char* name;
    Easing easing;
  };
  auto page = std::make_unique<Column>(24);
  auto& curves = paper::section(*page, "曲线");
  for (const Curve& curve : std::array<Curve, 8>{{{"匀速", ease::linear},
                                                  {"正弦", ease::sine_in_out},
                                                  {"正弦收尾", ease::sine_out},
                                                  {"二次收尾", ease::quadratic_out},
                                                  {"二次两端", ease::quadratic_in_out},
                                                  {"三次开头", ease::cubic_in},
                                                  {"三次收尾", ease::cubic_out},
                                                  {"过头再回", ease::back_out}}}) {
    auto& row = curves.add<Row>(20);
    row.add<Label>(curve.name, 28).set_min_width(160);
    auto& ball = row.add<Panel>(Style::flat(paper::kAccent)).set_min_size({36, 36});
    ball.animate()
        .to(kShift, {600, 0}, 1.5, curve.easing)
        .rest(0.5)
        .to(kShift, {}, 0, ease::linear)
        .rest(0.5)
        .forever();
  }

  auto& steps = paper::section(*page, "先后与同时");
  auto& bird = steps.add<PictureView>(gallery_sheet(), Vec2{128, 96});
  // The pivot is the middle of the lower edge of the 128 by 96 picture.
  bird.set_align(Align::kStart, Align::kStart).set_pivot({64, 96});
  steps.add<Button>("离开再回来", 32).on_press([&bird] {
    bird.animate()
        .to(kOpacity, 0, 0.14, ease::cubic_in)
        .with(kShift, {42, 0}, 0.16, ease::cubic_in)
        .rest(0.3)
        .to(kShift, {0, 22}, 0)
        .to(kShift, {}, 0.2, ease::cubic_out)
        .with(kOpacity, 1, 0.18, ease::cubic_out);
  });

  Particles::Look sand;
  sand.picture = Picture::radial_gradient(10, kWhite, kClear);
  sand.color = paper::kAccent;
  sand.count = 96;
  sand.lifetime = 1.2f;
  sand.half_extents = {300, 0};
  sand.spread = 0.2f;
  sand.gravity = {0, 60};
  sand.least_speed = 40;
  sand.most_speed = 90;
  // Pairs of a share of the lifetime and an opacity. Of 1.2 seconds, a grain fades in during the
  // first 0.17 and starts to fade out at 0.84.
  sand.opacities = {{0, 0}, {0.14f, 1}, {0.7f, 1}, {1, 0}};
  auto& falling = paper::section(*page, "粒子").add<Area>().set_min_height(160);
  falling.add<ParticleView>(sand).set_position({470, 0}).particles.restart(1);
  return page;
}
