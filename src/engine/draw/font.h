#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/draw/color.h"
#include "engine/draw/geometry.h"

class FontFace;

// How a text looks. Outline and shadow lie beneath its letters.
struct TextLook {
  Color color;
  Color outline = kClear;
  float outline_width = 0;
  Color shadow = kClear;
  Vec2 shadow_offset;

  friend bool operator==(const TextLook&, const TextLook&) = default;
};

// A typeface that texts are measured and drawn with. A text is UTF-8 and stands on one line. Its
// measures are the same on every machine and at every size of the window.
class Font {
 public:
  ~Font();

  // The font in the resource folder, or nothing if there is none. While it is on its way, the file
  // `first` stands in for it with some of its letters.
  static std::shared_ptr<Font> load(const std::string& path, const std::string& first = "");
  // The same from a font file's content. If that has only some letters, `whole` says where the
  // font arrives.
  static std::shared_ptr<Font> read(std::string file, std::string whole = "");

  // From the line's top to its letters' feet, and from there to its bottom.
  float ascent(int size) const;
  float descent(int size) const;
  float line_height(int size) const { return ascent(size) + descent(size); }
  // How far a character moves on the one after it.
  float advance(char32_t character, int size) const;
  float width(std::string_view text, int size) const;
  bool has(char32_t character) const;

  // Whether letters may stand between two pixels. Without that their places are whole pixels.
  bool subpixel_positions = true;
  // How many pixels a letter may get for each of its own units: a limit for sharp, large screens.
  // 0 is as many as the screen has.
  float most_oversampling = 0;

 private:
  friend class Canvas;
  explicit Font(std::unique_ptr<FontFace> face);

  std::unique_ptr<FontFace> face_;
};

// Reads the character that begins at `at` and moves on behind it. A broken one reads as U+FFFD.
char32_t next_character(std::string_view text, size_t& at);
