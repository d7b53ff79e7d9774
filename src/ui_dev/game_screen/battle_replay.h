#pragma once

#include <string>

#include "services/battles/action_bars.h"
#include "services/battles/battle_playback_model.h"
#include "ui_dev/game_screen/command.h"

// The battle that the player watches: it was fought when he pressed the button, and is shown event
// by event. Which battle waits to be seen, and what settles it, follows from the run.
struct BattleReplay {
  BattlePlaybackModel playback;
  ActionBars action_bars;
  bool loaded = false;
  std::string battle_id;            // of the one that is loaded
  std::string error;                // why it can't be shown
  bool settling = false;            // it was shown to its end
  Value feedback = Value::array();  // the last three events that mean something to the player

  // Whether there is a battle to look at, if only to tell that it can't be shown.
  bool is_shown() const { return loaded || !error.empty(); }

  // Takes up the battle that the run waits with, or drops the old one. A replay that already runs
  // goes on where it is, unless it is to start anew. Tells whether one begins.
  bool sync(const Value& model, bool restart);
  void drop();
  int64_t prince_health() const;
  // Notes what a step has shown.
  void remember(const Value& visual_events);

  // Whether a fight outside of a dungeon waits to be fought or seen.
  static bool is_pending_in_world(const Value& run);
  // The command that gives the run what the battle has brought.
  static Command settlement(const Value& model);
  // The command that gets the run out of a battle that can't be shown.
  static Command way_out(const Value& model);
};
