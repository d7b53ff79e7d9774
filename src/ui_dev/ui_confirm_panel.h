#pragma once

#include <functional>
#include <string>

#include "engine/control/control.h"

// Asks the player whether to go on. A parent has one such question at a time: while it is open,
// another one is dropped and the open one is given back.
//
//   UiConfirmPanel::open(*this, "text_code_…", "text_code_…", "text_code_…", [this] { leave(); });
struct UiConfirmPanel {
  static constexpr const char* CANCEL = "text_code_ui_ui_confirm_panel_2cd0f3be8738";

  static Control& open(Control& parent, const std::string& title, const std::string& message,
                       const std::string& confirm_text, std::function<void()> confirm,
                       const std::string& cancel_text = CANCEL,
                       const std::string& item_art_id = "");
};
