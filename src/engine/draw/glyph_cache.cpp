#include "engine/draw/glyph_cache.h"

#include <algorithm>

// The one cache for all fonts.
GlyphCache& glyph_cache() {
  static auto* const cache = new GlyphCache;
  return *cache;
}

// Gives a letter's place, and draws it first if it is new.
const Glyph& GlyphCache::find(FontFace* face, char32_t character, int size, int moved,
                              int outline_width) {
  const uint64_t look = uint64_t{character} << 43 | uint64_t(size & 0xfffff) << 23 |
                        uint64_t(moved & 0x3f) << 17 | uint64_t(outline_width & 0x1ffff);
  const auto [entry, added] = glyphs_.try_emplace({face, look});
  if (added) {
    if (!face->has(character) && !face->complete()) incomplete_ = face;
    entry->second = place(face->draw(character, size, moved, outline_width));
  }
  return entry->second;
}

// Forgets a font that goes, since another one may get its address.
void GlyphCache::forget(const FontFace* face) {
  if (incomplete_ == face) incomplete_ = nullptr;
  std::erase_if(glyphs_, [face](const auto& entry) { return entry.first.face == face; });
}

bool GlyphCache::awaits_letters() {
  if (incomplete_ && incomplete_->complete()) {
    incomplete_ = nullptr;
    forget_all();
  }
  return incomplete_;
}

// Copies a letter's picture to a free place, with a gap around it so that no neighbour shows.
Glyph GlyphCache::place(const GlyphImage& image) {
  const int width = image.width + 1;
  const int height = image.height + 1;
  if (image.coverage.empty() || std::max(width, height) >= kSide) return {};
  Sheet* sheet = sheets_.empty() ? nullptr : &sheets_.back();
  if (sheet && sheet->row_end + width > kSide) {
    sheet->row_top += sheet->row_height;
    sheet->row_height = 0;
    sheet->row_end = 1;
  }
  if (!sheet || sheet->row_top + height > kSide) {
    sheet = &sheets_.emplace_back();
    sheet->coverage.resize(kSide * kSide);
    sheet->row_top = sheet->row_end = 1;
    sheet->changed_from = kSide;
  }

  const Glyph glyph{image.left,
                    image.top,
                    image.width,
                    image.height,
                    sheet->row_end,
                    sheet->row_top,
                    static_cast<int>(sheets_.size()) - 1};
  for (int row = 0; row < image.height; ++row) {
    std::copy_n(&image.coverage[row * image.width], image.width,
                &sheet->coverage[(glyph.y + row) * kSide + glyph.x]);
  }
  sheet->row_end += width;
  sheet->row_height = std::max(sheet->row_height, height);
  sheet->changed_from = std::min(sheet->changed_from, glyph.y);
  sheet->changed_to = std::max(sheet->changed_to, glyph.y + image.height);
  return glyph;
}

// Makes room for the letters that are needed now.
void GlyphCache::forget_all() {
  glyphs_.clear();
  sheets_.clear();
  ++forgotten_;
}
