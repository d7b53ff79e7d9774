#include "ui_dev/ui_confirm_panel.h"

#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/ui_paper_dialog.h"

namespace {

constexpr char kName[] = "ConfirmationPopup";
constexpr float kButtonHeight = 112;

Control* question_on(const Control& parent) {
  for (const auto& child : parent.children()) {
    if (child->name() == kName) return child->as_control();
  }
  return nullptr;
}

}  // namespace

Control& UiConfirmPanel::open(Control& parent, const std::string& title, const std::string& message,
                              const std::string& confirm_text, std::function<void()> confirm,
                              const std::string& cancel_text, const std::string& item_art_id) {
  if (Control* const old = question_on(parent)) {
    if (!old->note<bool>("dismissing")) return *old;
    old->set_name("ClosingConfirmationPopup");
  }
  UiPaperDialog dialog(parent, 820, 112, 28);
  dialog.overlay().set_name(kName).set_level(30, true);
  if (Phase8ItemArt::has_item(item_art_id)) {
    dialog.header().add(Phase8ItemArt::view(item_art_id, {148, 166}));
  }
  dialog.add_title(title, 44, UiDesign::INK);
  Button& cancel = dialog.add_button(cancel_text, kButtonHeight);
  dialog.add_button(confirm_text, kButtonHeight, true, std::move(confirm));
  return dialog.open(message, cancel);
}
