#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The special rooms while the prince is in one: scales, wells, merchants, camps and the like. Each
// stands open as a menu in `room_resolution`, whose rows get new ids with every step, until he is
// done or leaves.
//
// A failure is {ok: false, error}, mostly with a code.
struct SpecialRoomMenu {
  // Whether the current room is such a room. For those who know treasures, every armoury is one.
  static bool handles(const Value& chapter, const Value& exploration);
  // Opens it: {ok, chapter1, exploration}.
  static Value begin(const ContentDB& content, RngService* rng, const Value& chapter,
                     const Value& exploration);
  // Writes the menu anew as things stand.
  static void refresh(const ContentDB& content, Value& chapter);
  // Takes a row: {ok, chapter1, exploration, battle_ready, menu_only, player_text}. After a step
  // that only leads through the menu there is nothing to tell.
  static Value choose(const ContentDB& content, const Value& chapter, const Value& exploration,
                      const std::string& option_id);
  // What the well says to that much gold.
  static std::string _well_feedback(int64_t invested);
};
