/*
 * Replays a recorded battle on two grids of cards, one for each side. Opening a record loads it
 * into the playback model, builds the controls and draws the first state; once the view is ready,
 * a loop advances the model at a fixed beat. Each step turns the model's events into a caption and
 * a short feed, then draws the cards from the new snapshot. Each cell remembers what it drew last,
 * which spares unchanged cards and tells a press whom it is about. A record has to be opened with
 * success before the view is added, because the steps write to labels made while opening.
 */
#include "ui_dev/battle_lab/lab_playback_view.h"

#include <algorithm>
#include <tuple>

#include "core/text_format.h"
#include "core/wait.h"
#include "engine/control/grid.h"
#include "engine/control/scroll_area.h"
#include "lab/battle_lab_service.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/battle_lab/lab_page.h"
#include "ui_dev/battle_lab/lab_words.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/game_screen/game_view.h"

namespace {

constexpr double kSecondsPerStep = 0.1;
constexpr size_t kFeedLines = 2;

constexpr char kBegins[] = "text_code_ui_lab_playback_view_946351fb5f2d";
constexpr char kQuiet[] = "text_code_ui_lab_playback_view_0409ec99492d";
constexpr char kEnemies[] = "text_code_ui_lab_playback_view_9db9677b16a1";
constexpr char kFriends[] = "text_code_ui_lab_playback_view_603534490d71";
constexpr char kPause[] = "text_code_ui_lab_playback_view_8d12fc0d4eb2";
constexpr char kGoOn[] = "text_code_ui_lab_playback_view_7c9691192f1b";
constexpr char kRestart[] = "text_code_ui_lab_playback_view_2be377f097b9";
constexpr char kBack[] = "text_code_ui_lab_playback_view_572cf45ba436";

constexpr char kActs[] = "%s: %s";
constexpr char kCritical[] = "text_code_ui_lab_playback_view_2c443fe2ad25";
constexpr char kHealed[] = "text_code_ui_lab_playback_view_d99f9b13a6a5";
constexpr char kDied[] = "text_code_ui_lab_playback_view_6e6fbea91b7b";
constexpr char kNewPhase[] = "text_code_ui_lab_playback_view_1ac3d9d38152";
constexpr char kVictory[] = "text_code_ui_lab_playback_view_1aaec027d946";
constexpr char kDefeat[] = "text_code_ui_lab_playback_view_fa318acc47d6";
constexpr char kDown[] = "text_code_ui_lab_playback_view_b031a23374f4";

constexpr char kAbout[] = "text_code_ui_lab_playback_view_e7a53a8a5e14";
constexpr char kStats[] = "text_code_ui_lab_playback_view_a9f29d34dba7";
constexpr char kShare[] = "text_code_ui_lab_playback_view_5fe1ba6d334b";
constexpr char kNobody[] = "text_code_ui_lab_playback_view_94fc5141550b";
constexpr char kStranger[] = "text_code_ui_lab_playback_view_f6b1860d6995";
constexpr char kPlainAttack[] = "text_code_ui_lab_playback_view_d90c73f75ac2";

Label& add_line(Control& card, const std::string& text, int size,
                const Color& tint = UiDesign::INK) {
  auto& label = card.add(UiDesign::text(text, size, tint, false));
  return label.set_line_limit(1).set_text_align(Align::kCenter, Align::kCenter);
}

}  // namespace

LabPlaybackView::LabPlaybackView(const ContentDB& content)
    : Chained(Style::flat(UiDesign::PANEL, 32)), content_(content) {
  set_hits(Hits::kStop);
}

Value LabPlaybackView::open(const Value& record) {
  Value loaded = model_.load_resolved_record(record, true);
  if (!loaded.flag("ok")) return loaded;
  // Kept beside the model because the details of a fighter are taken from the record: what he
  // brought from its input snapshot, what he did from its summary.
  record_ = record;
  build();
  show(model_.presentation_snapshot());
  return Object{{"ok", true}};
}

void LabPlaybackView::ready() {
  start(play());
}

void LabPlaybackView::build() {
  auto& column = add<Column>(10);
  caption_ = &column.add(UiDesign::text(kBegins, UiDesign::META, UiDesign::GOLD));
  caption_->set_name("Caption");
  auto& scroll = column.add<ScrollArea>().grow_height();
  // Both formations share one scrolled column, while the caption, the feed and the controls stay
  // in sight outside it.
  auto& field = UiDesign::configure_scroll(scroll).add<Column>(8);
  add_side(field, "enemy");
  add_side(field, "player");
  // The least height keeps room for the feed even when it has a single line, so the buttons below
  // don't move with it.
  feed_ = &column.add(UiDesign::text(kQuiet, 28)).set_line_limit(kFeedLines).set_min_height(84);
  feed_->set_name("Feed");
  add_controls(column);
}

// Adds a formation so that the front rows of both sides face each other.
void LabPlaybackView::add_side(Control& field, const char* team) {
  const bool is_enemy = std::string_view(team) == "enemy";
  field.add(UiDesign::text(is_enemy ? kEnemies : kFriends, 26,
                           is_enemy ? UiDesign::RED : UiDesign::GREEN));
  auto& grid = field.add<Grid>(3, Vec2{8, 6});
  std::vector<const char*> rows = {"front", "middle", "back"};
  if (is_enemy) std::reverse(rows.begin(), rows.end());
  for (const char* const row : rows) {
    for (const char* const column : {"left", "center", "right"}) {
      auto& card = grid.add<Button>().set_min_height(222).grow_width();
      // The index is that of the cell pushed just below, as it is taken before the push. A pointer
      // to the cell wouldn't do, since cells_ moves its elements when it grows. Looking the cell
      // up at the press gives whoever stands there by then.
      card.on_press([this, index = cells_.size()] {
        const std::string id = cells_[index].shown.text("instance_id");
        // A free place shows no instance id, so pressing it does nothing.
        if (!id.empty()) show_details(id);
      });
      cells_.push_back({team, row, column, &card, Value()});
    }
  }
}

void LabPlaybackView::add_controls(Control& column) {
  auto& row = column.add<Row>(12);
  pause_ = &LabPage::add_button(row, kPause, [this] { pause(!model_.is_paused()); });
  add_speed(row, 2);
  add_speed(row, 6);
  LabPage::add_button(row, kRestart, [this] {
    std::ignore = model_.restart();
    // The replay runs again at once, even if it was paused before, and the button gets its pause
    // caption back.
    pause(false);
    // Steps write these texts only when something happens, so the end of the last run would stay
    // in sight without this.
    caption_->set_text(PlayerText::resolve(kBegins));
    feed_->set_text(PlayerText::resolve(kQuiet));
    show(model_.presentation_snapshot());
  });
  LabPage::add_button(row, kBack, [this] {
    // Tells the listeners while the view is still there, then lets it go.
    closed.emit();
    free();
  });
}

void LabPlaybackView::add_speed(Control& row, int64_t speed) {
  LabPage::add_button(row, std::to_string(speed) + "×",
                      [this, speed] { model_.toggle_speed(speed); });
}

// The button, the restart and the details all pause through here, so the model and the caption of
// the button stay in step.
void LabPlaybackView::pause(bool paused) {
  std::ignore = model_.set_paused(paused);
  pause_->set_text(PlayerText::resolve(paused ? kGoOn : kPause));
}

// Keeps ticking while the battle is paused or over, without advancing it. That is why going on or
// restarting needs no new task.
Task<> LabPlaybackView::play() {
  while (true) {
    co_await seconds(kSecondsPerStep);
    if (!model_.is_paused() && !model_.is_complete()) step();
  }
}

void LabPlaybackView::step() {
  const Value advanced = model_.advance(false);
  const Value snapshot = advanced["snapshot"];
  Value lines = Value::array();
  // One advance can bring several events. If several skills start in it, the caption keeps the
  // last.
  for (const Value& event : advanced["raw_events"]) {
    if (event.text("type") == "skill_started") {
      caption_->set_text(filled_text(
          kActs, {unit_name(event.text("unit_id")), skill_name(event.text("skill_id"))}));
    }
    const std::string line = told(event);
    if (!line.empty()) lines.push(line);
  }
  while (lines.size() > kFeedLines) lines.erase(0);
  // By now only the newest lines are left: of five, the first three were erased. A step with
  // nothing to tell leaves the feed as it was.
  if (!lines.empty()) feed_->set_text(TextFormat::joined(lines, "\n"));
  // Comes after the events, so the outcome replaces the caption of a skill from the same step. Any
  // result but "victory" is shown as a defeat.
  if (snapshot.flag("complete")) {
    const bool is_won = snapshot.text("result") == "victory";
    caption_->set_text(PlayerText::resolve(is_won ? kVictory : kDefeat));
  }
  show(snapshot);
}

// What an event does to whom; "" for most events.
std::string LabPlaybackView::told(const Value& event) const {
  const std::string& type = event.text("type");
  // An event names its doer as "source_unit" or, lacking that, as "unit_id". An id that is missing
  // altogether gives the text for nobody.
  const std::string source =
      unit_name(event.text(event.has("source_unit") ? "source_unit" : "unit_id"));
  const std::string target = unit_name(event.text("target_unit"));
  if (type == "direct_damage" || type == "status_damage") {
    // A hit for 12 reads as source → target −12, with the critical text right behind the number if
    // it was one. A hit that costs no life is told too, as −0.
    return TextFormat::fill("%s → %s  −%d%s",
                            {source, target, event.integer("hp_damage"),
                             event.flag("critical") ? PlayerText::resolve(kCritical) : ""});
  }
  if (type == "healed") return filled_text(kHealed, {target, event.integer("actual")});
  // Reads "unit_id" itself instead of using source, which would be somebody else if the event also
  // had a "source_unit".
  if (type == "unit_died") return filled_text(kDied, {unit_name(event.text("unit_id"))});
  if (type == "phase_changed") return filled_text(kNewPhase, {source});
  return "";
}

void LabPlaybackView::show(const Value& snapshot) {
  const std::string acting = snapshot.text("active_unit_id");
  for (Cell& cell : cells_) {
    const std::string id = snapshot["formations"][cell.team][cell.row].text(cell.column);
    // The test for an empty id matters when nobody acts: both ids are "" then, and each free place
    // would be marked as acting.
    draw_unit(cell, id.empty() ? Object{} : model_.unit_snapshot(id), !id.empty() && id == acting);
  }
}

void LabPlaybackView::draw_unit(Cell& cell, const Value& unit, bool acts) {
  Value shown = unit;
  // Made part of what is compared, so that a card is drawn anew when the turn passes even if
  // nothing else about the unit has changed.
  shown.set("acts", acts);
  // A new cell holds an empty value, which differs from anything with "acts" in it. So the first
  // call draws every card, the free places included.
  if (shown == cell.shown) return;
  cell.shown = shown;
  cell.card->clear();
  const Style ground = UiDesign::box(acts ? UiDesign::SELECTED : UiDesign::CARD,
                                     acts ? UiDesign::GOLD : UiDesign::LINE, 2, 8);
  // The card looks the same at rest, under the pointer and when pressed, so its colours speak only
  // of whose turn it is.
  for (const Part part : {Part::kNormal, Part::kHover, Part::kPressed}) {
    cell.card->set_style(part, ground);
  }
  // A free place ends here, as a bare card without a picture or bars.
  if (unit.empty()) return;

  const bool lives = unit.flag("alive");
  const bool is_enemy = cell.team == "enemy";
  // Keeps the full length of the life bar above zero, even for a unit whose "max_hp" is 0 or
  // missing.
  const int64_t most = std::max<int64_t>(1, unit.integer("max_hp"));
  const std::string id = unit.text("definition_id");
  auto& column = cell.card->add<Column>(2).cover(8);
  auto& art = column.add(Phase8Art::unit_view(id, {100, 84}));
  art.set_align(Align::kCenter, Align::kStart);
  if (!lives) art.set_tint({0.65f, 0.65f, 0.65f, 0.48f});
  add_line(column, LabWords::name(content_, "units", id), 24);
  add_line(
      column,
      lives ? TextFormat::fill("%d / %d", {unit.integer("hp"), most}) : PlayerText::resolve(kDown),
      20);
  GameView::add_bar(column, unit.integer("hp"), most, is_enemy ? UiDesign::RED : UiDesign::GREEN);
  // The action bar counts up to 10000, so 2500 is a quarter of the way.
  GameView::add_bar(column, unit.integer("action_bar_bp"), 10000, UiDesign::GOLD);
  add_line(column, BattleWords::condition(unit), 18, UiDesign::MUTED);
  // Without an intended skill the name is "", but the line is added all the same, so the cards
  // keep the same build.
  add_line(column, skill_name(unit["intent"].text("skill_id")), 18, UiDesign::RED);
}

// Stops the battle, and tells what a fighter brought into it and what he has done.
void LabPlaybackView::show_details(const std::string& instance_id) {
  pause(true);
  Value lines = Value::array();
  for (const char* team : {"player", "enemy"}) {
    // These are the values from the start of the battle, not the present ones. Both teams are
    // searched, as the id alone doesn't say which side the fighter is on.
    for (const Value& unit : record_["input_snapshot"]["teams"][team]) {
      if (unit.text("instance_id") != instance_id) continue;
      const Value stats = unit["stats"];
      lines.push(unit_name(instance_id));
      lines.push(filled_text(
          kStats, {stats["max_hp"], stats["attack"], stats["defense"], stats["agility"]}));
      for (const Value& id : unit["skill_priority"]) {
        lines.push(skill_name(id.as_text()) + "：" +
                   LabWords::description(content_, "skills", id.as_text()));
      }
      // A unit's "combat_modifiers" are preferred, and "modifiers" are read only if it has none of
      // that name.
      for (const Value& modifier :
           unit[unit.has("combat_modifiers") ? "combat_modifiers" : "modifiers"]) {
        const std::string source = modifier.text("source_id");
        // Only modifiers that come from an upgrade are named; those from other sources are passed
        // over.
        if (!content_.get_definition("upgrades", source).empty()) {
          lines.push(LabWords::name(content_, "upgrades", source));
        }
      }
    }
  }
  // Summed over the whole record, not up to the moment being shown, so a press at the very start
  // already tells the totals of the full battle.
  const Value summary = BattleLabService::summarize(record_);
  const Value damage = summary["damage_by_unit"][instance_id];
  lines.push(filled_text(kShare, {damage.integer("direct"), damage.integer("bleed"),
                                  summary["actual_healing"].integer(instance_id),
                                  summary["shield_absorbed"].integer(instance_id)}));
  ContentDetailPanel::open(*this, PlayerText::resolve(kAbout), TextFormat::joined(lines, "\n"));
}

// Goes from the instance to its definition by way of the model, since names belong to definitions.
// No id gives the text for nobody, an id the model doesn't know the one for a stranger.
std::string LabPlaybackView::unit_name(const std::string& instance_id) const {
  if (instance_id.empty()) return PlayerText::resolve(kNobody);
  const Value unit = model_.unit_snapshot(instance_id);
  return unit.empty() ? PlayerText::resolve(kStranger)
                      : LabWords::name(content_, "units", unit.text("definition_id"));
}

std::string LabPlaybackView::skill_name(const std::string& id) const {
  if (id.empty()) return "";
  // The plain attack has a text of its own and isn't looked up among the skills.
  return id == "normal_attack" ? PlayerText::resolve(kPlainAttack)
                               : LabWords::name(content_, "skills", id);
}
