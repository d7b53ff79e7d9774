#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What the player has seen.
struct Acknowledgement {
  // Puts the receipt away that waits, and tells where the screen goes from there: {ok,
  // continuation, return_npc}, or {ok} for one that was put away before. `leave_dialogue`: the
  // player has had enough of the person who told him. A day that is over and has only waited for
  // this ends now.
  static Value acknowledge_result(const ContentDB& content, Value& run,
                                  const std::string& receipt_id, bool leave_dialogue);
  // What the screen shows first when the prince has been shown a notice at the second chapter's
  // guild: {ok}.
  static Value acknowledge_guild_fee_notice(Value& run);
};
