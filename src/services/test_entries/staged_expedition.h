#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// An expedition that a test's moment takes place on.
//
//   StagedExpedition trip(content, run, "exploration/seven-ui/0001", dungeon_id);
//   if (!trip.make_floor(1)) return;
//   trip.stand_in(trip.state.text("exit_node_id"));
//   trip.put_into(run);
class StagedExpedition {
 public:
  // The id of the wilderness makes it no dungeon. The streams begin anew with the seed.
  StagedExpedition(const ContentDB& content, const Value& run, const std::string& id,
                   const std::string& dungeon_id, const std::string& seed);

  // Makes a floor and lets the prince stand at its entry. Errors go to the log.
  bool make_floor(int64_t floor);
  // Puts onto a new floor what its graph doesn't know; not every floor has a hidden room. Also for
  // expeditions that began in the game.
  static Value furnish(const ContentDB& content, RngService& rng, const Value& chapter,
                       Value& exploration);
  // Has him be in a room, with all others behind him.
  void stand_in(const std::string& room_id);
  // Enters the current room, as if he had just come.
  bool enter_room(Value& run);
  void put_into(Value& run);

  Value state;
  RngService rng;

 private:
  const ContentDB& content_;
};
