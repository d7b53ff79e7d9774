#pragma once

#include <functional>
#include <string>

#include "engine/control/area.h"
#include "engine/control/button.h"
#include "ui_dev/ui_design.h"

// What the small dialogs are made of: over a shade lies a paper with a heading, a text that scrolls
// if it is long, and a row of buttons. Each button closes the dialog first.
//
//   UiPaperDialog dialog(parent, 820, 28);
//   dialog.header().add(UiDesign::text(title, 44)).grow_width();
//   dialog.set_text(message);
//   dialog.open(dialog.add_button(cancel_text, 112), …);
class UiPaperDialog {
 public:
  // The paper is as wide as this, or as the stage allows with a margin on both sides together.
  UiPaperDialog(Control& parent, float width, float margins, float gap);

  Button& add_button(const std::string& caption, float height, bool highlighted = false,
                     std::function<void()> action = {});
  // Shows the dialog with the text and locks everything else; the keyboard begins at a button.
  Control& open(const std::string& text, Button& first);

  Area& overlay() const { return overlay_; }
  Row& header() const { return header_; }

 private:
  Area& overlay_;
  Panel& panel_;
  Column& column_;
  Row& header_;
  ScrollArea& scroll_;
  Row& footer_;
};
