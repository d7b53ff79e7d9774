#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/content/word_list.h"
#include "sim/rng/rng_service.h"

// What a room asks of the prince who enters it, and what his answer brings about.
//
// The question stands in the expedition as `room_resolution` until the room is settled, and holds
// him there: options to choose from, or a battle to be fought. A room that asks nothing is safe at
// once. All rules take the chapter, the expedition in it and, where a story may be concerned, the
// chapter's domain, and answer changed copies: {ok, chapter1, exploration, …}. A failure is
// {ok: false, error}, from other rules also with a code.
struct RoomResolver {
  // The kinds of rooms that are a battle and nothing else.
  static constexpr WordList DIRECT_BATTLE_KINDS = {"combat", "elite", "boss"};
  // Effects that a won battle leaves to its reward profile.
  static constexpr WordList REWARD_EFFECTS_HANDLED_BY_PROFILE = {
      "add_immediate_xp",          "add_pending_gold",         "grant_pending_equipment",
      "grant_pending_artifact",    "grant_pending_story_item", "grant_pending_herb",
      "generate_endpoint_choices", "complete_endpoint"};

  // The prince enters the current room. `revisit` tells that it was settled before, `battle_ready`
  // that it is a battle; rooms where people talk answer `chapter2` too. Only special rooms draw.
  static Value begin(const ContentDB& content, const Value& chapter, const Value& exploration,
                     const Value& chapter2 = Object{}, const Value& dialogue_definitions = Object{},
                     RngService* rng = nullptr);
  // Takes one of the options. Either the room has become a battle, {…, battle_ready, levels_gained,
  // player_text_id}, or it is settled: {…, levels_gained, check_succeeded, effect_feedback,
  // player_text_id, player_text, hidden_revealed}. Special rooms and talks add their own.
  static Value choose(const ContentDB& content, RngService& rng, const Value& chapter,
                      const Value& exploration, const std::string& option_id,
                      const Value& chapter2 = Object{},
                      const Value& dialogue_definitions = Object{});
  // What a room's battle brings beside its rewards, once: {…, chapter2, levels_gained, feedback,
  // player_text_id}, or {…, idempotent}. The battle's record stays.
  static Value apply_battle_outcome(const ContentDB& content, RngService& rng, const Value& chapter,
                                    const Value& exploration, bool victory,
                                    const Value& chapter2 = Object{});
  // The rest that a survivor grants the party: {ok, chapter1, feedback}.
  static Value apply_survivor_boon_recovery(const Value& chapter);
  // An expedition whose current room is settled as "resolved", "safe" or "cleared".
  static Value mark_current_resolved(const Value& exploration,
                                     const std::string& status = "resolved");

  // The record of a battle in a room. Without an option, the room's own words for a fight hold.
  static Value _battle_resolution(const Value& room, const Value& definition, const Value& option,
                                  const std::string& encounter_id, bool ambush);
  // These two answer an empty object where there is none.
  static Value _current_room(const Value& exploration);
  static Value _find_option(const Value& options, const std::string& option_id);
  // Whether somebody waits in ambush, and who: {ok, encounter_id, feedback}.
  static Value _roll_encounter(RngService& rng, const Value& exploration, const Value& room,
                               const Value& effect, const std::string& suffix, int64_t chance_bp);
  // Notes what no later floor may offer again.
  static void _mark_consumption(Value& chapter, Value& exploration, const Value& room);
};
