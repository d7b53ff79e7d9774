#pragma once

#include <memory>
#include <string>
#include <utility>

#include "engine/control/chained.h"
#include "engine/control/text_control.h"

// The same as Chained, for controls with a text.
template <class Self, class Base = TextControl>
class ChainedText : public Chained<Self, Base> {
 public:
  using Chained<Self, Base>::Chained;

  Self& set_text(std::string text) { return this->set(&TextControl::set_text, std::move(text)); }
  Self& set_font(std::shared_ptr<Font> font) {
    return this->set(&TextControl::set_font, std::move(font));
  }
  Self& set_font_size(int size) { return this->set(&TextControl::set_font_size, size); }
  Self& set_line_spacing(float spacing) {
    return this->set(&TextControl::set_line_spacing, spacing);
  }
  Self& set_outline(const Color& color, float width) {
    return this->set(&TextControl::set_outline, color, width);
  }
  Self& set_shadow(const Color& color, Vec2 offset) {
    return this->set(&TextControl::set_shadow, color, offset);
  }
  Self& set_wraps(bool wraps) { return this->set(&TextControl::set_wraps, wraps); }
  Self& set_line_limit(int lines) { return this->set(&TextControl::set_line_limit, lines); }
  Self& set_text_align(Align x, Align y) { return this->set(&TextControl::set_text_align, x, y); }
};
