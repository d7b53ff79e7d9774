/*
 * Gives the diagnostic screens their shared colours, and builds styles, labels and buttons from
 * them. Everything here is static and keeps no state, so a screen can call it in any order.
 * Colours and sizes come from the caller, while the helpers settle the rest, such as the shadow
 * under texts and the four states of a button.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/control/button.h"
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

  // The border colour is set even where the width is left at 0, so a caller who wants a border
  // only needs to pass a width.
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
  // Adds a button for whoever tries things out.
  static Button& add_button(Control& parent, const std::string& caption,
                            std::function<void()> press, bool enabled = true) {
    auto& button = parent.add<Button>(caption, 34);
    // Each part needs its own style and text colour. Hovered and pressed buttons get the golden
    // border, and a disabled one differs from a normal one only by its greyer text.
    for (const Part part : {Part::kNormal, Part::kHover, Part::kPressed, Part::kDisabled}) {
      const bool is_lit = part == Part::kHover || part == Part::kPressed;
      button.set_style(part, card(CARD, 11, Sides::all(12), 2, is_lit ? GOLD : BORDER))
          .set_color(part, part == Part::kDisabled ? Color::hex(0x627080) : INK);
    }
    return button.set_wraps(true)
        .set_min_size({430, 112})
        .grow_width()
        .set_disabled(!enabled)
        .on_press(std::move(press));
  }
};
