#include "ui_dev/inventory/equipment_detail_panel.h"

#include <utility>

#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/ui_paper_dialog.h"

namespace {

constexpr char kIfWorn[] = "text_code_ui_equipment_detail_if_worn";
constexpr char kEffects[] = "text_code_general_effect";
constexpr char kClose[] = "text_code_ui_journal_dialog_419d02bc528b";

void add_lines(Column& body, const char* heading, const std::vector<std::string>& lines,
               int font_size) {
  body.add(UiDesign::text(heading, 34, UiDesign::GOLD));
  for (const std::string& line : lines) body.add(UiDesign::text(line, font_size));
}

}  // namespace

Control& EquipmentDetailPanel::open(Control& parent, const EquipmentDetail& detail,
                                    const std::string& action_text, std::function<void()> action) {
  constexpr float kButtonHeight = 104;
  UiPaperDialog dialog(parent, 800, 112, 20);
  if (Phase8ItemArt::has_item(detail.id)) {
    dialog.header().add(Phase8ItemArt::view(detail.id, {136, 164}));
  }
  auto& titles = dialog.header().add<Column>(8).grow_width();
  titles.add(UiDesign::text(detail.name, 42, UiDesign::GOLD));
  titles.add(UiDesign::text(detail.kind, 32, UiDesign::MUTED));

  auto body = std::make_unique<Column>(20);
  if (!detail.state.empty()) body->add(UiDesign::text(detail.state, 32, UiDesign::MUTED));
  if (!detail.story.empty()) body->add(UiDesign::text(detail.story, 34));
  if (!detail.changes.empty()) {
    add_lines(*body, kIfWorn, detail.changes, 30);
    body->add(UiDesign::rule());
  }
  add_lines(*body, kEffects, detail.effects, 34);

  Button& close = dialog.add_button(kClose, kButtonHeight);
  if (!action_text.empty()) {
    dialog.add_button(action_text, kButtonHeight, true, std::move(action));
  }
  return dialog.open(std::move(body), close);
}
