/*
 * Leaves the text to ChainedText and adds a short way to set the normal colour.
 */
#pragma once

#include <string>
#include <utility>

#include "engine/control/chained_text.h"

// Shows a text.
//
//   column.add<Label>("你好，王子。", 40).set_wraps(true).set_color(INK);
class Label : public ChainedText<Label> {
 public:
  explicit Label(std::string text = "", int font_size = 0)
      : ChainedText(std::move(text), font_size) {}

  using Chained::set_color;
  // Would hide the inherited form with a part, which it calls, without the using above.
  Label& set_color(const Color& color) { return set_color(Part::kNormal, color); }

 protected:
  const Look Theme::*look_in_theme() const override { return &Theme::label; }
};
