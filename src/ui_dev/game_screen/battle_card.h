#pragma once

#include <memory>
#include <string>

#include "core/value.h"
#include "engine/control/area.h"
#include "engine/control/label.h"
#include "engine/control/panel.h"
#include "engine/control/picture_view.h"
#include "engine/control/progress_bar.h"

class GameView;

// A cell of a battle's field: its ground, and whoever stands on it.
class BattleCard : public Chained<BattleCard> {
 public:
  explicit BattleCard(std::shared_ptr<Picture> ground);

  // Shows a unit as a replay tells of it; an empty one is the bare ground.
  void show_unit(const GameView& game, const Value& unit, bool acts);
  std::string instance_id() const { return unit_.text("instance_id"); }
  const Value& unit() const { return unit_; }

 private:
  void place(const GameView& game);
  void update(const GameView& game);

  PictureView& ground_;
  Area& figure_;  // all that is gone with the unit
  Panel& frame_;

  Value unit_ = Object{};
  bool acts_ = false;
  Control* mark_ = nullptr;  // of whoever acts
  Control* art_ = nullptr;
  ProgressBar* health_bar_ = nullptr;
  ProgressBar* action_bar_ = nullptr;
  Label* name_ = nullptr;
  Label* health_ = nullptr;
  Label* condition_ = nullptr;
  Label* intent_ = nullptr;
};
