/*
 * Lays out the journal model as a column of text: a card for the main story, a line on growth, a
 * headed block for each group of stories that has something to show, and the expeditions last.
 * populate() calls the helpers above it, and they only append to the parent they are given, so the
 * order of the calls is the order on the page. Nothing is cleared first: whoever shows the journal
 * again in the same parent has to empty it before.
 */
#include "ui_dev/game_screen/ui_quest_journal.h"

#include "core/text_format.h"
#include "engine/control/area.h"
#include "services/journal/journal_copy.h"
#include "services/journal/quest_journal.h"
#include "ui_dev/ui_design.h"

namespace {

// An empty text adds no control at all, so a field without text takes up no spacing in the column.
void add_line(Column& column, const std::string& text, int font_size, const Color& tint) {
  if (!text.empty()) column.add(UiDesign::text(text, font_size, tint));
}

void add_heading(Control& parent, const std::string& text, const Color& tint) {
  parent.add<Area>().set_min_height(14);
  auto& row = parent.add<Row>(16);
  row.add(UiDesign::text(text, 30, tint, false));
  row.add<Panel>(Style::line(UiDesign::LINE, 1))
      .grow_width()
      .set_align(Align::kFill, Align::kCenter);
}

// What the chapter is about.
void add_main(Control& parent, const Value& main, const std::string& next_label) {
  Style card = Style::flat(UiDesign::PANEL, 28);
  card.border = UiDesign::GOLD;
  card.border_width.left = 5;
  auto& column = parent.add<Panel>(card).add<Column>(12);
  add_line(column, main.text("title"), 34, UiDesign::GOLD);
  add_line(column, main.text("deadline"), 38, UiDesign::INK);
  add_line(column, main.text("countdown"), 28, UiDesign::RED);
  add_line(column, next_label, 28, UiDesign::MUTED);
  add_line(column, main.text("next"), 34, UiDesign::INK);
}

void add_entry(Control& parent, const Value& row, const std::string& reward_label) {
  const Color tint = row.flag("ended") ? UiDesign::MUTED : UiDesign::INK;
  auto& column = parent.add<Margins>(Sides{14, 0, 0, 16}).add<Column>(8);
  add_line(column, row.text("title"), 34, tint);
  add_line(column, row.text("next"), 30, tint);
  // Only fields with text are collected, so the slash stands just between two values. Without
  // progress the line is the target's name alone; with neither, the joined text is empty and
  // add_line() drops it.
  Value details = Value::array();
  for (const char* const field : {"target_name", "progress"}) {
    if (!row.text(field).empty()) details.push(row[field]);
  }
  add_line(column, TextFormat::joined(details, "  /  "), 26, UiDesign::MUTED);
  add_line(column, row.text("note"), 26, UiDesign::MUTED);
  if (!row.text("reward").empty()) {
    add_line(column, reward_label + row.text("reward"), 26, UiDesign::GREEN);
  }
  // The body stands in for a missing next step. An ended story that still has a next text does not
  // show its body.
  if (row.flag("ended") && row.text("next").empty()) {
    add_line(column, row.text("body"), 28, UiDesign::MUTED);
  }
}

}  // namespace

void UiQuestJournal::populate(Control& parent, const Value& model, bool show_ended) {
  const bool english = model.flag("english");
  const auto copy = [&](const std::string& key) { return JournalCopy::text(key, english); };
  add_main(parent, model["main"], copy("next_label"));
  parent.add(UiDesign::text(model.text("growth"), 27, UiDesign::MUTED));

  size_t open_stories = 0;
  for (const std::string group : QuestJournal::GROUP_ORDER) {
    const Value rows = model["groups"][group];
    const bool is_ended = group == "ended";
    if (rows.empty() || (is_ended && !show_ended)) continue;
    add_heading(parent, copy("group_" + group),
                group == "ready" ? UiDesign::GREEN : UiDesign::MUTED);
    for (const Value& row : rows) add_entry(parent, row, copy("reward_label"));
    // Ended stories do not count as open. A journal that shows nothing but these still gets the
    // no_quests text beneath them.
    if (!is_ended) open_stories += rows.size();
  }
  if (open_stories == 0) {
    add_heading(parent, copy("side_title"), UiDesign::MUTED);
    parent.add(UiDesign::text(copy("no_quests"), 30, UiDesign::MUTED));
  }

  // Without expeditions the page ends here, so anything that has to show regardless must be added
  // above this line.
  if (model["expeditions"].empty()) return;
  add_heading(parent, copy("expeditions_title"), UiDesign::MUTED);
  for (const Value& expedition : model["expeditions"]) {
    std::string line =
        expedition.text("title") + (english ? " — " : "\u3000") + expedition.text("status");
    if (!expedition.flag("done") && !expedition.flag("closed")) {
      line += "  /  " + expedition.text("place");
    }
    parent.add(
        UiDesign::text(line, 28, expedition.flag("done") ? UiDesign::GREEN : UiDesign::MUTED));
  }
}
