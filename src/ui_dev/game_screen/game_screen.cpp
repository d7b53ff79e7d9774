#include "ui_dev/game_screen/game_screen.h"

#include <algorithm>
#include <utility>

#include "core/interaction_metrics.h"
#include "core/is.h"
#include "engine/control/stage.h"
#include "engine/window/layout.h"
#include "engine/window/window.h"
#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/settings/game_preferences.h"
#include "ui_dev/ui_nightfall.h"

namespace {

constexpr char kName[] = "text_code_ui_phase7_ui_c0172d7d6c48";
constexpr char kBetweenDays[] = "text_code_ui_phase7_ui_4fe4b26addfc";
constexpr char kDay[] = "text_code_ui_main_page_bd62a4c98de6";
constexpr char kTonight[] = "text_code_ui_game_screen_679ea902075d";
constexpr char kTomorrow[] = "text_code_ui_game_screen_9f45210709b5";
constexpr char kInDays[] = "text_code_ui_game_screen_f5db59b87b74";

// What a page shows: when it changes, the page appears anew.
std::string route_of(const GameView& game, const DuePage& page) {
  if (page.ground == Ground::kTitle || page.ground == Ground::kMenu) {
    return std::string("shell/") + page.name;
  }
  if (page.ground == Ground::kProfile) return "meta/" + game.lifecycle();
  const Value expedition = game.expedition();
  return TextFormat::fill("%s/%s/%d",
                          {game.chapter().text("location_id"), expedition.text("exploration_id"),
                           expedition.integer("current_floor")});
}

// The larger scene around it: when that changes, a page is turned.
std::string scene_of(const GameView& game, const DuePage& page) {
  if (page.ground == Ground::kTitle || page.ground == Ground::kMenu) return "menu";
  if (page.ground == Ground::kProfile) return "meta/" + game.lifecycle();
  const Value expedition = game.expedition();
  if (!expedition.is_object()) {
    return TextFormat::fill("world/%d", {ChapterContext::chapter_for_state(game.chapter())});
  }
  return TextFormat::fill("exploration/%s/%d",
                          {expedition.text("exploration_id"), expedition.integer("current_floor")});
}

// Whether no journey has begun. Behind one, all pages of the profile come after a last evening.
bool is_between_journeys(const GameView& game) {
  return game.cycle.empty() ||
         Is::one_of(game.cycle["lifecycle"], {"meta_ready", "start_draft", "activating"});
}

// How many days are left until the sand sings, as it does on the last evening of each week.
int64_t days_left(int64_t day) {
  return (7 - day % 7) % 7;
}

std::string outlook_of(int64_t day) {
  const int64_t left = days_left(day);
  if (left > 1) return TextFormat::fill(PlayerText::text(kInDays), {left});
  return PlayerText::text(left == 1 ? kTomorrow : kTonight);
}

}  // namespace

// The braces have the layers made one after the other: the settings before what they change.
GameScreen::GameScreen(std::unique_ptr<GameServices> services, ScreenState first)
    : GameView{services->content(), add<ScreenShell>(), add<GamePreferences>(), add<GameAudio>()},
      services_(std::move(services)),
      second_tap_(add<UiSecondTap>()) {
  cover();
  state = std::move(first);
}

GameScreen::~GameScreen() {
  end_tasks();
}

void GameScreen::ready() {
  InteractionMetrics::install();
  window().set_title(PlayerText::resolve(kName));
  preferences.load_preferences();
  if (PlatformAds::instance) {
    PlatformAds::instance->availability_changed.connect(this, [this] {
      if (has_started_ && !in_flight_) redraw();  // what is offered for them comes or goes
    });
  }
  // A press can open a panel over the page, and a finger or the wheel move what stands on it.
  stage()->pictured.connect(this, [this] { contract_.publish_controls(*this); });
  follow_height();
  start(start_up());
}

// What a page has room for differs in a low window, as when a phone is turned.
void GameScreen::follow_height() {
  stage()->resized.connect(this, [this, before = stage()->size().y]() mutable {
    const float height = stage()->size().y;
    const bool is_low = std::min(height, before) < Layout::SIZE.y;
    if (std::exchange(before, height) == height || !is_low) return;
    if (has_started_ && !in_flight_) redraw();
  });
}

void GameScreen::show(const Value& shown, bool restart_replay) {
  model = shown;
  if (replay.sync(model, restart_replay)) {
    audio.begin_playback(replay.battle_id);
  }
  run_replay(replay.loaded);
  redraw();
}

void GameScreen::redraw() {
  UiMotion::finish_boot(*this);
  shell.note_focus();
  if (const Dialog* const old = dialog(); old && !old->is_question) {
    state.scroll_places[old->key] = old->scroll.offset();
  }
  const auto before = UiMotion::capture_surface(shell.dialogs, dialog_.get(), dialog_key_);
  shell.dialogs.set_hits(Hits::kIgnore);
  begin_page();
  characters_per_second = UiMotion::reduced_motion
                              ? 0
                              : GamePreferences::text_characters_per_second(preferences.values);

  const DuePage& page = DuePage::of(*this);
  if (page.ground == Ground::kTitle) state.shell_page = "main";  // also where there is no game
  PlatformAds::update_h5_context(model);
  PlatformAds::gameplay(state.shell_page.empty() && lifecycle() == "active_run" &&
                        !state.speed_offer && state.ad_request.empty());
  build_ground(page.ground);
  if (page.build) page.build(*this);
  show_dialog(before);
  move_in(page);
  shell.return_focus();
  second_tap_.expect_strays();
  audio.sync_context(state.shell_page, model, replay.loaded, dialog_key_, cycle);
  contract_.publish(*this, dialog_key_, services_->checkpoint());
  contract_.publish_controls(*this, true);
}

void GameScreen::build_ground(Ground ground) {
  shell.show_ground(ground, ground == Ground::kProfile && !is_between_journeys(*this));
  if (ground == Ground::kJourney) main_page(*this);
  if (ground == Ground::kProfile) {
    shell.column.add(UiDesign::text(kBetweenDays, 52, UiDesign::GOLD));
  }
}

// Brings the new dialog onto the screen in place of the old one.
void GameScreen::show_dialog(const UiMotion::Surface& before) {
  Dialog* const dialog = this->dialog();
  const std::string key = dialog ? dialog->key : "";
  const bool fights = replay.loaded && !state.speed_offer;
  const bool fits = dialog && !dialog->keeps_height && !fights;
  if (dialog && !fights) dialog->use_free_room();
  Control* const panel = UiMotion::finish_surface(
      shell.dialogs, before, dialog ? &dialog->panel : nullptr, key, !fights || key != dialog_key_);
  dialog_ = panel;
  dialog_key_ = key;
  if (fits) Dialog::fit(*panel);
}

// Lets a night pass where a new day has begun since the last page.
void GameScreen::see_day(bool is_before_first) {
  const int64_t day = is_before_first ? 0 : chapter().integer("day");
  const int64_t before = std::exchange(state.shown_day, day);
  if (before < 0 || day != before + 1 || UiMotion::reduced_motion) return;
  add<UiNightfall>(PlayerText::resolve(TextFormat::fill(PlayerText::text(kDay), {day})),
                   PlayerText::resolve(outlook_of(day)), days_left(day));
}

// Has a new place appear, and turns the page to a new scene.
void GameScreen::move_in(const DuePage& page) {
  const std::string route = route_of(*this, page);
  if (route != route_ && !replay.loaded) UiMotion::present(shell.column, false);
  route_ = route;
  if (page.ground == Ground::kJourney) see_day(page.build == intro_dialog);
  const std::string scene = scene_of(*this, page);
  if (note<std::string>("major_scene") != scene) shell.scroll.set_offset(0);
  UiMotion::turn_scene(*this, scene);
}
