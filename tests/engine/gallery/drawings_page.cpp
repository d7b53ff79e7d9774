/*
 * Builds a page of nine cards in three columns, each showing one group of canvas operations. Eight
 * hold a Drawing, a control that hands its canvas and present size to a function; the ninth paints
 * a plain rectangle and lets a shader colour it. The functions place their shapes by the size they
 * are given, so they follow the layout. Pictures and the shader are kept in statics and shared
 * when the page is opened again.
 */
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "engine/control/grid.h"
#include "engine/control/label.h"
#include "engine/gallery/gallery.h"
#include "engine/gallery/sheet.h"

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// A control that is drawn by a function.
class Drawing : public Chained<Drawing> {
 public:
  using Draw = std::function<void(Canvas&, Vec2 size)>;

  explicit Drawing(Draw draw) : draw_(std::move(draw)) {}

 protected:
  void draw(Canvas& canvas) override { draw_(canvas, size()); }

 private:
  Draw draw_;
};

void draw_strokes(Canvas& canvas, Vec2 size) {
  for (int i = 0; i < 6; ++i) {
    // The starts run from 14 to 14 + 5 * 22 = 124, and the last line ends at 140, within the least
    // height of 150. The widths go from 1 to 6.
    const float y = 14 + static_cast<float>(i) * 22;
    canvas.line({10, y}, {size.x - 10, y + 16}, paper::kInk, static_cast<float>(i) + 1);
  }
}

void draw_rounds(Canvas& canvas, Vec2 size) {
  const Vec2 center = size / 2;
  canvas.circle(center, 58, paper::kAccent, 3);
  canvas.disc(center - Vec2{0, 14}, 22, paper::kLine);
  canvas.arc(center, 44, 0, kPi, 32, paper::kGreen, 6);
}

void draw_crown(Canvas& canvas, Vec2 size) {
  // Corners in units from -1 to 1 around the middle. The eighth repeats the first, which closes
  // the polyline; the polygon takes the first seven.
  std::array<Vec2, 8> crown = {Vec2{-1, -0.5f}, {-0.72f, 0.5f}, {0.72f, 0.5f},    {1, -0.5f},
                               {0.35f, -0.05f}, {0, -1},        {-0.35f, -0.05f}, {-1, -0.5f}};
  // The tip {0, -1} lands 54 pixels above the middle of the control.
  for (Vec2& point : crown) point = size / 2 + point * 54;
  canvas.polygon(std::span(crown).first(7), paper::kAccent.with_alpha(0.4f));
  canvas.polyline(crown, paper::kAccent, 4);
}

void draw_cutout(Canvas& canvas, Vec2 size) {
  // Pixels of the sheet, which is 64 by 48, so {32, 24} is its middle. The same places, enlarged
  // 2.6 times around that middle, give the corners on the canvas: {32, 2} goes 22 * 2.6 = 57.2
  // pixels above the centre. Both lists need the same order, since corner and place belong
  // together by index.
  const std::array<Vec2, 5> places = {Vec2{32, 2}, {60, 20}, {50, 46}, {14, 46}, {4, 20}};
  std::array<Vec2, 5> points;
  for (size_t i = 0; i < points.size(); ++i) {
    points[i] = size / 2 + (places[i] - Vec2{32, 24}) * 2.6f;
  }
  canvas.polygon(points, *gallery_sheet(), places);
}

void draw_blends(Canvas& canvas, Vec2 size) {
  const Vec2 part = {size.x / 3, size.y};
  float x = 0;
  for (const Blend blend : {Blend::kNormal, Blend::kMultiply, Blend::kAdd}) {
    canvas.blend(blend);
    // With a width of 300 each part is 100 wide, and the rectangles start at 6, 106 and 206, each
    // 88 wide.
    canvas.rect({{x + 6, 20}, part - Vec2{12, 40}}, Color::hex(0x8baca5));
    x += part.x;
  }
}

void draw_clipped(Canvas& canvas, Vec2 size) {
  canvas.push_clip({{20, 20}, size - Vec2{40, 40}});
  canvas.push(Transform::placed(size / 2, 0.4f, {1.5f, 1}), Color::hex(0xffd0c0));
  // Given around the origin, which the transform has put in the middle of the control: -80 to 80
  // across and -20 to 20 down.
  canvas.rect({{-80, -20}, {160, 40}}, paper::kLine);
  canvas.outline({{-60, -34}, {120, 68}}, paper::kInk, 3);
  // One pop for each push, the last pushed first: the transform goes, then the clip.
  canvas.pop();
  canvas.pop();
}

void draw_glow(Canvas& canvas, Vec2 size) {
  // Made at the first drawing and kept. The outer colour is the inner one with an alpha of 0, so
  // the glow fades without shifting its hue.
  static const std::shared_ptr<Picture> glow =
      Picture::radial_gradient(128, Color::hex(0xc19a50), Color::hex(0xc19a50, 0));
  canvas.picture(*glow, {(size - Vec2{150, 150}) / 2, {150, 150}});
}

void draw_parts(Canvas& canvas, Vec2 size) {
  canvas.picture(*gallery_sheet(), {{32, 0}, {32, 48}}, {{10, 10}, {96, 130}}, kWhite);
  // The negative width mirrors the picture. It ends 10 pixels from the right edge, as 106 - 96 =
  // 10, just as the first one starts 10 from the left.
  canvas.picture(*gallery_sheet(), {{32, 0}, {-32, 48}}, {{size.x - 106, 10}, {96, 130}}, kWhite);
}

}  // namespace

// What a canvas can do.
std::unique_ptr<Control> drawings_page() {
  struct Entry {
    const char* name;
    Drawing::Draw draw;
  };
  auto grid = std::make_unique<Grid>(3, Vec2{24, 24});
  for (const Entry& entry : std::array<Entry, 8>{{{"线条", draw_strokes},
                                                  {"圆与弧", draw_rounds},
                                                  {"多边形", draw_crown},
                                                  {"贴图多边形", draw_cutout},
                                                  {"混合", draw_blends},
                                                  {"变换与裁切", draw_clipped},
                                                  {"渐变", draw_glow},
                                                  {"图集区域", draw_parts}}}) {
    auto& card = paper::section(*grid, entry.name);
    // A Drawing has no content that could give it a height, so it gets one here.
    card.add<Drawing>(entry.draw).set_min_height(150);
  }
  // With a width of 0.25, a place whose x + y is 0.05 gives fract 0.2 and the light colour, and
  // 0.15 gives 0.6 and the dark one.
  static const auto stripes = std::make_shared<Shader>(R"(
    uniform float width;
    vec4 shade(vec2 place) {
      float stripe = step(0.5, fract((place.x + place.y) / width));
      return mix(vec4(0.89, 0.85, 0.76, 1.0), vec4(0.56, 0.32, 0.27, 1.0), stripe);
    })");
  stripes->set("width", 0.25f);
  paper::section(*grid, "着色器")
      .add<Drawing>([](Canvas& canvas, Vec2 size) {
        // Covers the whole control, so that the shader has pixels to colour everywhere.
        canvas.rect({{}, size}, kWhite);
      })
      .set_min_height(150)
      .set_shader(stripes);
  return grid;
}
