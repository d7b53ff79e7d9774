// Who fights beside the prince, where everybody stands, and what the prince has trained.

#include <algorithm>

#include "engine/control/grid.h"
#include "services/builds/unit_snapshots.h"
#include "services/text/filled_text.h"
#include "ui_dev/battle_lab/lab_build_parts.h"
#include "ui_dev/battle_lab/lab_picker.h"
#include "ui_dev/battle_lab/lab_words.h"
#include "ui_dev/inventory/ui_drag_board.h"

namespace {

constexpr char kParty[] = "text_code_ui_lab_party_1053fbb75f9a";
constexpr char kPartner[] = "text_code_ui_lab_party_6e6d92881c78";
constexpr char kEnhanced[] = "text_code_ui_lab_party_b3191ba1c0f9";
constexpr char kHireling[] = "text_code_ui_lab_party_437e82c3f926";
constexpr char kFormation[] = "text_code_ui_lab_party_b86ccb686ade";

constexpr char kTraining[] = "text_code_ui_lab_party_a29c0de14076";
constexpr char kNoTraining[] = "text_code_ui_lab_party_f5cc40a6ca07";
constexpr char kTrainingDay[] = "text_code_ui_lab_party_bd62a4c98de6";
constexpr char kNoneThatDay[] = "text_code_ui_lab_party_0fdc59b62743";

// Shows who fills a place now and opens a picker of the units that carry the tag. The callbacks
// keep tag and field as bare pointers, so both must outlive the page; string literals do.
void add_companion(BattleLab& lab, LabPage& page, const char* label, const char* tag,
                   const char* field) {
  const std::string id = lab.draft.text(field);
  const std::string caption = filled_text(label, {LabWords::name(lab.content, "units", id)});
  const auto choose = [&lab, field](const std::string& chosen) {
    // The flag belongs to the partner who goes, so a new one starts without it. It is cleared
    // before lab.change, so that the draft is already consistent when the change is made known.
    // The view compares the letters, not the pointers.
    if (std::string_view(field) == "partner_id") lab.draft.set("partner_enhanced", false);
    lab.change(field, chosen);
  };
  page.add_content(id, caption, [=, &lab] {
    LabPicker::open_with_nothing(
        lab, caption, "units", [tag](const Value& unit) { return unit["tags"].contains(tag); },
        choose);
  });
}

// The first who stands on a cell; "" if it is free.
std::string occupant_of(const BattleLab& lab, const Value& cell) {
  // The order settles who is shown on a shared cell: the prince, then the partner, then the
  // hireling.
  for (const std::string& id : {std::string(UnitSnapshots::PRINCE_ID), lab.draft.text("partner_id"),
                                lab.draft.text("hireling_id")}) {
    // A cell is compared as a whole, so a place in the formation must hold just its row and its
    // column to be found.
    if (!id.empty() && lab.draft["formation"][id] == cell) return id;
  }
  return "";
}

// Two who were put onto one cell stay there until one of them goes.
void add_formation(BattleLab& lab, LabPage& page) {
  page.add_text(kFormation, UiDesign::MUTED);
  auto& board = page.add<UiDragBoard>();
  auto& cells = board.add<Grid>(3, Vec2{12, 12});
  for (const char* row : {"front", "middle", "back"}) {
    for (const char* column : {"left", "center", "right"}) {
      const Value cell = Object{{"row", row}, {"column", column}};
      const std::string occupant = occupant_of(lab, cell);
      // The first object says who can be dragged from here and is empty for a free cell; the
      // second says where a drop lands. The handler below reads the id from the one and the row
      // and column from the other.
      board.add_tile(cells, LabWords::name(lab.content, "units", occupant),
                     LabWords::position(cell),
                     occupant.empty() ? Object{} : Object{{"id", occupant}, {"kind", "formation"}},
                     Object{{"kind", "formation"}, {"row", row}, {"column", column}}, 170);
    }
  }
  // Only the one who was moved gets a new place. Dropping the partner on the prince's cell leaves
  // the prince's name on the tile, and the partner shows up there once the prince has moved away.
  // The kind is left out of what is stored, or occupant_of would no longer find the cell.
  board.placed.connect([&lab](const Value& unit, const Value& cell) {
    lab.draft.set("formation", unit.text("id"),
                  Object{{"row", cell["row"]}, {"column", cell["column"]}});
    lab.redraw();
  });
}

// Replaces what is trained on one day: entries of other days are copied, then the new one is put
// at the end. So the list isn't kept in the order of days, and choice 0 just removes the entry.
void train(BattleLab& lab, int64_t day, int choice) {
  Value training = Value::array();
  for (const Value& entry : lab.draft["training"]) {
    if (entry.integer("day") != day) training.push(entry);
  }
  if (choice > 0) {
    // Choice 0 means no training, so attributes are one ahead of their index: choice 2 takes
    // ATTRIBUTES[1].
    const std::string_view attribute = BattleLabService::ATTRIBUTES.begin()[choice - 1];
    training.push(Object{{"day", day}, {"attribute", attribute}});
  }
  lab.change("training", training);
}

}  // namespace

void add_party(BattleLab& lab, LabPage& page) {
  page.add_heading(kParty);
  add_companion(lab, page, kPartner, "partner", "partner_id");
  page.add_check(kEnhanced, lab.draft.flag("partner_enhanced"),
                 [&lab](bool on) { lab.change("partner_enhanced", on); });
  add_companion(lab, page, kHireling, "hireling", "hireling_id");
  add_formation(lab, page);
}

void add_training(BattleLab& lab, LabPage& page) {
  page.add_heading(kTraining);
  // The presence of this one service decides whether the content offers training at all.
  if (lab.content.get_definition("services", "service_ch1_base_train_might").empty()) {
    page.add_text(kNoTraining, UiDesign::MUTED);
    return;
  }
  std::vector<std::string> options = {kNoneThatDay};
  for (const std::string_view attribute : BattleLabService::ATTRIBUTES) {
    options.push_back(attribute_name(attribute));
  }
  // The draft's own day is included, so day 3 gives three lists. Entries for later days stay in
  // the draft but have no list here.
  for (int64_t day = 1; day <= lab.draft.integer("day"); ++day) {
    int chosen = 0;
    // Finds the option to show, the reverse of train: the attribute at index 1 becomes option 2.
    // An attribute that isn't known shows as no training, and of several entries for a day the
    // last one counts.
    for (const Value& entry : lab.draft["training"]) {
      if (entry.integer("day") != day) continue;
      const auto& names = BattleLabService::ATTRIBUTES;
      const auto place = std::ranges::find(names, std::string_view(entry.text("attribute")));
      chosen = place == names.end() ? 0 : static_cast<int>(place - names.begin()) + 1;
    }
    page.add_choice(filled_text(kTrainingDay, {day}), options, chosen,
                    [&lab, day](int choice) { train(lab, day, choice); });
  }
}
