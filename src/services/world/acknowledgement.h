#pragma once

#include <string>

#include "core/value.h"

// What the player has seen.
struct Acknowledgement {
  // Puts the receipt away that waits, and tells where the screen goes from there: {ok,
  // continuation, return_npc}, or {ok} for one that was put away before. `leave_dialogue`: the
  // player has had enough of the person who told him.
  static Value acknowledge_result(Value& run, const std::string& receipt_id, bool leave_dialogue);
};
