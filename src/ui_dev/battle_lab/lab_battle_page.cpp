/*
 * Draws the page on which a fight is chosen and begun. Area, floor and encounter go into the lab's
 * members, and a change of any of them redraws the page, so that the enemies listed are those the
 * draft would meet. The buttons start the lab's fighting tasks, which set the running flag that
 * the buttons are drawn by.
 */
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/battle_lab/battle_lab.h"
#include "ui_dev/battle_lab/lab_words.h"

namespace {

constexpr char kWhere[] = "text_code_ui_lab_battle_page_4ea064c4d27d";
constexpr char kArea[] = "text_code_ui_lab_battle_page_253ac66fb8e1";
constexpr char kPursuer[] = "text_code_ui_lab_battle_page_620980ad5a03";
constexpr char kFloor[] = "text_code_ui_lab_battle_page_6e35682beedf";
constexpr char kEncounter[] = "text_code_ui_lab_battle_page_a642a31e1182";
constexpr char kEnemies[] = "text_code_ui_lab_battle_page_40a2cbbccefb";
constexpr char kEnemy[] = "text_code_ui_lab_battle_page_f3623be52dce";
constexpr char kFightOnce[] = "text_code_ui_lab_battle_page_94d65d74e978";

constexpr char kOften[] = "text_code_ui_lab_battle_page_be1966ebac63";
constexpr char kWhyOften[] = "text_code_ui_lab_battle_page_0b86787291e8";
constexpr char kCount[] = "text_code_ui_lab_battle_page_b264d1c0592c";
constexpr char kCompare[] = "text_code_ui_lab_battle_page_2af55c4ae6b0";
constexpr char kCancel[] = "text_code_ui_lab_battle_page_7edef77cdb83";

constexpr char kInARow[] = "text_code_ui_lab_battle_page_7d7d78af48a9";
constexpr char kWhyInARow[] = "text_code_ui_lab_battle_page_367d4b34afd2";
constexpr char kAdd[] = "text_code_ui_lab_battle_page_75fb873bb6ca";
constexpr char kQueued[] = "text_code_ui_lab_battle_page_83a578d42060";
constexpr char kFightInARow[] = "text_code_ui_lab_battle_page_d135986b3547";

constexpr int64_t kCounts[] = {20, 100, 300};
// The floor index used for the "pursuer" area, where no floor can be entered.
constexpr int64_t kPursuersDay = 7;

void add_area(BattleLab& lab, LabPage& page) {
  std::vector<std::string> names;
  int chosen = 0;
  for (const std::string_view area : BattleLabService::AREAS) {
    // Names are gathered in the order of AREAS, so a position in the list is also the index that
    // the handler looks up.
    if (area == lab.area) chosen = static_cast<int>(names.size());
    names.push_back(area == "pursuer" ? kPursuer
                                      : LabWords::name(lab.content, "dungeons", std::string(area)));
  }
  page.add_choice(kArea, names, chosen, [&lab](int index) {
    lab.area = BattleLabService::AREAS.begin()[index];
    // The floor is set before the encounter is taken, because reset_encounter looks it up by area
    // and floor. Going from floor 40 of one dungeon to another starts at floor 1 again.
    lab.floor_index = lab.area == "pursuer" ? kPursuersDay : 1;
    lab.reset_encounter();
  });
  if (lab.area == "pursuer") return;
  page.add_number(kFloor, 1, 100, lab.floor_index, [&lab](int64_t floor) {
    lab.floor_index = floor;
    lab.reset_encounter();
  });
}

// Asks the service anew at each call, so names, chosen index and picked encounter follow the area
// and floor of the moment.
Value encounters_on(const BattleLab& lab) {
  return lab.service.encounters(lab.area, lab.floor_index);
}

std::vector<std::string> encounter_names(const BattleLab& lab) {
  std::vector<std::string> names;
  for (const Value& encounter : encounters_on(lab)) {
    names.push_back(LabWords::encounter(lab.content, encounter));
  }
  return names;
}

void add_encounter(BattleLab& lab, LabPage& page) {
  const auto chosen = static_cast<int>(encounters_on(lab).index_of(lab.encounter));
  auto& list = page.add_choice(kEncounter, encounter_names(lab), chosen, [&lab](int index) {
    // Looked up at the time of the choice, since the floor may have changed after the list was
    // drawn. The names are renewed when the list opens, so the index fits what was shown.
    lab.encounter = encounters_on(lab)[index];
    lab.redraw();
  });
  // Another floor may have been written just before.
  list.opening.connect([&lab, &list] { list.set_options(encounter_names(lab)); });
}

// Lists whom the draft would meet, or tells why it can't fight.
void add_enemies(const BattleLab& lab, LabPage& page) {
  // Builds the input of the battle without fighting it. An error takes the place of the enemies
  // but doesn't disable the fight buttons.
  const Value built = lab.service.build_input(lab.draft, lab.encounter);
  if (!built.flag("ok")) {
    page.add_text(built.text("error"), UiDesign::RED);
    return;
  }
  page.add_heading(kEnemies);
  for (const Value& enemy : built["battle_input"]["teams"]["enemy"]) {
    const Value stats = enemy["stats"];
    page.add_text(
        filled_text(kEnemy, {LabWords::name(lab.content, "units", enemy.text("definition_id")),
                             LabWords::position(enemy["position"]), stats["max_hp"],
                             stats["attack"], stats["defense"], stats["agility"]}));
  }
}

void add_queue(BattleLab& lab, LabPage& page) {
  page.add_heading(kInARow);
  page.add_text(kWhyInARow, UiDesign::MUTED);
  // Taken when the page is drawn; each change of the queue redraws it. With four queued a fifth
  // can be added, with five the button is off.
  const size_t count = lab.queue.size();
  page.add_button(
      filled_text(kAdd, {count}),
      [&lab] {
        lab.queue.push(lab.encounter);
        lab.redraw();
      },
      !lab.running && count < BattleLab::MOST_QUEUED);
  for (size_t i = 0; i < count; ++i) {
    // Pressing a queued battle removes it. The label counts from one and the index from zero, and
    // the redraw gives the battles behind it their new indices.
    page.add_button(
        filled_text(kQueued, {i + 1, LabWords::encounter(lab.content, lab.queue[i])}),
        [&lab, i] {
          lab.queue.erase(i);
          lab.redraw();
        },
        !lab.running);
  }
  // An empty queue will do, since fight_in_a_row then repeats the chosen encounter three times. A
  // single queued battle won't, as it asks for at least two.
  page.add_button(
      kFightInARow, [&lab] { start(lab.fight_in_a_row()); }, !lab.running && count != 1);
}

}  // namespace

void battle_page(BattleLab& lab, LabPage& page) {
  // This is the state at drawing time. The tasks test running again when they start, so a press on
  // a button drawn earlier can't begin a second run.
  const bool is_idle = !lab.running;
  page.add_heading(kWhere);
  add_area(lab, page);
  add_encounter(lab, page);
  add_enemies(lab, page);
  page.add_button(
      kFightOnce, [&lab] { start(lab.fight_once()); }, is_idle);

  page.add_heading(kOften);
  page.add_text(kWhyOften, UiDesign::MUTED);
  auto& counts = page.add<Row>(12);
  for (const int64_t count : kCounts) {
    LabPage::add_button(
        counts, filled_text(kCount, {count}),
        [&lab, count] { start(lab.fight_often(count, false)); }, is_idle);
  }
  // Compares the draft with saved_a over 100 samples, which makes 200 fights, so a saved preset is
  // needed.
  page.add_button(
      kCompare, [&lab] { start(lab.fight_often(100, true)); }, is_idle && !lab.saved_a.empty());
  // Only raises a flag that the loops look at between fights; the fight under way is finished and
  // its row is kept.
  page.add_button(
      kCancel, [&lab] { lab.cancelled = true; }, lab.running);
  add_queue(lab, page);
}
