#pragma once

#include <memory>

#include "engine/control/look.h"
#include "engine/draw/font.h"

// The common look of all controls below the one that has it.
//
//   auto theme = std::make_shared<Theme>();
//   theme->font = FONT;
//   theme->button.set_style(Part::kHover, box(…));
//   screen.set_theme(theme);
struct Theme {
  std::shared_ptr<Font> font;
  int font_size = 0;
  float line_spacing = 0;  // between the lines of a label
  float scroll_dead_zone = 0;

  Look label;
  Look panel;
  Look button;
  Look check_box;
  Look option_list;  // with Part::kList for what drops down, and Part::kMark for its chosen entry
  Look field;
  Look slider;
  Look scroll_bar;
  Look progress_bar;
  Look tooltip;

  // The plain look of controls without a theme, and of what a theme leaves open.
  static const Theme& plain();
};
