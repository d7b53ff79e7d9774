#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/control/area.h"
#include "engine/control/button.h"
#include "ui_dev/ui_design.h"

// What the small dialogs are made of: over a shade lies a paper with a heading, a text or several
// parts that scroll if they are long, and a row of buttons. Each button closes the dialog first.
//
//   UiPaperDialog dialog(parent, 820, 28);
//   dialog.add_title(title, 44, UiDesign::INK);
//   dialog.open(message, dialog.add_button(cancel_text, 112));
class UiPaperDialog {
 public:
  // The paper is as wide as this, or as the stage allows with a margin on both sides together.
  UiPaperDialog(Control& parent, float width, float margins, float gap);

  void add_title(const std::string& title, int font_size, const Color& color);
  // Adds a button that closes the dialog before it does anything else.
  Button& add_button(const std::string& caption, float height, bool highlighted = false,
                     std::function<void()> action = {});
  // Shows the dialog and locks everything else; the keyboard begins at a button.
  Control& open(const std::string& text, Button& first);
  // The same with a body of any parts, as a column of them.
  Control& open(std::unique_ptr<Control> body, Button& first);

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
