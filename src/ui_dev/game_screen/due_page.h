#pragma once

class GameView;

// What lies under a dialog, or is the page itself.
enum class Ground {
  kTitle,    // the painted one
  kMenu,     // the night
  kProfile,  // the night too, between the days of a journey and between journeys
  kJourney,  // the map with the prince above it
};

// A page or dialog of the game.
struct DuePage {
  const char* name;
  Ground ground;
  bool (*is_due)(const GameView& game);  // none: see the table
  void (*build)(GameView& game);         // none: the ground is all there is

  // The one to show now: the first in the table that is due. It follows from the run, the profile
  // and the screen's own state.
  static const DuePage& of(const GameView& game);
};

// Whether the rewards of a chapter's last battle are being chosen.
bool has_milestone_rewards(const GameView& game);
// Whether a chapter's last fight is decided, but still to be seen to its end.
bool has_last_fight(const GameView& game);
// Whether there is a run to be shown, and nothing of the profile before it.
bool shows_run(const GameView& game);
