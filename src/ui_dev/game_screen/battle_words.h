#pragma once

#include <string>

#include "core/value.h"

class GameView;

// What is said about a battle while the player looks on.
struct BattleWords {
  // Who does what just now.
  static std::string heading(const GameView& game, const Value& snapshot);
  // The last two things that have happened.
  static std::string report(const GameView& game, const Value& snapshot);
  // What ails or protects a fighter, in a few words.
  static std::string condition(const Value& unit);
  // All about a fighter, for whoever points at him.
  static std::string about(const GameView& game, const Value& unit);
  // What flies up over whoever an event befalls; "" for most events.
  static std::string caption(const Value& event, const Value& target);

  static std::string skill(const GameView& game, const std::string& skill_id);
};
