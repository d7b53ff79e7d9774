#pragma once

#include "core/value.h"
#include "engine/control/area.h"

class GameView;

// The painted map of a chapter. A sign on it names each place: pressed, it shows what there is at
// the place where the prince stands, or asks whether he wants to travel there.
class WorldMap : public Chained<WorldMap> {
 public:
  // Brings it in line with the run. It stays as it is where nothing has changed.
  void show_world(GameView& game);

 private:
  Value shown_;  // all that the signs depend on
};
