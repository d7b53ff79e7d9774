#pragma once

#include <memory>
#include <string>

#include "engine/control/button.h"

// The painted papers that dialogs and buttons lie on.
class Phase8Art {
 public:
  // A picture of the game's art, by its file name; the same one each time.
  static std::shared_ptr<Picture> texture(const std::string& file);

  // A sheet with an inked border, or the border alone. The wash colours it: white is plain paper.
  static Style frame(float padding = 22, const Color& wash = kWhite, bool border_only = false);
  // Makes a button of it, in a warmer tone if it is the one to choose.
  static Button& decorate_button(Button& button, bool selected = false);
};
