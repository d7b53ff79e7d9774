/*
 * Builds the card as a paper dialog: an icon if there is an item id, the title, a button back and,
 * where wanted, a button for an action.
 */
#include "ui_dev/content_detail_panel.h"

#include "ui_dev/art/feature_icon_art.h"
#include "ui_dev/ui_paper_dialog.h"

namespace {

constexpr char kBack[] = "text_code_ui_button_texts_572cf45ba436";

}  // namespace

Control& ContentDetailPanel::open(Control& parent, const std::string& title,
                                  const std::string& description, const std::string& item_id,
                                  const std::string& action_text, std::function<void()> action) {
  constexpr float kButtonHeight = 104;
  UiPaperDialog dialog(parent, 850, 100, 24);
  dialog.overlay().set_level(20);
  dialog.header().set_gap(20);
  if (!item_id.empty()) dialog.header().add(FeatureIconArt::view(item_id, {112, 112}));
  dialog.add_title(title, 42, UiDesign::GOLD);
  Button& back = dialog.add_button(kBack, kButtonHeight);
  // The text decides whether the action is offered: an action given without a text is dropped.
  if (!action_text.empty()) {
    dialog.add_button(action_text, kButtonHeight, true, std::move(action));
  }
  return dialog.open(description, back);
}
