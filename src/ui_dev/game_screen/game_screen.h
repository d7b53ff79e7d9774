#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/booking.h"
#include "core/task.h"
#include "engine/control/area.h"
#include "ui_dev/game_screen/due_page.h"
#include "ui_dev/game_screen/game_services.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/screen_shell.h"
#include "ui_dev/game_screen/web_contract.h"
#include "ui_dev/ui_motion.h"
#include "ui_dev/ui_second_tap.h"

class GameAudio;
class GamePreferences;

// The game, from the title to the end of a campaign. It draws the one page that is due, has the
// services carry out what the player presses, and shows what has come of it.
//
// One command is on its way at a time: from the press until the next page stands. Whatever is
// pressed meanwhile does nothing.
class GameScreen : public Chained<GameScreen>, public GameView {
 public:
  explicit GameScreen(std::unique_ptr<GameServices> services, ScreenState first = {});
  ~GameScreen() override;

  GameView& view() { return *this; }

  // Shows a run as a service has answered it.
  void show(const Value& shown, bool restart_replay = true);
  // Builds the page that is due.
  void redraw() override;

  void send(Command command) override;
  void when_idle(std::function<void()> call) override;
  void send_profile(std::string action, Value arguments) override;
  void refresh() override;
  void retry_profile() override;
  void watch_ad(std::string placement) override;
  void finish_ad() override;
  void offer_speed() override;
  void watch_speed_ad() override;
  void end_speed_offer(std::string outcome) override;
  void resume_battle() override;
  void save_settings() override;
  void leave_run() override;
  void reset_profile() override;
  void open_shell(const std::string& page) override;

 protected:
  void ready() override;

 private:
  using Follow = std::function<Task<>(Value answer)>;

  void follow_height();
  Task<> start_up();
  bool open_content();
  void await_start();
  void ask_to_play_temporarily(std::function<void()> play);
  void open_profile_again(bool session_only_confirmed);

  Task<> call_when_idle(std::function<void()> call);
  // Sends one command; `follow` shows what has come of it.
  Task<> pump(std::string label, Task<Value> command, Follow follow);
  static Task<Value> answered() { co_return Object{}; }  // where nobody has to be asked
  Task<Value> act(Command command);
  Task<Value> follow(Value answer);
  Task<> show_answer(Value answer);
  Task<Value> change_profile(std::string action, Value arguments);
  Task<Value> reopen_profile(bool session_only_confirmed);
  Task<> leave_settings(Value answer);
  Task<> show_ad(std::string placement);
  Task<Value> request_ad(std::string placement);
  Task<> open_speed_offer();
  Task<> show_speed_ad();
  Task<Value> request_speed();
  Task<Value> save_speed();
  Task<> close_speed_offer(std::string outcome);
  Task<> check_storage();
  Task<Value> put_run_aside();
  Task<Value> put_profile_aside();

  Task<> refresh(bool restart_replay, bool recover);
  Task<> refresh_run(bool restart_replay, bool recover);
  Task<bool> read_profile();
  Task<bool> finish_what_is_over();
  Task<Value> recover_battle(Value run);

  void build_ground(Ground ground);
  void show_dialog(const UiMotion::Surface& before);
  void move_in(const DuePage& page);
  void see_day(bool is_before_first);

  void run_replay(bool runs);
  void advance_replay();
  void animate_blows(const Value& visual_events);
  Task<> settle_battle();
  Task<Value> settle();

  std::unique_ptr<GameServices> services_;
  UiSecondTap& second_tap_;
  WebContract contract_;
  bool in_flight_ = false;
  bool has_content_ = false;
  bool has_started_ = false;
  Booking watchdog_;
  Booking pulse_;           // of the replay
  Weak<Control> dialog_;    // the paper that is shown
  std::string dialog_key_;  // "" without one
  std::string route_;       // the place that the page shows
};
