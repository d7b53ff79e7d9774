#pragma once

#include <string>

#include "engine/control/button.h"

// A caption with a box that is ticked or not.
//
//   column.add<CheckBox>("静音").set_on(muted).on_toggle([this](bool on) { … });
class CheckBox : public ChainedText<CheckBox, Button> {
 public:
  explicit CheckBox(std::string text = "", int font_size = 0);

 protected:
  Sides padding() const override;
  void draw(Canvas& canvas) override;
  const Look Theme::*look_in_theme() const override { return &Theme::check_box; }

 private:
  float box_size() const { return static_cast<float>(font_size()); }
};
