#include "ui_dev/game_screen/game_screen.h"

#include <utility>

#include "core/interaction_metrics.h"
#include "engine/control/stage.h"
#include "engine/window/window.h"
#include "platform/cloud_store.h"
#include "services/documents/chapter_context.h"
#include "services/saves/web_persistence_bridge.h"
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

// When the sand sings, as it does on the last evening of each week.
std::string outlook_of(int64_t day) {
  const int64_t left = (7 - day % 7) % 7;
  if (left > 1) return TextFormat::fill(PlayerText::text(kInDays), {left});
  return PlayerText::text(left == 1 ? kTomorrow : kTonight);
}

}  // namespace

GameScreen::GameScreen(std::unique_ptr<GameServices> services, ScreenState state)
    : services_(std::move(services)),
      shell_(add<ScreenShell>()),
      preferences_(add<GamePreferences>()),
      audio_(add<GameAudio>()),
      game_(std::make_unique<GameView>(services_->content(), preferences_, audio_, shell_.column,
                                       shell_.dialogs)) {
  cover();
  game_->state = std::move(state);
  connect_view();
}

GameScreen::~GameScreen() {
  end_tasks();
}

void GameScreen::connect_view() {
  GameView& game = *game_;
  game.redraw = [this] { render(); };
  game.click = [this] { audio_.click_player.play(); };
  game.open_shell = [this](const std::string& page) { open_shell(page); };
  game.send = [this](Command command) {
    const std::string label = command.name;
    start(pump(label, act(std::move(command)),
               [this](Value answer) { return show_answer(std::move(answer)); }));
  };
  game.send_profile = [this](std::string action, Value arguments) {
    constexpr char kConfirmed[] = "session_only_risk_confirmed";
    // A portal with a storage of its own keeps the saves, whatever the browser does.
    const bool is_kept = CloudStore::enabled() || WebPersistenceBridge::can_survive_restart();
    if (action == "start" && !is_kept && !arguments.flag(kConfirmed)) {
      arguments.set(kConfirmed, true);
      ask_to_play_temporarily([this, arguments] { game_->send_profile("start", arguments); });
      return;
    }
    const bool recovers = action == "ad_callback";
    start(pump(action, change_profile(action, std::move(arguments)),
               [this, recovers](const Value&) { return refresh(true, recovers); }));
  };
  game.refresh = [this] {
    start(pump("refresh", answered(), [this](const Value&) { return refresh(true, true); }));
  };
  game.watch_ad = [this](const std::string& placement) { start(watch_ad(placement)); };
  game.finish_ad = [this] { finish_ad(); };
  game.offer_speed = [this] { start(offer_speed()); };
  game.watch_speed_ad = [this] { start(watch_speed_ad()); };
  game.end_speed_offer = [this](std::string outcome) {
    start(end_speed_offer(std::move(outcome)));
  };
  game.resume_battle = [this] { resume_battle(); };
  game.save_settings = [this] {
    start(pump("settings", preferences_.save_preferences(game_->state.settings_draft),
               [this](Value answer) { return leave_settings(std::move(answer)); }));
  };
  game.leave_run = [this] {
    start(pump("leave", leave_run(), [this](const Value&) { return refresh(true, false); }));
  };
  game.reset_profile = [this] {
    start(pump("reset", reset_profile(), [this](const Value&) { return refresh(true, false); }));
  };
  game.retry_profile = [this] { open_profile_again(false); };
}

void GameScreen::ready() {
  InteractionMetrics::install();
  window().set_title(PlayerText::resolve(kName));
  preferences_.load_preferences();
  if (PlatformAds::instance) {
    PlatformAds::instance->availability_changed.connect(this, [this] {
      if (has_started_ && !in_flight_) render();  // what is offered for them comes or goes
    });
  }
  // A press can open a panel over the page, and a finger or the wheel move what stands on it.
  stage()->pictured.connect(this, [this] { contract_.publish_controls(*this); });
  start(start_up());
}

void GameScreen::show(const Value& model, bool restart_replay) {
  game_->model = model;
  if (game_->replay.sync(model, restart_replay)) {
    audio_.begin_playback(game_->replay.battle_id);
  }
  run_replay(game_->replay.loaded);
  render();
}

void GameScreen::render() {
  UiMotion::finish_boot(*this);
  GameView& game = *game_;
  if (const Dialog* const old = game.dialog(); old && !old->is_question) {
    game.state.scroll_places[old->key] = old->scroll.offset();
  }
  const auto before = UiMotion::capture_surface(shell_.dialogs, dialog_.get(), dialog_key_);
  shell_.dialogs.set_hits(Hits::kIgnore);
  game.begin_page();
  game.characters_per_second =
      UiMotion::reduced_motion ? 0
                               : GamePreferences::text_characters_per_second(preferences_.values);

  const DuePage& page = DuePage::of(game);
  ScreenState& state = game.state;
  if (page.ground == Ground::kTitle) state.shell_page = "main";  // also where there is no game
  PlatformAds::update_h5_context(game.model);
  PlatformAds::gameplay(state.shell_page.empty() && game.lifecycle() == "active_run" &&
                        !state.speed_offer && state.ad_request.empty());
  build_ground(page.ground);
  if (page.build) page.build(game);
  show_dialog(before);
  move_in(page);
  audio_.sync_context(game.state.shell_page, game.model, game.replay.loaded, dialog_key_,
                      game.cycle);
  contract_.publish(game, dialog_key_, services_->checkpoint());
  contract_.publish_controls(*this, true);
}

void GameScreen::build_ground(Ground ground) {
  shell_.show_ground(ground);
  if (ground == Ground::kJourney) main_page(*game_);
  if (ground == Ground::kProfile) {
    shell_.column.add(UiDesign::text(kBetweenDays, 52, UiDesign::GOLD));
  }
}

// Brings the new dialog onto the screen in place of the old one.
void GameScreen::show_dialog(const UiMotion::Surface& before) {
  Dialog* const dialog = game_->dialog();
  const std::string key = dialog ? dialog->key : "";
  const bool fights = game_->replay.loaded && !game_->state.speed_offer;
  const bool fits = dialog && !dialog->keeps_height && !fights;
  if (dialog && !fights) dialog->use_free_room();
  Control* const panel =
      UiMotion::finish_surface(shell_.dialogs, before, dialog ? &dialog->panel : nullptr, key,
                               !fights || key != dialog_key_);
  dialog_ = panel;
  dialog_key_ = key;
  if (fits) Dialog::fit(*panel);
}

// Lets a night pass where a new day has begun since the last page.
void GameScreen::see_day(bool is_before_first) {
  const int64_t day = is_before_first ? 0 : game_->chapter().integer("day");
  const int64_t before = std::exchange(game_->state.shown_day, day);
  if (before < 0 || day != before + 1 || UiMotion::reduced_motion) return;
  add<UiNightfall>(PlayerText::resolve(TextFormat::fill(PlayerText::text(kDay), {day})),
                   PlayerText::resolve(outlook_of(day)));
}

// Has a new place appear, and turns the page to a new scene.
void GameScreen::move_in(const DuePage& page) {
  const std::string route = route_of(*game_, page);
  if (route != route_ && !game_->replay.loaded) UiMotion::present(shell_.column, false);
  route_ = route;
  if (page.ground == Ground::kJourney) see_day(page.build == intro_dialog);
  const std::string scene = scene_of(*game_, page);
  if (note<std::string>("major_scene") != scene) shell_.scroll.set_offset(0);
  UiMotion::turn_scene(*this, scene);
}
