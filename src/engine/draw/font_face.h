#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

// A letter's picture: how much of each pixel it covers.
struct GlyphImage {
  int left = 0;  // from the pen to the first column
  int top = 0;   // from the letters' feet up to the first row
  int width = 0;
  int height = 0;
  std::vector<uint8_t> coverage;
};

// A font file that has been read. It may have only the first letters of a font that arrives later
// in the resource folder, at the path `whole`. No measure changes then: a Chinese character is as
// wide as what stands for a missing one.
class FontFace {
 public:
  explicit FontFace(std::string file, std::string whole = "");
  FontFace(const FontFace&) = delete;
  ~FontFace();

  bool readable() const { return face_ != nullptr; }
  // These are for a font size of 1.
  float ascent() const { return in_sizes(face_->ascender); }
  float descent() const { return in_sizes(-face_->descender); }
  float advance(char32_t character);

  bool has(char32_t character) const { return FT_Get_Char_Index(face_, character) != 0; }
  // Takes up the whole font as soon as it is there. Tells whether nothing is missing any more.
  bool complete();
  // Draws a letter of `size` pixels, moved to the right by a part of a pixel, or the broad line
  // around it. Both lengths and the part are in 64ths.
  GlyphImage draw(char32_t character, int size, int moved, int outline_width);

 private:
  float in_sizes(FT_Pos units) const { return static_cast<float>(units) / face_->units_per_EM; }
  void open(std::string file);

  std::string whole_;  // empty once it is there
  std::string file_;
  FT_Face face_ = nullptr;
  std::unordered_map<char32_t, float> advances_;
};
