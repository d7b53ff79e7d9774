#pragma once

#include <string>
#include <vector>

#include "core/task.h"
#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/panel.h"
#include "services/battles/battle_playback_model.h"
#include "services/content/content_db.h"

// Replays a battle of the laboratory, event by event, and tells what anybody in it was worth.
//
//   auto view = std::make_unique<LabPlaybackView>(content);
//   if (view->open(record).flag("ok")) add(std::move(view)).cover();
class LabPlaybackView : public Chained<LabPlaybackView, Panel> {
 public:
  explicit LabPlaybackView(const ContentDB& content);

  // {ok}, or why the record can't be shown; then there is nothing to see.
  Value open(const Value& record);

  Signal<> closed;  // by the developer; the view goes by itself

 protected:
  void ready() override;

 private:
  // A place in a formation.
  struct Cell {
    std::string team;
    std::string row;
    std::string column;
    Button* card;
    Value shown;  // who stands there, and whether he acts
  };

  void build();
  void add_side(Control& field, const char* team);
  void add_controls(Control& column);
  void add_speed(Control& row, int64_t speed);
  void pause(bool paused);

  Task<> play();
  void step();
  std::string told(const Value& event) const;
  void show(const Value& snapshot);
  void draw_unit(Cell& cell, const Value& unit, bool acts);
  void show_details(const std::string& instance_id);

  std::string unit_name(const std::string& instance_id) const;
  std::string skill_name(const std::string& id) const;

  const ContentDB& content_;
  BattlePlaybackModel model_;
  Value record_;
  std::vector<Cell> cells_;
  Label* caption_ = nullptr;
  Label* feed_ = nullptr;
  Button* pause_ = nullptr;
};
