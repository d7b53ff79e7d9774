#pragma once

#include <string>

#include "core/value.h"

// The battlefield as a replay shows it: a view of every unit, which the battle's events change one
// by one. Events do not tell everything, so at the end the saved final state takes the views'
// place.
class BattleScene {
 public:
  BattleScene() = default;
  // The moment before the first event of a resolved battle.
  explicit BattleScene(const Value& record);

  void apply(const Value& event);
  // Shows how the battle ended; its result speaks where the final state is silent.
  void show_end();

  // {active_unit_id, current_skill_id, current_target_ids, result, winner, formations, units}, the
  // units ordered by id.
  Value snapshot() const;
  // The view of one unit; null when there is none.
  Value unit(const std::string& id) const { return units_[id]; }
  // What the battle's input knows of a unit, also of one that joined later; null when nothing.
  Value unit_in_input(const std::string& id) const;

 private:
  void let_time_pass();
  // Shows who does what to whom, until his action ends.
  void begin_skill(const Value& event);
  void end_action();
  // Adds a unit that was summoned or has come as a reinforcement.
  void enter(const Value& event);
  // Who stands where: team to row to column to unit.
  Value formations() const;
  // What the input knows of a unit that comes when a boss enters a new phase.
  Value reinforcement(const std::string& id) const;
  // How a unit stands when the battle is over; null for one that the final state doesn't know.
  Value at_the_end(const std::string& id) const;

  Value input_ = Object{};
  Value final_state_ = Object{};
  Value final_result_ = Object{};
  Value starting_units_ = Object{};
  Value units_ = Object{};  // views by id, in the order in which the units came
  Value active_unit_id_ = "";
  Value current_skill_id_ = "";
  Value current_target_ids_ = Value::array();
  Value result_ = "in_progress";
  Value winner_ = "";
};
