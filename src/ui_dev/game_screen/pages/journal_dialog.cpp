#include "services/journal/quest_journal.h"
#include "services/text/display_locale.h"
#include "services/text/filled_text.h"
#include "services/text/text_tools.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/ui_quest_journal.h"

namespace {

using button_texts::kCloseJournal;

constexpr char kTitle[] = "text_code_ui_main_page_043f0974bed7";
constexpr char kGoals[] = "text_code_ui_journal_dialog_goals";
constexpr char kHandbook[] = "text_code_ui_journal_dialog_handbook";
constexpr char kEnded[] = "text_code_ui_journal_dialog_ended";

struct Handbook {
  Value sections = TextTools::read_catalog("src/ui_dev/handbook_copy.json")["sections"];
};

// The handbook has both languages side by side.
std::string language_suffix() {
  return DisplayLocale::is_english() ? "en" : "zh";
}

// What can be unfolded shows whether it is.
std::string folded(bool is_open, const std::string& caption) {
  return (is_open ? "\u2212 " : "+ ") + caption;
}

void add_tabs(GameView& game, Dialog& dialog) {
  auto& row = dialog.head().add<Row>(16);
  const auto add = [&](const char* tab, const char* caption) {
    auto& button = game.add_action(row, caption, [&game, tab] {
      game.state.handbook_tab = tab;
      game.redraw();
    });
    Phase8Art::decorate_button(button, game.state.handbook_tab == tab);
  };
  add("current", kGoals);
  add("help", kHandbook);
}

// The text of a section; some depend on whether the fastest speed has to be unlocked, which the
// second variant tells about.
std::string section_text(const Value& section) {
  const std::string language = language_suffix();
  const Value variants = section["variants"];
  if (variants.empty()) return section.text(language);
  const Value variant = variants[PlatformAds::speed_requires_ad() && variants.size() > 1 ? 1 : 0];
  return variant.text(language) + "\n" + section.text("common_" + language);
}

void add_handbook(GameView& game, Dialog& dialog) {
  Style heading = Phase8Art::frame(20);
  heading.padding.left = 36;  // keeps the letters clear of the frame's corner
  dialog.body.set_gap(16);
  for (const Value& section : TextTools::catalog<Handbook>().sections) {
    const std::string id = section.text("id");
    const bool is_open = game.state.handbook_topic == id;
    dialog
        .add_action(folded(is_open, section.text("title_" + language_suffix())),
                    [&game, id, is_open] {
                      game.state.handbook_topic = is_open ? "" : id;
                      game.redraw();
                    })
        .set_text_align(Align::kStart, Align::kCenter)
        .set_style(Part::kNormal, heading);
    if (!is_open) continue;
    dialog.add_text(section_text(section));
    dialog.body.add(UiDesign::rule());
  }
}

void add_goals(GameView& game, Dialog& dialog) {
  const Value run = game.run().is_object() ? game.run() : Object{{"chapter1", game.chapter()}};
  const Value journal = QuestJournal::project(game.content, run);
  const bool is_open = game.state.handbook_ended_open;
  UiQuestJournal::populate(dialog.body, journal, is_open);
  const Value ended = journal["groups"]["ended"];
  if (ended.empty()) return;
  const std::string caption = filled_text(kEnded, {ended.size()});
  dialog.add_action(folded(is_open, caption), [&game, is_open] {
    game.state.handbook_ended_open = !is_open;
    game.redraw();
  });
}

}  // namespace

// The prince's notes: what he is after, and how one plays.
void journal_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  add_tabs(game, dialog);
  if (game.state.handbook_tab == "help") {
    add_handbook(game, dialog);
  } else {
    add_goals(game, dialog);
  }
  dialog.add_way_back(kCloseJournal, [&game] { game.turn_to(""); });
}
