#pragma once

#include <memory>
#include <string>

#include "engine/control/label.h"

// The look that all diagnostic screens share: dark cards with golden headings.
struct DiagnosticLook {
  static constexpr Color GROUND = Color::hex(0x09111a);
  static constexpr Color PANEL = Color::hex(0x111b27);
  static constexpr Color CARD = Color::hex(0x1c2b3b);
  static constexpr Color NOTICE = Color::hex(0x172534);
  static constexpr Color BORDER = Color::hex(0x796741);
  static constexpr Color GOLD = Color::hex(0xd8b56b);
  static constexpr Color INK = Color::hex(0xeef2f5);
  static constexpr Color MUTED = Color::hex(0x9aa8b7);
  static constexpr Color PASS = Color::hex(0x77d8a2);
  static constexpr Color FAIL = Color::hex(0xff7c7c);

  static const Color& verdict(bool passed) { return passed ? PASS : FAIL; }

  static Style card(const Color& fill, float corner_radius, const Sides& padding,
                    float border_width = 0, const Color& border = BORDER) {
    Style style = Style::flat(fill);
    style.border = border;
    style.border_width = Sides::all(border_width);
    style.corner_radius = corner_radius;
    style.padding = padding;
    return style;
  }
  // A text for developers, which is shown as it is written.
  static std::unique_ptr<Label> text(const std::string& value, int font_size, const Color& color) {
    auto label = std::make_unique<Label>(value, font_size);
    label->set_color(color).set_wraps(true).set_shadow({0, 0, 0, 0.32f}, {0, 3});
    return label;
  }
};
