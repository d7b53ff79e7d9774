#pragma once

#include <string>

#include "core/value.h"

class GameView;

// What the player reads about places, and about what he can do there.
struct PlaceWords {
  // Somebody or something at a place, by the name that it is shown under.
  static std::string about(const GameView& game, const std::string& name);
  // Why something can't be done now, from the codes that the services give.
  static std::string reasons(const Value& codes);
  // The same without what more time or gold would mend.
  static std::string lasting_reasons(const Value& codes);
  // All that is in the way. More time or gold is not, where only tomorrow would help, or where the
  // prince already has what he would pay for.
  static std::string present_reasons(const Value& codes);
  // Why the prince can't go in there now, or from which day on he can.
  static std::string no_way_in(const GameView& game, const Value& entry);
  // What taking something costs, a line for each kind; "" where it is free.
  static std::string costs(const Value& option);
  // The same for somebody who would see the evening at once if he took it.
  static std::string costs(const GameView& game, const Value& option);
  // What is missing to pay that; "" where there is enough.
  static std::string shortage(const GameView& game, const Value& option);
  // What it means on an expedition, or at the way into one, to spend the day's last time on
  // something; "" where some is left.
  static std::string last_time(const GameView& game, const Value& option);
  // The same anywhere else, where the evening comes at once.
  static std::string last_time_outside(const GameView& game, const Value& option);
  static bool takes_last_time(const GameView& game, const Value& option);
  // Whether a pursuer comes this evening.
  static bool is_last_evening(const GameView& game);
  // Who would stand beside the prince in its fight, who is too badly hurt for it, and what comes
  // after it where that isn't the last.
  static std::string company_tonight(const GameView& game);
  // That there will be a fight, and against whom.
  static std::string fight(const GameView& game, const std::string& encounter_id);
  // What the prince is tested by, and how hard; "" where nothing is tested.
  static std::string check(const Value& option);
  // The price of an answer and what comes of it, in one line where it is short.
  static std::string with_outlook(const Value& price, const std::string& outlook);
};
