#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The battles of an expedition's rooms, before and after they are fought. The room's resolution
// tells how far its battle has come.
struct RoomBattles {
  // Names the battle and who fights in it. From then on it is under way.
  static Value start(const ContentDB& content, Value& run);
  // Whether a talk has come to a battle that can't begin.
  static bool is_broken_talk(const ContentDB& content, const Value& run);
  // Whether it was under way when the game ended, before it could be prepared.
  static bool was_interrupted(const Value& run);
  // {ok, request} for the battle that is under way.
  static Value _battle_request(const ContentDB& content, const Value& run);
  // Applies how the battle went, with all that follows from it. The player must have seen it.
  static Value settle(const ContentDB& content, RngService& rng, Value& run);

  // Whether a battle has ordinary goblins in it, who like to be many.
  static bool _is_nonboss_goblin_battle(const ContentDB& content, const Value& resolution);
  static void _sync_battle_health(Value& chapter, const Value& final_state,
                                  const Value& participant_map);
  // Puts a battle's stream back to where it began; tells whether it could.
  static bool _restore_battle_rng_start(Value& run, const Value& record);
};
