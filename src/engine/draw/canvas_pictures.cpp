/*
 * Draws pictures and text as upright rectangles of two triangles each. Pictures go through cut(),
 * which finds the texture that really holds them, then brush(), which picks the batch, and at last
 * quad(), which adds the corners. brush() has to come before quad(), because the triangles belong
 * to whichever batch is last. Text takes the same way, but with glyphs from the shared glyph
 * cache.
 */
#include <cmath>

#include "engine/draw/canvas.h"
#include "engine/draw/font_face.h"
#include "engine/draw/glyph_cache.h"

namespace {

// The dots of an ellipsis stand at half height, as in Chinese, and so much higher than full stops.
// Among Latin letters they have to come down.
constexpr float kEllipsisHeight = 0.33f;

// Digits and common punctuation lie below this limit too, so they count as Latin.
bool is_latin(char32_t character) {
  return character < 0x250;
}

// An ellipsis goes by the first character that isn't one itself, nor a blank.
bool is_leading(char32_t character) {
  return character != U'…' && character != ' ';
}

// Tells whether a text begins with Latin letters.
bool begins_latin(std::string_view text) {
  // next_character() moves `at` on, so the loop has no step of its own.
  for (size_t at = 0; at < text.size();) {
    const char32_t character = next_character(text, at);
    if (is_leading(character)) return is_latin(character);
  }
  // Nothing but ellipses and blanks: the dots stay at half height.
  return false;
}

}  // namespace

// Draws an upright rectangle. The texture's part may be mirrored by a negative size.
void Canvas::quad(Corner corner, const Rect& rect, const Rect& texture_part) {
  // The corners go around from the top left, and both triangles share the diagonal from the first
  // to the third.
  const auto first = static_cast<uint32_t>(corners_.size());
  for (const Vec2 side : {Vec2{0, 0}, Vec2{1, 0}, Vec2{1, 1}, Vec2{0, 1}}) {
    corner.texture_place = texture_part.position + texture_part.size * side;
    add(corner, rect.position + rect.size * side);
  }
  triangle(first, first + 1, first + 2);
  triangle(first, first + 2, first + 3);
}

void Canvas::picture(const Picture& picture, const Rect& rect, const Color& tint) {
  this->picture(picture, {{}, picture.size()}, rect, tint);
}

void Canvas::picture(const Picture& picture, const Rect& part, const Rect& rect,
                     const Color& tint) {
  if (rect.empty() || tint.alpha <= 0) return;
  // A mirrored part has its end before its position. The limits need it sorted, while the texture
  // places below keep its direction: a part from 10 to 0 is cut as 0 to 10, but still drawn from
  // 10 to 0.
  const Vec2 begin = Vec2::smaller(part.position, part.end());
  const Cutout cutout = cut(picture, Rect::between(begin, Vec2::larger(part.position, part.end())));
  if (cutout.limits.empty()) return;
  const Vec2 from = cutout.texture_place(part.position);
  quad(brush(cutout, tint), rect, Rect::between(from, cutout.texture_place(part.end())));
}

void Canvas::tiles(const Picture& picture, const Rect& rect, const Color& tint) {
  const Vec2 size = picture.size();
  // Without a size the loops below would never move on.
  if (size.x < 1 || size.y < 1) return;
  for (float y = 0; y < rect.size.y; y += size.y) {
    for (float x = 0; x < rect.size.x; x += size.x) {
      // The last tiles are cut off, not squeezed: a picture 64 wide over 150 gives two whole tiles
      // and one of 22.
      const Vec2 shown = Vec2::smaller(size, rect.size - Vec2{x, y});
      this->picture(picture, {{}, shown}, {rect.position + Vec2{x, y}, shown}, tint);
    }
  }
}

void Canvas::nine_patch(const Picture& picture, const Sides& margins, const Rect& rect,
                        const Color& tint) {
  if (rect.empty() || tint.alpha <= 0) return;
  sharp_ = true;
  const Rect edge = snapped(rect);
  const Vec2 size = picture.size();
  // Where there is no room for the corners, they get smaller.
  const float fit = std::min({1.0f, edge.size.x / std::max(1.0f, margins.left + margins.right),
                              edge.size.y / std::max(1.0f, margins.top + margins.bottom)});
  // Both axes share one `fit`, so corners keep their proportions. With margins of 20 left and
  // right, an edge 30 wide and enough height, it is 0.75: to_x becomes 0, 15, 15, 30, and the
  // empty middle column is skipped.
  const float from_x[] = {0, margins.left, size.x - margins.right, size.x};
  const float from_y[] = {0, margins.top, size.y - margins.bottom, size.y};
  const float to_x[] = {0, margins.left * fit, edge.size.x - margins.right * fit, edge.size.x};
  const float to_y[] = {0, margins.top * fit, edge.size.y - margins.bottom * fit, edge.size.y};
  const Cutout cutout = cut(picture, {{}, size});
  if (cutout.limits.empty()) return;
  // One brush serves all nine parts, as they have the picture's limits in common.
  const Corner corner = brush(cutout, tint);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Rect to = Rect::between({to_x[column], to_y[row]}, {to_x[column + 1], to_y[row + 1]});
      if (to.empty()) continue;
      const Vec2 from = cutout.texture_place({from_x[column], from_y[row]});
      quad(corner, {edge.position + to.position, to.size},
           Rect::between(from, cutout.texture_place({from_x[column + 1], from_y[row + 1]})));
    }
  }
}

void Canvas::text(const Font& font, int size, Vec2 place, std::string_view text,
                  const TextLook& look) {
  sharp_ = true;
  // The shadow is as broad as the outlined letters, and comes first so that it lies beneath them.
  if (look.shadow.alpha > 0) {
    letters(font, size, place + look.shadow_offset, text, look.shadow, look.outline_width);
  }
  if (look.outline.alpha > 0 && look.outline_width > 0) {
    letters(font, size, place, text, look.outline, look.outline_width);
  }
  letters(font, size, place, text, look.color, 0);
}

// Draws a line's letters, or the broad lines around them.
void Canvas::letters(const Font& font, int size, Vec2 place, std::string_view text,
                     const Color& color, float outline_width) {
  constexpr float kParts = 4;  // places of a letter between two pixels
  // Pixels for each unit. A font may cap this, and its glyphs are then enlarged from fewer pixels.
  const float screen = 1 / pixel();
  const float sharpness =
      font.most_oversampling > 0 ? std::min(screen, font.most_oversampling) : screen;
  const auto in_64ths = [sharpness](float length) {
    return static_cast<int>(std::lround(length * sharpness * 64));
  };
  Corner corner = brush(color);
  corner.source = kLetter;
  const float line = (place.y + font.ascent(size)) * sharpness;
  // Decided ahead, so that an ellipsis at the very beginning goes by the text after it.
  bool latin = begins_latin(text);
  for (size_t at = 0; at < text.size();) {
    const char32_t character = next_character(text, at);
    if (is_leading(character)) latin = is_latin(character);
    const bool low = character == U'…' && latin;
    // Feet stand on whole glyph pixels, so that all letters of the line are equally sharp.
    const float feet =
        std::round(line + (low ? kEllipsisHeight * static_cast<float>(size) * sharpness : 0));
    const float pen = place.x * sharpness;
    // With subpixel positions, a pen at 10.3 gives 41 quarter steps, thus column 10 and a glyph
    // moved by 16 64ths. Without them, it gives column 10 and no move.
    const float steps =
        font.subpixel_positions ? std::floor(pen * kParts) : std::round(pen) * kParts;
    const float column = std::floor(steps / kParts);
    const int moved = static_cast<int>((steps - column * kParts) * 64 / kParts);
    const Glyph& glyph =
        glyph_cache().find(font.face_.get(), character, in_64ths(static_cast<float>(size)), moved,
                           in_64ths(outline_width));
    // Goes on in unrounded units, so that rounding doesn't add up along the line. It comes before
    // the check for width, since blanks move the pen too.
    place.x += font.advance(character, size);
    if (glyph.width == 0) continue;
    const auto vec = [](int x, int y) {
      return Vec2{static_cast<float>(x), static_cast<float>(y)};
    };
    corner.sheet = static_cast<uint8_t>(glyph.sheet);
    // Placed in glyph pixels and divided by the sharpness, which leads back to units.
    quad(corner,
         {(Vec2{column, feet} + vec(glyph.left, -glyph.top)) / sharpness,
          vec(glyph.width, glyph.height) / sharpness},
         {vec(glyph.x, glyph.y) / GlyphCache::kSide,
          vec(glyph.width, glyph.height) / GlyphCache::kSide});
  }
}
