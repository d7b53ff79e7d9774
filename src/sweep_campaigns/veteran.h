#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/value.h"
#include "play_text/played_game.h"
#include "sweep_campaigns/delver.h"

// A player who knows the game, with luck of his own. What he goes through, he tells as a tally for
// a `DangerTable`.
class Veteran {
 public:
  // Plays some journeys, one after the other, and grows between them. The number of the player
  // tells how he fights, too.
  static Value play(const ContentDB& content, int64_t number, int64_t journeys);
  // Takes up somebody's run and plays it, with other dice, to the end of the evening on which the
  // next pursuer comes.
  static Value take_up(const ContentDB& content, int64_t number, const Value& run);

 private:
  Veteran(const ContentDB& content, int64_t number, std::string_view way);

  void play_journey();
  void take_step();
  void note_battle(const Value& chapter_before);
  void note_end();
  void note_fault(const std::string& fault);
  void add(const Value& counts);
  bool is_at_fault() const { return tally_.has("faults"); }
  bool is_first_journey() const { return !tally_.has("ways"); }

  const int64_t number_;
  const std::string_view way_;
  PlayedGame game_;
  Delver delver_;
  int64_t steps_ = 0;  // of the journey
  std::string last_battle_;
  Value won_cycles_ = Value::array();
  Value tally_ = Object{};
};
