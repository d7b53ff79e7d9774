/*
 * Opens a font file from memory with FreeType, measures its characters for size 1 and draws them
 * as coverage, one byte a pixel. A face may start with a partial file; complete() then swaps in
 * the whole one under the same FontFace, so pointers to it stay valid. Advances are kept across
 * that swap.
 */
#include "engine/draw/font_face.h"

#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <utility>

#include "core/host.h"

namespace {

// The font library, opened once.
FT_Library library() {
  static const FT_Library opened = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return opened;
}

// Replaces a letter's shape by that of its outer line.
void widen(FT_Glyph* glyph, int width) {
  FT_Stroker stroker = nullptr;
  if (FT_Stroker_New(library(), &stroker)) return;
  FT_Stroker_Set(stroker, width, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
  // Takes the outer border only and frees the old glyph as it puts the new one in its place. If
  // this fails, the letter keeps its plain shape.
  FT_Glyph_StrokeBorder(glyph, stroker, false, true);
  FT_Stroker_Done(stroker);
}

// Thin strokes look paler than they are; this gives them their weight back.
uint8_t darkened(uint8_t coverage) {
  static const auto kTable = [] {
    std::array<uint8_t, 256> table{};
    for (size_t i = 0; i < table.size(); ++i) {
      // An exponent below 1 lifts the middle and keeps both ends: 128 becomes 147, while 0 and 255
      // stay.
      table[i] = static_cast<uint8_t>(std::lround(255 * std::pow(i / 255.0, 0.8)));
    }
    return table;
  }();
  return kTable[coverage];
}

}  // namespace

FontFace::FontFace(std::string file, std::string whole) : whole_(std::move(whole)) {
  open(std::move(file));
}

// Reads a font file in place of the one before.
void FontFace::open(std::string file) {
  // FreeType reads from file_ without copying it, so the old face must go before its bytes are
  // replaced.
  if (face_) FT_Done_Face(std::exchange(face_, nullptr));
  file_ = std::move(file);
  FT_New_Memory_Face(library(), reinterpret_cast<const FT_Byte*>(file_.data()),
                     static_cast<FT_Long>(file_.size()), 0, &face_);
}

FontFace::~FontFace() {
  if (face_) FT_Done_Face(face_);
}

bool FontFace::complete() {
  if (whole_.empty()) return true;
  const FileText file = host().resources->read(whole_);
  if (!file.ok()) return false;
  open(file.text.as_text());
  // From now on complete() returns true without reading again.
  whole_.clear();
  return true;
}

float FontFace::advance(char32_t character) {
  const auto [entry, added] = advances_.try_emplace(character, 0.0f);
  // A character that fails to load keeps the 0 just entered and isn't tried again.
  if (added && !FT_Load_Char(face_, character, FT_LOAD_NO_SCALE)) {
    entry->second = in_sizes(face_->glyph->metrics.horiAdvance);
  }
  return entry->second;
}

GlyphImage FontFace::draw(char32_t character, int size, int moved, int outline_width) {
  GlyphImage image;
  FT_Glyph glyph = nullptr;
  // At 72 dpi a point is a pixel, so a size of 1024 means 16 pixels.
  if (FT_Set_Char_Size(face_, size, size, 72, 72) ||
      FT_Load_Char(face_, character, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
      FT_Get_Glyph(face_->glyph, &glyph)) {
    return image;
  }
  if (outline_width > 0) widen(&glyph, outline_width);
  FT_Vector by{moved, 0};
  if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &by, true)) {
    const auto* const drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = drawn->bitmap;
    image = {
        drawn->left, drawn->top, static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), {}};
    image.coverage.reserve(size_t{bitmap.width} * bitmap.rows);
    for (int row = 0; row < image.height; ++row) {
      // Rows in the bitmap may be padded, so each is found by pitch; the copy is packed, as
      // GlyphCache::place expects.
      const uint8_t* const begin = bitmap.buffer + row * bitmap.pitch;
      std::transform(begin, begin + image.width, std::back_inserter(image.coverage), darkened);
    }
  }
  // Frees the bitmap, or the outline if rendering failed.
  FT_Done_Glyph(glyph);
  return image;
}
