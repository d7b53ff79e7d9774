#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/draw/color.h"
#include "engine/draw/font.h"
#include "engine/draw/geometry.h"
#include "engine/draw/picture.h"
#include "engine/draw/shader.h"

// How colours meet what is beneath them.
enum class Blend : uint8_t { kNormal, kMultiply, kAdd };

// The look of a flat box.
struct BoxLook {
  Color fill = kClear;
  Color border = kClear;
  Sides border_width;  // it lies inside the box
  float corner_radius = 0;
  Color shadow = kClear;
  float shadow_size = 0;  // how far the shadow fades out around the box
  Vec2 shadow_offset;

  friend bool operator==(const BoxLook&, const BoxLook&) = default;
};

// What was drawn, in the order of drawing. It can be drawn onto another canvas again and again,
// moved, scaled and tinted, which costs little: a node draws itself onto a canvas of its own when
// it changes, and all of these make up the frame, which the Renderer shows. Drawing needs no
// window.
//
//   drawn_.clear(scale);                              // a node that changed
//   draw(drawn_);
//   frame.push(node.transform(), node.tint());        // each frame
//   frame.draw(drawn_);
//   frame.pop();
//
// Strokes and edges are antialiased. Lengths are in the units of the one who draws.
class Canvas {
 public:
  // Empties the canvas. `scale` tells how many pixels a unit is going to get, so that edges and
  // letters come out sharp.
  void clear(float scale);
  float scale() const { return scale_; }
  bool empty() const { return indices_.empty(); }
  // Whether it has to be drawn anew: the glyphs that it shows have left the memory.
  bool outdated() const;
  // Grows whenever a picture that it holds gets its image, or a shader another parameter. Then it
  // only has to be shown again.
  int changes() const;

  // What follows is moved, scaled, turned and tinted, until pop(). These add up.
  void push(const Transform& transform, const Color& tint = kWhite);
  // What follows is drawn only inside the rectangle, until pop().
  void push_clip(const Rect& rect);
  void pop();

  // What follows is blended in this way.
  void blend(Blend blend) { blend_ = blend; }
  // What follows is coloured by a shader; by none again with null. It takes the place of each point
  // from the picture that is drawn there, and of plain shapes from the rectangle, which is given in
  // the canvas's own coordinates.
  void shade(std::shared_ptr<Shader> shader, const Rect& rect = {{}, {1, 1}}) {
    shader_ = std::move(shader);
    shaded_ = rect;
  }

  // Draws all that another canvas holds. The tint is for this only, so it doesn't reach children.
  void draw(const Canvas& drawn, const Color& tint = kWhite);

  // A filled rectangle.
  void rect(const Rect& rect, const Color& color);
  // An unfilled rectangle, whose stroke lies on its edge.
  void outline(const Rect& rect, const Color& color, float width);
  // A rectangle with all that a box can have. Only its shadow lies outside of it.
  void box(const Rect& rect, const BoxLook& look);

  // Lines with flat ends. One that ends where it began is closed.
  void line(Vec2 from, Vec2 to, const Color& color, float width);
  void polyline(std::span<const Vec2> points, const Color& color, float width);
  // Angles are in radians, from the right over the bottom.
  void arc(Vec2 center, float radius, float from, float to, int segments, const Color& color,
           float width);
  // A ring, whose stroke lies on the radius, and a filled circle.
  void circle(Vec2 center, float radius, const Color& color, float width);
  void disc(Vec2 center, float radius, const Color& color);
  // Any simple polygon, also one with dents.
  void polygon(std::span<const Vec2> points, const Color& color);
  // One filled from a picture: each point has its place in the picture, in that one's pixels.
  void polygon(std::span<const Vec2> points, const Picture& picture, std::span<const Vec2> places,
               const Color& tint = kWhite);

  // A picture stretched over a rectangle. A negative width or height of the part mirrors it.
  void picture(const Picture& picture, const Rect& rect, const Color& tint = kWhite);
  void picture(const Picture& picture, const Rect& part, const Rect& rect, const Color& tint);
  // A picture in its own size, again and again from the top left corner.
  void tiles(const Picture& picture, const Rect& rect, const Color& tint = kWhite);
  // A picture whose corners keep their size while the rest is stretched.
  void nine_patch(const Picture& picture, const Sides& margins, const Rect& rect,
                  const Color& tint = kWhite);

  // A line of text, whose top left corner is at `place`.
  void text(const Font& font, int size, Vec2 place, std::string_view text, const TextLook& look);

 private:
  friend class Renderer;
  static constexpr size_t kMostTextures = 7;  // in one batch

  // Where a corner's colour comes from: itself, a letter, or the batch's picture of that number.
  enum Source : uint8_t { kPlain, kLetter, kPicture };

  // A corner of a triangle, as the graphics processor reads it.
  struct Corner {
    Vec2 place;
    Vec2 texture_place;  // from 0 to 1 over the texture
    std::array<uint8_t, 4> color;
    std::array<uint16_t, 4> limits;  // what may show of the texture: left, top, right, bottom
    uint8_t source;
    uint8_t sheet;  // of the glyph cache
    uint8_t added;  // whether the colour is added to what is beneath
    uint8_t unused = 0;
  };

  // Triangles that are drawn in one go.
  struct Batch {
    uint32_t first_corner = 0;
    uint32_t first_index = 0;
    bool multiplied = false;
    std::shared_ptr<Shader> shader;
    std::optional<Rect> clip;
    std::vector<std::shared_ptr<Texture>> textures;

    bool like(const Batch& other) const {
      return multiplied == other.multiplied && shader == other.shader && clip == other.clip;
    }
  };

  // What push() and push_clip() have added up to.
  struct State {
    Transform transform;
    Color tint;
    std::optional<Rect> clip;
  };

  using Path = std::vector<Vec2>;

  // Where a picture lies in the texture that holds it.
  struct Cutout {
    const Picture* source;
    Vec2 moved;   // from the picture's own pixels to the source's
    Rect limits;  // what may show, in the source's pixels

    Vec2 texture_place(Vec2 place) const { return (place + moved) / source->size(); }
  };

  const State& state() const;
  float pixel() const { return 1 / (scale_ * state().transform.scale()); }
  float snapped(float length) const;
  Rect snapped(const Rect& rect) const;

  Batch& begin_batch(Batch batch);
  Batch& batch_like(const Batch& wanted);
  static uint8_t number_in(Batch& batch, const std::shared_ptr<Texture>& texture);
  static Cutout cut(const Picture& picture, const Rect& part);
  Corner brush(const Color& color);
  Corner brush(const Cutout& cutout, const Color& tint);
  uint32_t add(Corner corner, Vec2 place);
  void triangle(uint32_t a, uint32_t b, uint32_t c);
  void quad(Corner brush, const Rect& rect, const Rect& texture_part);
  void fan(const Path& path, const Color& color);
  void band(const Path& from, const Color& from_color, const Path& to, const Color& to_color);
  void stroke(Path points, bool closed, const Color& color, float width);
  void fill(std::span<const Vec2> points, Corner corner, const Path& texture_places);
  void box_shadow(const Rect& rect, float radius, const BoxLook& look);
  void letters(const Font& font, int size, Vec2 place, std::string_view text, const Color& color,
               float outline_width);

  float scale_ = 1;
  int glyphs_forgotten_ = 0;
  bool sharp_ = false;  // holds edges or letters that lie on whole pixels
  Vec2 begin_{1e9f, 1e9f};
  Vec2 end_{-1e9f, -1e9f};
  std::vector<Corner> corners_;
  std::vector<uint32_t> indices_;
  std::vector<Batch> batches_;
  std::vector<State> states_;
  Blend blend_ = Blend::kNormal;
  std::shared_ptr<Shader> shader_;
  Rect shaded_;
};
