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
  bool empty() const { return vertices_.empty(); }
  // Whether it has to be drawn anew: the glyphs that it shows have left the memory.
  bool outdated() const;

  // What follows is moved, scaled, turned and tinted, until pop(). These add up.
  void push(const Transform& transform, const Color& tint = kWhite);
  // What follows is drawn only inside the rectangle, until pop().
  void push_clip(const Rect& rect);
  void pop();

  // What follows is blended in this way.
  void blend(Blend blend) { blend_ = blend; }
  // What follows is coloured by a shader; by none again with null.
  void shade(std::shared_ptr<Shader> shader) { shader_ = std::move(shader); }

  // Draws all that another canvas holds. The tint is for this only, so it doesn't reach children.
  void draw(const Canvas& drawn, const Color& tint = kWhite);

  void rect(const Rect& rect, const Color& color);
  // An unfilled rectangle, whose stroke lies on its edge.
  void outline(const Rect& rect, const Color& color, float width);
  void box(const Rect& rect, const BoxLook& look);

  void line(Vec2 from, Vec2 to, const Color& color, float width);
  void polyline(std::span<const Vec2> points, const Color& color, float width);
  // Angles are in radians, from the right over the bottom.
  void arc(Vec2 center, float radius, float from, float to, int segments, const Color& color,
           float width);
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

  // A corner of a triangle, as the graphics processor reads it.
  struct Vertex {
    Vec2 place;
    Vec2 texture_place;  // from 0 to 1
    std::array<uint8_t, 4> color;
    std::array<uint16_t, 4>
        limits;      // the part of the texture that may show: left, top, right, bottom
    uint8_t source;  // a Source, or kPicture plus the number of the batch's texture
    uint8_t layer;   // of the glyph cache
    uint8_t added;   // 255 if the colour is added to what is beneath
    uint8_t unused = 0;
  };
  enum Source : uint8_t { kPlain, kGlyph, kPicture };

  // Triangles that are drawn in one go.
  struct Batch {
    uint32_t first_index = 0;
    std::vector<std::shared_ptr<Texture>> textures;
    Blend blend = Blend::kNormal;
    std::shared_ptr<Shader> shader;
    std::optional<Rect> clip;
  };

  struct State {
    Transform transform;
    Color tint;
    std::optional<Rect> clip;
  };

  float scale_ = 1;
  std::vector<Vertex> vertices_;
  std::vector<uint32_t> indices_;
  std::vector<Batch> batches_;
  std::vector<State> states_;
  Blend blend_ = Blend::kNormal;
  std::shared_ptr<Shader> shader_;
};
