#pragma once

#include <string>
#include <vector>

#include "engine/control/box.h"
#include "ui_dev/game_screen/battle_card.h"

// Where a battle is fought, as a replay shows it: nine cells for each side, the two front rows next
// to each other. The enemies stand above, or to the right where the field is wide. It stands as
// long as the battle, and its cards change in place.
class BattleField : public Chained<BattleField, Column> {
 public:
  BattleField(const GameView& game, bool is_wide);

  // The place where the prince fights outside dungeons. The city's last pursuer waits at its gate,
  // wherever the prince has lain down.
  static std::string place_of(const GameView& game);

  void show_snapshot(const Value& snapshot);
  // Has the events of a step be seen: blows, arrows, and what they do to whom. What flies does so
  // on a layer above the field.
  void animate_events(const Value& visual_events, Control& above);

 private:
  struct Cell {
    const char* team;
    const char* row;
    const char* column;
    BattleCard* card;
  };

  void add_side(Control& side, const char* team, bool is_wide);
  BattleCard* card_of(const Value& instance_id) const;

  const GameView& game_;
  std::vector<Cell> cells_;
};
