#pragma once

#include <functional>
#include <string>

#include "core/value.h"
#include "engine/control/button.h"
#include "engine/control/grid.h"

class GameView;

// A skill, an artifact, an upgrade or a piece of equipment as a tile with its picture and name.
// Pressed, it tells about the thing, and offers to do something with it if there is an action. What
// can be chosen says at once what it does.
//
//   Grid& tiles = ContentTile::add_grid(dialog.body);
//   ContentTile{"artifacts", id, kPending}.add_to(game, tiles);
struct ContentTile {
  std::string category;
  std::string id;
  std::string state = "";  // stands above the description
  std::string action_text = "";
  std::function<void()> action = {};
  int64_t level = 0;         // of an upgrade; 0 is the one that the prince has
  Value instance = nullptr;  // of a piece of equipment
  std::string price = "";    // of what is for sale
  std::string heading = "";  // stands on the tile in place of its title
  bool is_his = false;       // what the prince would give away

  // Two columns as wide as the parent.
  static Grid& add_grid(Control& parent);
  // The same for what one is to choose from: of three, the last stands in the middle.
  static Grid& add_choices(Control& parent);

  // A tile that looks the same, for whatever has a name and a picture.
  static Button& add_named(GameView& game, Control& grid, const std::string& id,
                           const std::string& title, std::function<void()> call,
                           const std::string& about = "");

  Button& add_to(GameView& game, Control& grid, bool enabled = true) const;
  void show(GameView& game) const;
  // What stands on the tile: artifacts say how rare they are.
  std::string title(const GameView& game) const;
  // What the thing does, or would do for the prince where he can choose it.
  std::string effects(const GameView& game) const;
  bool is_offered() const { return !action_text.empty() || !price.empty(); }
};
