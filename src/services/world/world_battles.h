#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The battles of the world above the dungeons: those that events, conversations and the dragon's
// guardian lead to, and the pursuers. The chapter's `event_battle_context` links an event with its
// battle until that is settled.
struct WorldBattles {
  // Which battle the run waits for, as {battle_id, encounter_id, mode, prepared}; empty when it
  // waits for none. `prepared`: the prince has made ready for his pursuer.
  static Value pending(const Value& run);
  // Has the run wait for a battle that no event offers. It is presented as one that was chosen, so
  // it is fought and settled like every other. The event is {event_id, instance_id, chain_id,
  // battle_id, rng_context_id}; the link adds to `event_battle_context`.
  static void present(Value& chapter, const Value& event, const std::string& option_id,
                      const std::string& encounter_id, const std::string& mode, const Member& link);
  // Sends the party into a battle: {ok, request}. What lasts for one battle only is used up then.
  static Value request(const ContentDB& content, Value& run, const Value& battle);
  // Makes a battle ready again that could not be fought to its end: {ok}.
  static Value prepare_again(Value& run);
  // Applies the outcome of an event's battle, once the player has seen it: {ok}.
  static Value complete_event_battle(const ContentDB& content, Value& run);
  // What the prince learns from a victory.
  static void gain_victory_xp(Value& chapter, const Value& record);
  // Takes the fighters' wounds over. In a friendly bout nobody is hurt.
  static void _sync_battle_health(Value& chapter, const Value& final_state, const std::string& mode,
                                  int64_t prebattle_prince_hp);
};
