#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/text_format.h"
#include "engine/control/area.h"
#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/progress_bar.h"
#include "ui_dev/game_screen/battle_replay.h"
#include "ui_dev/game_screen/command.h"
#include "ui_dev/game_screen/dialog.h"
#include "ui_dev/game_screen/screen_state.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_narrative_text.h"

class ContentDB;
class GameAudio;
class GamePreferences;
class ScreenShell;

// What every page and dialog gets: the game as it stands, what a press can do, and the controls
// that all pages are made of. It is the `GameScreen` itself and outlives them, so their buttons may
// hold on to it.
//
//   void next_day_dialog(GameView& game) {
//     Dialog& dialog = game.open_dialog(kTitle);
//     dialog.add_speech(kQuestion);
//     dialog.add_way_back(kBack, [&game] { game.turn_to(""); });
//     dialog.add_way_on(kSleep, [&game] {
//       game.state.page.clear();
//       game.send({"Chapter1Service.next_day"});
//     });
//   }
class GameView {
 public:
  GameView(const ContentDB& content, ScreenShell& shell, GamePreferences& preferences,
           GameAudio& audio);
  virtual ~GameView() = default;
  GameView(const GameView&) = delete;

  const ContentDB& content;
  GamePreferences& preferences;
  GameAudio& audio;
  // The run as a service has answered it last: {document, chapter1, entries, exploration,
  // graph_model}. Empty before there is one.
  Value model = Object{};
  // The profile's cycle; empty until it was read.
  Value cycle = Object{};
  BattleReplay replay;
  // What a page changes before it has itself drawn anew.
  ScreenState state;
  // A service is at work: what is built meanwhile can't be pressed.
  bool busy = false;

  Value run() const { return model["document"]; }
  Value chapter() const { return model["chapter1"]; }
  Value expedition() const { return model["exploration"]; }
  bool in_expedition() const { return expedition().is_object(); }
  std::string lifecycle() const { return cycle.text("lifecycle"); }

  // Has a service do something; its answer decides what is shown next. Nothing happens while
  // another command is on its way.
  virtual void send(Command command) = 0;
  // Calls once no command is on its way, at once where there is none.
  virtual void when_idle(std::function<void()> call) = 0;
  // Sends a command of the profile, by its action and what that takes.
  virtual void send_profile(std::string action, Value arguments) = 0;
  // Takes a fresh look at the run, and at the profile after something went wrong with it.
  virtual void refresh() = 0;
  virtual void retry_profile() = 0;
  // Shows an advertisement for a reward, and gives the profile the outcome.
  virtual void watch_ad(std::string placement) = 0;
  virtual void finish_ad() = 0;
  // The same for the fastest speed of battles, in the middle of one. With an outcome the offer
  // ends; the battle then goes on, at once if the player only wants to go back to it.
  virtual void offer_speed() = 0;
  virtual void watch_speed_ad() = 0;
  virtual void end_speed_offer(std::string outcome) = 0;
  virtual void resume_battle() = 0;
  // Keeps the settings as the player has changed them.
  virtual void save_settings() = 0;
  // Gives up a journey, or all of them, that can't be read any more.
  virtual void leave_run() = 0;
  virtual void reset_profile() = 0;
  // Draws everything anew after a change of `state`.
  virtual void redraw() = 0;
  // Goes between the game and the pages in front of it.
  virtual void open_shell(const std::string& shell_page) = 0;
  // Shows another of the game's own pages.
  void turn_to(const std::string& page) {
    state.page = page;
    redraw();
  }

  // Opens the one dialog that lies over the page. Two with the same key are the same dialog, which
  // keeps its frame and its scroll place while its content changes; without one the title is it.
  Dialog& open_dialog(const std::string& title, const std::string& key = "");
  // The same for somebody who speaks, with his portrait.
  Dialog& open_person(const std::string& speaker_id, const std::string& display_name = "");
  Dialog* dialog() const { return dialog_.get(); }

  // Adds a button. While the dialog's text is still appearing, a press only shows the rest of it,
  // unless the button has the note "confirm_while_revealing".
  Button& add_action(Control& parent, const std::string& caption, std::function<void()> call,
                     bool enabled = true);
  // Adds a tall button with a title and a line about it.
  Button& add_card(Control& parent, const std::string& title, const std::string& detail,
                   std::function<void()> call, bool enabled = true, const std::string& badge = "");
  // Adds a text that appears letter by letter.
  UiNarrativeText& add_speech(Control& parent, const std::string& text);
  // Has presses first show the rest of a text that somebody else has made.
  void follow_speech(UiNarrativeText& speech) { speech_ = &speech; }
  // Adds a thin bar that shows how much of something is there.
  static ProgressBar& add_bar(Control& parent, int64_t value, int64_t most, const Color& fill);

  // Adds the page's map: the one of the page before if it was of the same kind, so that it goes on
  // where it was, or a new one.
  template <class Map>
  Map& add_map() {
    std::unique_ptr<Node> kept = std::move(old_map_);
    auto* map = dynamic_cast<Map*>(kept.get());
    if (map) {
      kept.release();
      column.add(std::unique_ptr<Map>(map));
    } else {
      map = &column.add<Map>();
    }
    map_ = map;
    return *map;
  }

  // What the prince is worth with all that he has; see RuntimeBuildResolver::resolve_prince().
  const Value& prince_build() const;
  // The name that the player knows of a definition, also of none and of a plain attack.
  std::string name_of(const std::string& category, const std::string& id) const;
  // What one sees of a thing, and what it does, line by line. Upgrades do more on higher levels,
  // skills what they would do for the prince as he is, and equipment what its instance does. Whole
  // shares stand there without a needless ".0". What is on offer, OfferWords tells.
  std::string story_of(const std::string& category, const std::string& id) const;
  std::string description_of(const std::string& category, const std::string& id, int64_t level = 1,
                             const Value& piece = Object{}) const;

  ScreenShell& shell;
  // The page under the dialogs, and where these lie.
  Column& column;
  Area& dialogs;
  double characters_per_second = 36;  // of texts that appear

  // Clears the page and forgets dialog and text, before everything is built anew.
  void begin_page();

 private:
  bool finish_speech(const Button& button) const;

  std::unique_ptr<Dialog> dialog_;
  Weak<Node> map_;
  std::unique_ptr<Node> old_map_;  // of the page before
  mutable Value build_of_;         // the chapter for which the build was worked out
  mutable Value build_;
  Weak<UiNarrativeText> speech_;
};
