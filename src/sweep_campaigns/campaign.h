#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "play_text/played_game.h"
#include "sweep_campaigns/traveller.h"

// A new player with a temper and some luck, both by his number, who plays one run after the other.
// He looks for faults as he goes.
class Campaign {
 public:
  // What he has before his first run.
  struct Start {
    // From a day on, a prince who beats everybody wakes on that morning: so the careless too see
    // the later chapters.
    int64_t day;
    // How many levels earlier runs have raised each attribute of a prince who wakes on no such day.
    int64_t growth;
  };
  Campaign(const ContentDB& content, int64_t number, Start start = {0, 0});

  // Is called before each step, with the step.
  using Watcher = std::function<void(const PlayedGame& game, const Value& step)>;
  // Plays that many runs to their pay, or up to the first fault: what came of it, for a
  // `CampaignTally`.
  Value play(int64_t runs, const Watcher& watch = {});
  // The same, with a game that is broken off again and again. It must come to the same end.
  static Value play_interrupted(const ContentDB& content, int64_t number, Start start,
                                int64_t runs);

 private:
  Value begin();
  Value play_run(const Watcher& watch);
  void note_fault(Value& tally, const std::string& fault) const;
  bool break_off(const Value& step);
  Value ending() const;
  std::string take(const Value& step);
  std::string look_at_morning();
  void note_what_he_meets(const Value& step);
  void meet(const char* category, const Value& id);
  void meet_all(const char* category, const Value& ids);

  const ContentDB& content_;
  const int64_t number_;
  const Start start_;
  const Traveller::Temper temper_;
  PlayedGame game_;
  Traveller traveller_;
  Xoshiro128SS breaks_;  // when and where the game is broken off
  int64_t breaks_left_ = 0;
  int64_t steps_ = 0;
  int64_t steps_today_ = 0;
  Value mornings_ = Object{};  // of the run, by day
  Value met_ = Object{};
  Value lost_battles_ = Object{};  // their encounters, by id
  std::string last_battle_;
  std::string fault_;
};
