#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Once on each floor the prince can search the room where he is.
struct RoomSearchRules {
  static constexpr int64_t STAMINA_COST = 2;

  // Whether this is a place and a moment to search. The floor may have been searched already, and
  // he may be too tired.
  static bool can_search(const Value& exploration);
  // The flag that says of the current floor that it was searched.
  static std::string floor_key(const Value& exploration);
  // Searches, after the option's check: {ok, chapter1, exploration, feedback, hidden_revealed,
  // player_text_id}, or {ok: false, error}.
  static Value resolve(const ContentDB& content, RngService& rng, const Value& chapter,
                       const Value& exploration, const Value& room, const Value& option,
                       bool check_succeeded);
};
