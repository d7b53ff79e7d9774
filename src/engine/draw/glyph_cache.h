#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/draw/font_face.h"

// Where the picture of a letter lies in the glyph cache. Lengths are in pixels.
struct Glyph {
  int left = 0;  // from the pen
  int top = 0;   // from the letters' feet, upwards
  int width = 0;
  int height = 0;
  int x = 0;
  int y = 0;
  int sheet = 0;
};

// The pictures of all letters that were drawn lately, on square sheets that lie in the graphics
// memory as the layers of one texture. When there are too many, all are forgotten between two
// frames: whoever shows text sees by the count of `forgotten` that it has to draw anew.
class GlyphCache {
 public:
  static constexpr int kSide = 1024;

  // The lengths are those of FontFace::draw.
  const Glyph& find(FontFace* face, char32_t character, int size, int moved, int outline_width);
  void forget(const FontFace* face);
  int forgotten() const { return forgotten_; }
  // Whether a letter was drawn that is still on its way: what shows it must not be seen. Once the
  // letter has come, all are drawn anew.
  bool awaits_letters();

 private:
  friend class Renderer;
  static constexpr int kMostSheets = 16;

  struct Key {
    const FontFace* face;
    uint64_t look;  // character, size, part of a pixel and outline
    friend bool operator==(const Key&, const Key&) = default;
  };
  struct Hash {
    size_t operator()(const Key& key) const {
      return (key.look ^ reinterpret_cast<uintptr_t>(key.face) >> 4) * 0x9e3779b97f4a7c15u >> 16;
    }
  };
  // Letters stand in rows, each as high as its highest letter.
  struct Sheet {
    std::vector<uint8_t> coverage;
    int row_top = 0;
    int row_height = 0;
    int row_end = 0;
    int changed_from = 0;  // rows of pixels that the graphics memory lacks
    int changed_to = 0;
  };

  Glyph place(const GlyphImage& image);
  void forget_all();

  std::unordered_map<Key, Glyph, Hash> glyphs_;
  std::vector<Sheet> sheets_;
  FontFace* incomplete_ = nullptr;  // the font in which a letter was missing
  int forgotten_ = 0;
};

GlyphCache& glyph_cache();
