/*
 * Builds the dialog of a fight once, then keeps it in step with the replay. battle_dialog picks a
 * wide or an upright layout, and both give the field, the heading and the report the same names.
 * show_battle finds them by these names and fills them from a snapshot of the playback, wherever
 * the layout has put them; animate_battle passes events to the same field. Both do nothing if the
 * open dialog has no field, as on the page for a replay with an error. The speed buttons are also
 * found by name, so that a press can restyle them together.
 */
#include "engine/control/margins.h"
#include "engine/control/stage.h"
#include "engine/window/layout.h"
#include "services/content/content_db.h"
#include "services/documents/stamina_rules.h"
#include "services/profile/ad_rights.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/battle_field.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kGoOn;
using button_texts::kMenu;

constexpr char kTitle[] = "text_code_ui_battle_dialog_a642a31e1182";
constexpr char kNotShown[] = "text_code_ui_battle_dialog_66f2cbb4ee61";
constexpr char kFaster[] = "text_code_ui_battle_dialog_8eb355d73022";
constexpr char kWatchAd[] = "text_code_ui_battle_dialog_8e2e6421cdbf";
constexpr char kAdHint[] = "text_code_ui_battle_dialog_453775df3855";
constexpr char kAsBefore[] = "text_code_ui_battle_dialog_768b8a88edba";

constexpr float kLeastWide = 1500;  // for both sides next to each other
// A wide dialog stops growing here: a stage 2200 wide leaves 2104 of room, but the dialog takes
// 2016.
constexpr float kMostWide = 2016;

// These names are the only link between the layouts and show_battle, so a new layout has to give
// all three.
constexpr char kField[] = "BattleField";
constexpr char kHeading[] = "BattleHeading";
constexpr char kReport[] = "BattleReport";
constexpr int64_t kSpeeds[] = {2, 6};

// Used both to name a button and to find it again, so the two can't drift apart: speed 2 gives
// "BattleSpeed2".
std::string speed_name(int64_t speed) {
  return "BattleSpeed" + std::to_string(speed);
}

// The place of the fight, small beside what happens there.
std::unique_ptr<PictureView> scene_of(const GameView& game) {
  constexpr Vec2 kSize{220, 100};
  const std::string place = game.in_expedition() ? StaminaRules::definition_id(game.expedition())
                                                 : BattleField::place_of(game);
  // A place without a scene file is shown by its landmark instead.
  const std::string file = Phase8Art::scene_file(place);
  return file.empty() ? Phase8Art::texture_view(Phase8Art::landmark(place), kSize, true)
                      : Phase8Art::picture(file, kSize, Fit::kCover);
}

// Starts empty; show_battle writes the words at the end of battle_dialog.
Label& add_heading(Control& parent) {
  return parent.add(UiDesign::text("", 34)).set_name(kHeading);
}

Label& add_report(Control& parent) {
  return parent.add(UiDesign::text("", 28)).set_line_limit(2).set_name(kReport);
}

// Puts everything into the body: heading and scene in a row, the field under it and the report on
// paper below.
void add_upright_field(GameView& game, Dialog& dialog) {
  auto& row = dialog.body.add<Row>(16).set_min_height(100);
  add_heading(row).set_line_limit(2).set_text_align(Align::kStart, Align::kCenter).grow_width();
  row.add(scene_of(game));
  dialog.body.add<BattleField>(game, false).set_name(kField);
  auto& paper = dialog.body.add<Panel>(Phase8Art::frame(16)).add<Margins>(Sides{12, 0, 12, 0});
  add_report(paper).set_min_height(76);
}

// In a low window the sides stand next to each other, and the words beside the buttons, so that all
// of the fight is in sight.
void add_wide_field(GameView& game, Dialog& dialog, float width) {
  constexpr float kHeight = 912;
  // Lowers the least height but doesn't raise it: 1100 becomes 912, while 800 stays 800.
  dialog.panel.set_min_size({width, std::min(dialog.panel.min_size().y, kHeight)});
  dialog.body.add<BattleField>(game, true).set_name(kField);
  // The words go into the footer before battle_dialog adds the menu and the speeds, so they come
  // first in it.
  auto& words = dialog.footer.add<Column>(0).grow_width(3);
  add_heading(words).set_line_limit(1);
  add_report(words);
}

void update_speeds(GameView& game, Dialog& dialog) {
  for (const int64_t speed : kSpeeds) {
    auto* const button = dialog.footer.find<Button>(speed_name(speed));
    // add_speeds leaves out a locked speed that no advertisement can unlock, so its button may be
    // absent.
    if (!button) continue;
    const bool is_chosen = game.replay.playback.get_speed() == speed;
    Phase8Art::decorate_button(*button, is_chosen);
    button->set_tooltip(PlayerText::resolve(
        is_chosen                     ? kAsBefore
        : can_have_speed(game, speed) ? TextFormat::fill(PlayerText::text(kFaster), {speed})
                                      : kWatchAd));
  }
}

// Where the platform has advertisements, the fastest speed is earned with one.
void add_speeds(GameView& game, Dialog& dialog) {
  for (const int64_t speed : kSpeeds) {
    const bool is_locked = !can_have_speed(game, speed);
    // Without an advertisement to earn it, a locked speed gets no button at all rather than a dead
    // one.
    if (is_locked && !PlatformAds::available("unlock_battle_speed")) continue;
    auto& group = dialog.footer.add<Column>(4).grow_width();
    group.set_name("BattleSpeedGroup" + std::to_string(speed));
    game.add_action(group, std::to_string(speed) + "×",
                    [&game, &dialog, speed] {
                      // Asked anew at each press instead of using is_locked, because the speed may
                      // have been earned since the dialog was built. A locked one leads to the
                      // offer and leaves the playback as it is.
                      if (!can_have_speed(game, speed)) return game.offer_speed();
                      game.replay.playback.toggle_speed(speed);
                      // Goes over both speeds, since choosing one also changes how the other has
                      // to look.
                      update_speeds(game, dialog);
                    })
        .set_name(speed_name(speed));
    if (!is_locked) continue;
    group.add(UiDesign::text(kAdHint, 24, UiDesign::MUTED))
        .set_text_align(Align::kCenter, Align::kCenter)
        .set_name("RewardedAdHint");
  }
  update_speeds(game, dialog);
}

}  // namespace

// Where the platform asks for no advertisement every speed is free, whatever the profile says.
// Otherwise AdRights decides from the balance and the cycle.
bool can_have_speed(const GameView& game, int64_t speed) {
  return !PlatformAds::speed_requires_ad() ||
         AdRights::speed_available(game.content.get_balance()["meta_cycle"], speed, game.cycle);
}

// The fight that the prince has got himself into.
void battle_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  // A fight that can't be replayed must not trap the player: the way on sends the command that
  // BattleReplay finds in the model. Returning here leaves the dialog without a field, so
  // show_battle passes it by.
  if (!game.replay.error.empty()) {
    dialog.add_text(kNotShown, UiDesign::BODY, UiDesign::RED);
    dialog.add_way_back(kMenu, [&game] { game.open_shell("main"); });
    dialog.add_way_on(kGoOn, [&game] { game.send(BattleReplay::way_out(game.model)); });
    return;
  }
  dialog.heading.hide();
  dialog.body.set_gap(6);
  // The cast is unchecked, so the body's parent has to be a Margins.
  static_cast<Margins&>(*dialog.body.parent_control()).set_margins({});  // all of it is in sight
  const Vec2 room = game.dialogs.stage()->size() - Vec2{96, 0};
  // The wide layout needs both a low and a wide window. A stage 1596 wide leaves exactly 1500,
  // which isn't enough; 1597 is.
  if (room.y < Layout::SIZE.y && room.x > kLeastWide) {
    add_wide_field(game, dialog, std::min(room.x, kMostWide));
  } else {
    add_upright_field(game, dialog);
  }
  game.add_action(dialog.footer, kMenu, [&game] { game.open_shell("main"); })
      .set_align(Align::kFill, Align::kStart);
  add_speeds(game, dialog);
  // Has to follow the layout, because it looks up the field and labels that were just added.
  show_battle(game);
}

// Brings what the dialog shows in line with the replay.
void show_battle(GameView& game) {
  const Dialog* const dialog = game.dialog();
  auto* const field = dialog ? dialog->body.find<BattleField>(kField) : nullptr;
  // Another dialog may be open by now, or none.
  if (!field) return;
  const Value snapshot = game.replay.playback.presentation_snapshot();
  field->show_snapshot(snapshot);
  // The upright layout keeps its labels in the body, the wide one in the footer. The label is used
  // without a further check, which holds because both layouts add both labels along with the
  // field.
  const auto write = [&](const char* name, const std::string& text) {
    auto* label = dialog->body.find<Label>(name);
    if (!label) label = dialog->footer.find<Label>(name);
    label->set_text(PlayerText::resolve(text));
  };
  write(kHeading, BattleWords::heading(game, snapshot));
  write(kReport, BattleWords::report(game, snapshot));
  show_health(game, game.replay.prince_health());
}

void animate_battle(GameView& game, const Value& visual_events, Control& above) {
  const Dialog* const dialog = game.dialog();
  auto* const field = dialog ? dialog->body.find<BattleField>(kField) : nullptr;
  if (field) field->animate_events(visual_events, above);
}
