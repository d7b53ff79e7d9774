/*
 * Measures and draws a text inside the control's padding. The content sizes and the drawing take
 * their broken lines from lines(), which keeps the result for one width at a time. Setters that
 * change how the text breaks set lines_width_ to -1 to drop that result, while those that change
 * only the look just redraw. Font, size and spacing that are left open here come from a theme.
 */
#include "engine/control/text_control.h"

#include <algorithm>
#include <cmath>

TextControl::TextControl(std::string text, int font_size)
    : text_(std::move(text)), font_size_(font_size) {}

// Shows another text.
void TextControl::set_text(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  text_changed();
}

void TextControl::set_font(std::shared_ptr<Font> font) {
  font_ = std::move(font);
  text_changed();
}

void TextControl::set_font_size(int size) {
  font_size_ = size;
  text_changed();
}

void TextControl::set_line_spacing(float spacing) {
  line_spacing_ = spacing;
  text_changed();
}

void TextControl::set_outline(const Color& color, float width) {
  // Neither outline nor shadow counts in the measurements, so a redraw is enough.
  look_.outline = color;
  look_.outline_width = width;
  redraw();
}

void TextControl::set_shadow(const Color& color, Vec2 offset) {
  look_.shadow = color;
  look_.shadow_offset = offset;
  redraw();
}

void TextControl::set_wraps(bool wraps) {
  wraps_ = wraps;
  text_changed();
}

void TextControl::set_line_limit(int lines) {
  line_limit_ = lines;
  text_changed();
}

void TextControl::set_text_align(Align x, Align y) {
  text_x_ = x;
  text_y_ = y;
  // Centred text is broken into balanced lines, so the lines have to be worked out again. Their
  // number stays the same, and with it the height, so no relayout is needed.
  lines_width_ = -1;
  redraw();
}

void TextControl::set_shown_characters(int count) {
  if (count == shown_characters_) return;
  shown_characters_ = count;
  redraw();
}

// Counts the text's characters, not its bytes.
int TextControl::character_count() const {
  int count = 0;
  for (size_t at = 0; at < text_.size(); ++count) next_character(text_, at);
  return count;
}

// Has the lines worked out and drawn anew.
void TextControl::text_changed() {
  // The lines hold byte positions in the old text and must go before anything measures or draws
  // the new one.
  lines_width_ = -1;
  relayout();
  redraw();
}

// What the text is written with.
const Font* TextControl::font() const {
  if (font_) return font_.get();
  return theme_where([](const Theme& theme) { return theme.font != nullptr; }).font.get();
}

int TextControl::font_size() const {
  if (font_size_ > 0) return font_size_;
  return theme_where([](const Theme& theme) { return theme.font_size > 0; }).font_size;
}

float TextControl::line_spacing() const {
  if (line_spacing_ >= 0) return line_spacing_;
  // The theme that sets a font size also gives the spacing, so that a spacing of 0 there counts as
  // a choice.
  return theme_where([](const Theme& theme) { return theme.font_size > 0; }).line_spacing;
}

// The number of lines at the width that it has.
int TextControl::line_count() const {
  return static_cast<int>(lines(size().x - padding().sum().x).size());
}

// Whether it ends in an ellipsis at the width that it has.
bool TextControl::is_cut_off() const {
  const std::vector<TextLine>& shown = lines(size().x - padding().sum().x);
  return !shown.empty() && shown.back().shortened;
}

// The lines at a width, worked out only when something changed.
const std::vector<TextLine>& TextControl::lines(float width) const {
  // Without wrapping or a limit the text breaks the same at any width, so one result under 0
  // serves all.
  if (!narrow()) width = 0;
  if (width == lines_width_) return lines_;
  // Another width overwrites lines_, so a reference from an earlier call then shows the new lines.
  lines_width_ = width;
  lines_.clear();
  const Font* const font = this->font();
  if (font && !text_.empty()) {
    const TextBreaker breaker{*font, font_size(), width, static_cast<size_t>(line_limit_)};
    lines_ = text_x_ == Align::kCenter ? breaker.balanced_lines(text_) : breaker.lines(text_);
  }
  return lines_;
}

// The height of all lines at a width.
float TextControl::text_height(float width) const {
  const auto count = static_cast<float>(lines(width).size());
  // This also covers a missing font, which leaves no lines, so font() can be dereferenced below.
  if (count == 0) return 0;
  const float step = font()->line_height(font_size()) + line_spacing();
  // Spacing stands only between lines: 3 lines of height 50 with spacing 8 give 3 * 58 - 8 = 166.
  return std::ceil(count * step - line_spacing());
}

// A text that wraps can be as narrow as a character.
float TextControl::content_width() const {
  float most = narrow() && !text_.empty() ? static_cast<float>(font_size()) : 0;
  if (!narrow()) {
    for (const TextLine& line : lines(0)) most = std::max(most, std::ceil(line.width));
  }
  return std::max(Padded::content_width(), most + padding().sum().x);
}

float TextControl::content_height(float width) const {
  const Vec2 sides = padding().sum();
  return std::max(Padded::content_height(width), text_height(width - sides.x) + sides.y);
}

// How much of the text is shown.
size_t TextControl::shown_bytes() const {
  if (shown_characters_ < 0) return text_.size();
  size_t end = 0;
  for (int i = 0; i < shown_characters_ && end < text_.size(); ++i) next_character(text_, end);
  return end;
}

void TextControl::draw(Canvas& canvas) {
  style(state()).draw(canvas, {{}, size()});
  draw_text(canvas);
}

// Draws the lines as far as their characters are shown.
void TextControl::draw_text(Canvas& canvas) const {
  if (text_.empty() || !font()) return;
  const auto offset = [](Align align, float spare) {
    return align == Align::kCenter ? spare / 2 : align == Align::kEnd ? spare : 0;
  };
  const Rect room = Rect{{}, size()}.shrunk(padding());
  float y = room.position.y + offset(text_y_, room.size.y - text_height(room.size.x));
  TextLook look = look_;
  look.color = color(state());
  const size_t shown = shown_bytes();
  for (const TextLine& line : lines(room.size.x)) {
    if (line.begin >= shown) break;
    std::string part = text_.substr(line.begin, std::min(line.end, shown) - line.begin);
    // The ellipsis waits until the count passes line.end: if that is 10 and 10 bytes are shown,
    // there is none yet.
    if (line.shortened && shown > line.end) part += "…";
    // Placed by the full line's width, so that a line doesn't shift while its characters appear.
    const float x = room.position.x + offset(text_x_, room.size.x - line.width);
    canvas.text(*font(), font_size(), {x, y}, part, look);
    y += font()->line_height(font_size()) + line_spacing();
  }
}
