#pragma once

#include <map>
#include <string>

#include "core/value.h"
#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/panel.h"
#include "ui_dev/art/stamina_shade.h"

class ContentDB;
class FloorRoutes;

// A floor of a dungeon: its rooms as cards on a painting of the place, and the ways between them.
// Only what the prince has seen is there, and a red frame stands where he is. The cards never move,
// however much of the floor comes to light.
//
//   auto& map = game.add_map<Phase8FloorMap>();
//   map.room_selected.connect([](const std::string& room_id, bool current) { … });
//   map.configure(content, exploration, busy);  // now, and whenever something has changed
class Phase8FloorMap : public Chained<Phase8FloorMap> {
 public:
  static constexpr Vec2 MAP_SIZE{984, 1000};
  static constexpr Vec2 CARD_SIZE{220, 120};
  static constexpr Vec2 INSET{26, 54};  // from the edge to the outermost cards

  using Places = std::map<std::string, Vec2>;  // the middle of each room's card

  Signal<std::string, bool> room_selected;  // and whether the prince is there

  void configure(const ContentDB& content, const Value& exploration, bool busy);

  // What is shown: {nodes: [{id, name, current, visited, cleared, enabled}], edges: [{from, to,
  // walked}]}.
  static Value project(const ContentDB& content, const Value& exploration);
  // Where all rooms of a floor lie, the hidden ones too. Only the graph decides, so a floor always
  // looks the same.
  static Places layout(const Value& graph);

  Value projection;

 private:
  struct Room {
    Button* card;
    Label* name;
    Label* state;
    bool current = false;
    int look = -1;  // what its colours were made for
  };

  void build(const Value& exploration);
  void update_rooms(bool busy, bool animate);
  Room add_room(const Value& node, bool animate);
  static void update_room(Room& room, const Value& node, bool busy);
  void move_marker(Vec2 place, bool animate);

  std::string floor_key_;
  Places places_;
  std::map<std::string, Room> rooms_;
  FloorRoutes* routes_ = nullptr;
  StaminaShade* shade_ = nullptr;
  Panel* marker_ = nullptr;
  std::string marker_room_;
  Animation marker_way_;
};
