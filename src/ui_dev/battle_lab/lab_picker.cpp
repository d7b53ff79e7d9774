/*
 * Lays a searchable list of one category's definitions over the laboratory and reports the id that
 * was picked. Typing rebuilds the list, whose entries are buttons. Most categories are taken at a
 * press, but equipment first opens a panel that compares the piece with the draft. Whatever is
 * chosen goes through take, while the back button closes the picker without calling the choice.
 */
#include "ui_dev/battle_lab/lab_picker.h"

#include <utility>

#include "engine/control/text_field.h"
#include "services/text/player_text.h"
#include "ui_dev/battle_lab/lab_words.h"
#include "ui_dev/inventory/equipment_detail_panel.h"

namespace {

constexpr char kSearch[] = "text_code_ui_lab_picker_f425d543fcb0";
constexpr char kNothing[] = "text_code_ui_lab_picker_36626b64b9d0";
constexpr char kBack[] = "text_code_ui_lab_picker_572cf45ba436";
constexpr char kLook[] = "text_code_ui_lab_picker_e3cdd34ead92";
constexpr char kForTheDraft[] = "text_code_ui_lab_picker_ddc64d0fd840";
constexpr char kTake[] = "text_code_ui_lab_picker_94632bcf7a4f";

}  // namespace

void LabPicker::open(BattleLab& lab, const std::string& title, const char* category, Filter fits,
                     Choice choose) {
  lab.add<LabPicker>(lab, title, category, std::move(fits), std::move(choose), false).cover();
}

void LabPicker::open_with_nothing(BattleLab& lab, const std::string& title, const char* category,
                                  Filter fits, Choice choose) {
  lab.add<LabPicker>(lab, title, category, std::move(fits), std::move(choose), true).cover();
}

LabPicker::LabPicker(BattleLab& lab, const std::string& title, const char* category, Filter fits,
                     Choice choose, bool offers_nothing)
    : Chained(Style::flat(UiDesign::PANEL, UiDesign::MARGIN)),
      lab_(lab),
      category_(category),
      fits_(std::move(fits)),
      choose_(std::move(choose)),
      offers_nothing_(offers_nothing) {
  set_hits(Hits::kStop);
  auto& page = add<LabPage>();
  page.add_heading(title);
  page.add<TextField>("", UiDesign::META)
      .set_hint(PlayerText::resolve(kSearch))
      .set_name("Search")
      .on_change([this](const std::string& text) { list(text); });
  scroll_ = &page.add<ScrollArea>().grow_height();
  UiDesign::configure_scroll(*scroll_);
  page.add_button(kBack, [this] { free(); });
  // Comes after the scroll area is made, because list clears and fills it. The empty text is found
  // in every name, so at first all that fits is shown.
  list("");
}

// Lists what fits and has the wanted text in its name.
void LabPicker::list(const std::string& wanted) {
  scroll_->clear();
  auto& page = scroll_->add<LabPage>();
  // Stands outside the search, so nothing can be chosen whatever has been typed.
  if (offers_nothing_) page.add_button(kNothing, [this] { take(""); });
  for (const Value& definition : lab_.content.get_definitions(category_)) {
    // A definition that doesn't mention "enabled" counts as enabled. The caller's filter is asked
    // last, so it sees only formal definitions that are in use.
    if (definition.text("coverage") != "formal" || !definition.flag("enabled", true) ||
        !fits_(definition)) {
      continue;
    }
    const std::string id = definition.text("id");
    const std::string name = LabWords::name(lab_.content, category_, id);
    // Compares the letters as they are, so "sw" doesn't find "Sword".
    if (name.find(wanted) != std::string::npos) add_entry(page, id, name);
  }
}

void LabPicker::add_entry(LabPage& page, const std::string& id, const std::string& name) {
  // A piece of equipment says in its caption that a press shows more; other entries carry their
  // description there, as no further panel follows.
  if (category_ == "equipment") {
    page.add_content(id, name + "\n" + PlayerText::resolve(kLook),
                     [this, id] { show_equipment(id); });
  } else {
    const std::string about = LabWords::description(lab_.content, category_, id);
    page.add_content(id, about.empty() ? name : name + "\n" + about, [this, id] { take(id); });
  }
}

// Tells about a piece, and what it would change.
void LabPicker::show_equipment(const std::string& id) {
  EquipmentDetail detail = EquipmentDetail::of(lab_.content, id);
  detail.state = PlayerText::resolve(kForTheDraft);
  // A draft with faults can't be compared with, but the piece is still described and can still be
  // taken.
  const Value resolved = lab_.service.resolve(lab_.draft);
  if (resolved.flag("ok")) {
    // It is compared as if the prince had one in his bag.
    const Value piece = Object{{"instance_id", "picked"}, {"definition_id", id}};
    Value chapter = resolved["chapter1"];
    chapter.push("inventory", "equipment_instances", piece);
    detail.compare(lab_.content, chapter, piece, lab_.draft.text("mode") == "free");
  }
  EquipmentDetailPanel::open(*this, detail, PlayerText::resolve(kTake), [this, id] { take(id); });
}

// The picker is freed first, so it is already on its way out when the choice changes the
// laboratory. Since choose_ and id are used afterwards, this relies on free not destroying the
// picker before the call is over.
void LabPicker::take(const std::string& id) {
  free();
  choose_(id);
}
