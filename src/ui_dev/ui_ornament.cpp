/*
 * Draws ornaments from plain lines, polygons and circles, with nothing random and nothing kept
 * between two calls. draw() picks a branch by the kind: papers and landscapes work in units of the
 * canvas and scatter their details by number, while signs go through a Pen, which scales shares of
 * a radius to whatever size there is. Later shapes cover earlier ones, so the order of the calls
 * is part of each picture.
 */
#include "ui_dev/ui_ornament.h"

#include <array>
#include <cmath>
#include <initializer_list>
#include <map>
#include <numbers>
#include <vector>

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// What is left of a number when whole steps are taken away, never below 0.
float remainder_of(float number, float step) {
  // fmod keeps the sign of the number: -3 with a step of 10 leaves -3, which becomes 7. The step
  // must not be 0, or the result is no number.
  const float rest = std::fmod(number, step);
  return rest < 0 ? rest + step : rest;
}

// Scatters things over a size, always in the same way.
Vec2 scattered(int number, Vec2 steps, Vec2 size) {
  const auto i = static_cast<float>(number);
  // Multiples of a fixed step, wrapped at the edges. With steps of 83.71 and 131.37 in a size of
  // 200 by 200, number 3 gives 251.13 and 394.11, and so lands at 51.13 and 194.11.
  return {remainder_of(steps.x * i, size.x), remainder_of(steps.y * i, size.y)};
}

// Draws signs whose lengths are shares of their radius, from their centre.
class Pen {
 public:
  Pen(Canvas& canvas, Vec2 size, const Color& ink)
      : canvas_(canvas),
        center_(size / 2),
        radius_(0.35f * std::min(size.x, size.y)),
        width_(std::max(2.0f, 0.055f * radius_)),
        ink_(ink) {}

  float radius() const { return radius_; }
  // The y axis points down, so {0, -1} lies one radius above the centre.
  Vec2 at(Vec2 offset) const { return center_ + offset * radius_; }

  void stroke(std::initializer_list<Vec2> offsets, float thickness = 1) const {
    canvas_.polyline(places(offsets), ink_, width_ * thickness);
  }
  void fill(std::initializer_list<Vec2> offsets) const { fill(offsets, ink_); }
  void fill(std::initializer_list<Vec2> offsets, const Color& color) const {
    canvas_.polygon(places(offsets), color);
  }
  void frame(Vec2 offset, Vec2 size) const {
    canvas_.outline({at(offset), size * radius_}, ink_, width_);
  }
  void arc(Vec2 offset, float radius, float from, float to, int segments) const {
    canvas_.arc(at(offset), radius * radius_, from, to, segments, ink_, width_);
  }
  void ring(Vec2 offset, float radius, float thickness = 1) const {
    canvas_.circle(at(offset), radius * radius_, ink_, width_ * thickness);
  }
  void halo() const {
    // Reaches 0.42 of the shorter side and so stays inside the rectangle. The alpha is a share of
    // the ink's own, which keeps a faint ink's halo fainter still.
    canvas_.circle(center_, 1.2f * radius_, ink_.with_alpha(0.38f * ink_.alpha), width_);
  }

 private:
  std::vector<Vec2> places(std::initializer_list<Vec2> offsets) const {
    std::vector<Vec2> places;
    for (const Vec2 offset : offsets) places.push_back(at(offset));
    return places;
  }

  Canvas& canvas_;
  Vec2 center_;
  float radius_;
  float width_;
  Color ink_;
};

void draw_armor(const Pen& pen) {
  // A stroke is an open line; the first point comes again at the end to close the outline.
  pen.stroke({{-1, -0.6f},
              {-0.5f, -1},
              {0, 0},
              {0.5f, -1},
              {1, -0.6f},
              {0.65f, 1},
              {-0.65f, 1},
              {-1, -0.6f}});
}

void draw_necklace(const Pen& pen) {
  pen.arc({0, -0.25f}, 0.7f, 0, kPi, 32);
  pen.fill({{0, 0.2f}, {0.35f, 0.6f}, {0, 1}, {-0.35f, 0.6f}});
}

void draw_ring(const Pen& pen) {
  pen.ring({0, 0.25f}, 0.65f, 1.5f);
  // The stone reaches down to -0.2 and the band up to -0.4, so the two overlap and leave no gap.
  pen.fill({{0, -1}, {0.4f, -0.6f}, {0, -0.2f}, {-0.4f, -0.6f}});
}

void draw_camp(const Pen& pen) {
  pen.stroke({{-1, 0.6f}, {0, -1}, {1, 0.6f}, {-1, 0.6f}});
  pen.stroke({{0, -1}, {0, 0.6f}});
}

void draw_wild(const Pen& pen) {
  // The same tree twice, moved by x. The left one ends at -0.07 and the right one begins at -0.08,
  // so their branches just meet.
  for (const float x : {-0.55f, 0.4f}) {
    pen.stroke({{x - 0.48f, 0.3f}, {x, -0.8f}, {x + 0.48f, 0.3f}});
    pen.stroke({{x, -0.5f}, {x, 0.9f}});
  }
}

void draw_sword(const Pen& pen) {
  pen.stroke({{-0.7f, 0.8f}, {0.7f, -0.8f}}, 1.4f);
  pen.stroke({{-0.8f, 0.1f}, {-0.15f, 0.7f}}, 1.4f);
  // The thinner line crosses the blade on the other diagonal.
  pen.stroke({{0.7f, 0.8f}, {-0.7f, -0.8f}});
}

void draw_settlement(const Pen& pen) {
  pen.stroke({{-1, -0.1f}, {0, -0.85f}, {1, -0.1f}});
  // The offset is the upper left corner, so the walls run from -0.7 to 0.7 and begin at the height
  // of the eaves, -0.1.
  pen.frame({-0.7f, -0.1f}, {1.4f, 1});
}

void draw_person(const Pen& pen) {
  pen.ring({0, -0.42f}, 0.3f);
  pen.arc({0, 0.8f}, 0.68f, kPi, 2 * kPi, 24);
}

void draw_room(const Pen& pen) {
  pen.stroke({{-0.6f, 0.8f}, {-0.6f, -0.6f}, {0.6f, -0.6f}, {0.6f, 0.8f}});
}

void draw_crown(const Pen& pen) {
  pen.stroke({{-1, -0.5f},
              {-0.72f, 0.5f},
              {0.72f, 0.5f},
              {1, -0.5f},
              {0.35f, -0.05f},
              {0, -1},
              {-0.35f, -0.05f},
              {-1, -0.5f}});
  pen.stroke({{-0.65f, 0.8f}, {0.65f, 0.8f}});
}

// The signs; whatever else is asked for is a crown.
const std::map<std::string, void (*)(const Pen&), std::less<>> kSigns = {
    {"armor", draw_armor},   {"necklace", draw_necklace},
    {"ring", draw_ring},     {"camp", draw_camp},
    {"wild", draw_wild},     {"guild", draw_sword},
    {"sword", draw_sword},   {"settlement", draw_settlement},
    {"person", draw_person}, {"room", draw_room},
};

// The fibres of the paper.
void draw_fibres(Canvas& canvas, Vec2 size) {
  // The number is fixed, so a small paper looks denser than a large one. Lengths go from 4 to 11
  // units, and a fibre that starts near the right edge may run past it.
  for (int i = 0; i < 280; ++i) {
    const Vec2 place = scattered(i, {83.71f, 131.37f}, size);
    canvas.line(place, place + Vec2{4.0f + static_cast<float>(i % 8), 1},
                UiDesign::LINE.with_alpha(0.1f), 1);
  }
}

// A gilt border around the rectangle, with its corners turned in.
void draw_gilt_frame(Canvas& canvas, Vec2 size) {
  const Color& gold = UiDesign::GOLD;
  canvas.outline(Rect{{}, size}.grown(24), gold.with_alpha(0.38f), 2);
  const Rect corners = Rect{{}, size}.grown(22);
  for (const float dx : {1.0f, -1.0f}) {
    for (const float dy : {1.0f, -1.0f}) {
      const Vec2 corner{dx > 0 ? corners.position.x : corners.end().x,
                        dy > 0 ? corners.position.y : corners.end().y};
      // The signs turn one set of offsets towards the middle from each corner. At 400 by 300 the
      // lower right corner is at {422, 322}, and 42 inwards along x is {380, 322}.
      const auto inwards = [&](float x, float y) { return corner + Vec2{x * dx, y * dy}; };
      canvas.line(corner, inwards(42, 0), gold, 3);
      canvas.line(corner, inwards(0, 42), gold, 3);
      canvas.polygon(std::array{inwards(12, 12), inwards(29, 14), inwards(14, 29)},
                     gold.with_alpha(0.55f));
    }
  }
}

// The colours of a landscape, from the back to the front.
struct Landscape {
  Color ground;
  std::array<Color, 4> ridges;
  Color banks;
  Color water;
};

constexpr Landscape kWorld = {
    UiDesign::MAP_GROUND,
    {Color::hex(0x404f4e), Color::hex(0x506257), Color::hex(0x627358), Color::hex(0x859077)},
    Color::hex(0xb0b5a0),
    Color::hex(0x8baca5)};
constexpr Landscape kDungeon = {
    Color::hex(0x676d62),
    {Color::hex(0x414b47), Color::hex(0x4c5751), Color::hex(0x57605a), Color::hex(0x6f7567)},
    Color::hex(0x485853),
    Color::hex(0x394d48)};

// Ground, hills and the stream.
void draw_land(Canvas& canvas, Vec2 size, const Landscape& look) {
  canvas.rect({{}, size}, look.ground);
  // Each ridge is filled down to the bottom edge and starts 115 units lower than the one before,
  // so it covers that one's foot. Drawn in reverse, the back ridge would hide much of the others.
  for (size_t ridge = 0; ridge < look.ridges.size(); ++ridge) {
    const auto level = static_cast<float>(ridge);
    std::vector<Vec2> points = {{0, size.y}, {0, 140 + 115 * level}};
    for (int i = 0; i <= 18; ++i) {
      const auto at = static_cast<float>(i);
      // Two waves of different length keep the crest from repeating visibly. They move it by at
      // most 160 units around 130, 245, 360 and 475. These are units and not shares, so a low
      // canvas cuts off the front ridges.
      points.push_back({at * size.x / 18, 130 + 115 * level + 95 * std::sin(1.51f * at + level) +
                                              65 * std::cos(0.61f * at)});
    }
    points.push_back(size);
    canvas.polygon(points, look.ridges[ridge]);
  }
  std::vector<Vec2> stream;
  for (int i = 0; i < 32; ++i) {
    const auto at = static_cast<float>(i);
    // Dividing by 31 puts the last of the 32 points exactly on the lower edge. The middle of the
    // stream stays between 8 and 210 units from the left, however wide the land is.
    stream.push_back({70 + 62 * std::sin(0.19f * at) + 2.5f * at, size.y * at / 31});
  }
  // The wider line goes first; the water on top leaves 8 units of bank on either side.
  canvas.polyline(stream, look.banks, 46);
  canvas.polyline(stream, look.water, 30);
}

void draw_tree(Canvas& canvas, Vec2 foot, float height, int number) {
  constexpr std::array kGreens = {Color::hex(0x445b43), Color::hex(0x53674c), Color::hex(0x647958)};
  canvas.line(foot, foot + Vec2{0, 14}, Color::hex(0x4f4d38), 5);
  // The foot is the middle of the crown's base, and the trunk hangs 14 units below it.
  canvas.polygon(std::array{foot - Vec2{0.42f * height, 0}, foot - Vec2{0, height},
                            foot + Vec2{0.42f * height, 0}},
                 kGreens[static_cast<size_t>(number % 3)]);
}

// A broken stone on a dungeon's ground.
void draw_rubble(Canvas& canvas, Vec2 place, float height) {
  canvas.line(place, place + Vec2{24, -0.6f * height}, Color::hex(0x485149), 5);
  canvas.line(place, place + Vec2{40, 4}, Color::hex(0x8b907e), 2);
}

// A tent of the camp by the river.
void draw_tent(Canvas& canvas, Vec2 foot) {
  const Vec2 top = foot - Vec2{0, 78};
  canvas.polygon(std::array{foot - Vec2{56, 0}, top, foot + Vec2{56, 0}}, Color::hex(0xe5dbc0));
  canvas.line(top, foot, Color::hex(0x8a8668), 3);
}

// A whole painted landscape with a border, of the world or of a dungeon.
void draw_landscape(Canvas& canvas, Vec2 size, bool world) {
  // Ridges, trees and tents may reach over the edge. The clip holds until pop(), so no way out may
  // be added in between.
  canvas.push_clip({{}, size});
  draw_land(canvas, size, world ? kWorld : kDungeon);
  // Leaves 24 units at the sides, 120 above and 30 below: at 800 by 600 the places lie within x 24
  // to 776 and y 120 to 570. The floor of 1 keeps small sizes from giving scattered() a step of 0
  // or less.
  const Vec2 room = Vec2::larger(size - Vec2{48, 150}, {1, 1});
  for (int i = 0; i < 76; ++i) {
    const Vec2 place = Vec2{24, 120} + scattered(i, {137.43f, 197.27f}, room);
    // Heights go round through 38, 50, 62 and 74 while a tree's green goes round in threes, so a
    // pair comes back after 12 trees.
    const float height = 38.0f + 12.0f * static_cast<float>(i % 4);
    if (world) {
      draw_tree(canvas, place, height, i);
    } else {
      draw_rubble(canvas, place, height);
    }
  }
  if (world) {
    // The places are fixed and don't scale. Their tops are at 479 and 492, so the clip leaves
    // nothing of them on a canvas much lower than that.
    draw_tent(canvas, {430, 557});
    draw_tent(canvas, {558, 570});
  }
  // Pulled in by half of its width, and drawn last so that it covers what runs up to the edge.
  canvas.outline(Rect{{}, size}.grown(-4), Color::hex(0xd2bea0), 8);
  canvas.pop();
}

// The crest of the title: a crown over the sun and a hill.
void draw_seal(Canvas& canvas, Vec2 size, const Color& ink) {
  const Pen pen(canvas, size, ink);
  const float radius = pen.radius();
  canvas.rect({pen.at({-1.18f, -1.28f}), Vec2{2.36f, 2.56f} * radius}, UiDesign::SELECTED);
  canvas.circle(size / 2, 1.22f * radius, ink, 3);
  pen.fill({{-1, 1}, {-0.72f, 0.3f}, {0, -0.2f}, {0.72f, 0.3f}, {1, 1}}, UiDesign::GREEN);
  // Comes after the hill, whose top at -0.2 would otherwise cut into the sun. The crown follows
  // and lies over both. Unlike a Pen's strokes, its line and the outer circle keep their width at
  // any size.
  canvas.disc(pen.at({0, -0.25f}), 0.38f * radius, Color::hex(0xc1a67d));
  canvas.polyline(std::array{pen.at({-0.42f, -0.72f}), pen.at({-0.25f, -0.45f}),
                             pen.at({0, -0.85f}), pen.at({0.25f, -0.45f}), pen.at({0.42f, -0.72f})},
                  ink, 4);
}

}  // namespace

// Draws what its kind says; an unknown sign is a crown.
void UiOrnament::draw(Canvas& canvas) {
  // Has to come first: a side of 0 would be a step of 0 in scattered().
  if (Rect{{}, size()}.empty()) return;
  if (kind_ == "paper" || kind_ == "paper_frame") {
    // A framed paper gets no ground of its own, so what lies behind it shows between the fibres.
    if (kind_ == "paper") canvas.rect({{}, size()}, UiDesign::PANEL);
    draw_fibres(canvas, size());
    if (kind_ == "paper_frame") draw_gilt_frame(canvas, size());
  } else if (kind_ == "terrain" || kind_ == "dungeon_terrain") {
    draw_landscape(canvas, size(), kind_ == "terrain");
  } else if (kind_ == "prince_seal") {
    draw_seal(canvas, size(), ink_);
  } else {
    const Pen pen(canvas, size(), ink_);
    pen.halo();
    const auto found = kSigns.find(kind_);
    (found == kSigns.end() ? draw_crown : found->second)(pen);
  }
}
