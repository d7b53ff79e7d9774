/*
 * Measures text by multiplying a face's size-1 measures by the font size, and splits UTF-8 into
 * characters. Both ways to a font end in read, which gives nothing if the face can't be opened.
 */
#include "engine/draw/font.h"

#include "core/host.h"
#include "engine/draw/font_face.h"
#include "engine/draw/glyph_cache.h"

Font::Font(std::unique_ptr<FontFace> face) : face_(std::move(face)) {}

Font::~Font() {
  // This runs before face_ is destroyed, so the cache never keeps a pointer to a face that is
  // gone.
  glyph_cache().forget(face_.get());
}

std::shared_ptr<Font> Font::load(const std::string& path, const std::string& first) {
  const FileText whole = host().resources->read(path);
  if (whole.ok()) return read(whole.text.as_text());
  const FileText beginning = host().resources->read(first);
  // The face keeps `path` and fetches the whole font from there later.
  return beginning.ok() ? read(beginning.text.as_text(), path) : nullptr;
}

std::shared_ptr<Font> Font::read(std::string file, std::string whole) {
  auto face = std::make_unique<FontFace>(std::move(file), std::move(whole));
  return face->readable() ? std::shared_ptr<Font>(new Font(std::move(face))) : nullptr;
}

float Font::ascent(int size) const {
  return face_->ascent() * static_cast<float>(size);
}

float Font::descent(int size) const {
  return face_->descent() * static_cast<float>(size);
}

float Font::advance(char32_t character, int size) const {
  return face_->advance(character) * static_cast<float>(size);
}

float Font::width(std::string_view text, int size) const {
  float sum = 0;
  for (size_t at = 0; at < text.size();) sum += face_->advance(next_character(text, at));
  return sum * static_cast<float>(size);
}

bool Font::has(char32_t character) const {
  return face_->has(character);
}

char32_t next_character(std::string_view text, size_t& at) {
  constexpr char32_t kBroken = 0xfffd;
  const auto first = static_cast<uint8_t>(text[at++]);
  if (first < 0x80) return first;
  const int more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : 1;
  // 0x80 to 0xc1 can't begin a character and above 0xf4 lies nothing in Unicode; only this one
  // byte is skipped.
  if (first < 0xc2 || first > 0xf4) return kBroken;
  // The first byte's length bits are masked off: e4 b8 ad gives 4, then 0x138, then 0x4e2d.
  char32_t character = first & (0x3f >> more);
  for (int i = 0; i < more; ++i) {
    // The byte that doesn't fit stays unread, since it may begin the next character.
    if (at == text.size() || (text[at] & 0xc0) != 0x80) return kBroken;
    character = character << 6 | (text[at++] & 0x3f);
  }
  return character;
}
