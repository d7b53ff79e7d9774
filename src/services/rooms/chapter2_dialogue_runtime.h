#pragma once

#include <string_view>

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The conversations of the later chapters: how they go on in a dungeon's rooms, and what their
// choices may ask about and change there and in the world.
//
// In a room the words that are spoken now stand in the expedition as `room_resolution`. The rules
// take the chapter, its domain and the expedition and answer changed copies of them: {ok, chapter1,
// chapter2, exploration, …}, or {ok: false, code, error}. Definitions are nodes by id; without any,
// the second chapter's hold.
struct Chapter2DialogueRuntime {
  // Begins to talk at a node.
  static Value begin(const ContentDB& content, const Value& chapter, const Value& domain,
                     const Value& exploration, const std::string& root_id,
                     const Value& definitions = Object{});
  // Says something. It comes to a battle, {…, battle_ready}, or answers {…, check_succeeded,
  // effect_feedback, player_text_id, dialogue_continues}; the room is settled once nobody has more
  // to say.
  static Value choose(const ContentDB& content, RngService& rng, const Value& chapter,
                      const Value& domain, const Value& exploration, const std::string& choice_id,
                      const Value& definitions = Object{});
  // Whether an answer can have an effect of that type in a room.
  static bool knows_effect(std::string_view type);
  // What a battle brings that a talk came to: {…, feedback}.
  static Value complete_battle(const Value& chapter, const Value& domain, const Value& exploration,
                               bool victory);
  // The choice with that id; empty when there is none.
  static Value _find_choice(const Value& choices, const std::string& choice_id);

  // The chapter with the prince as he is with all that he wears and has learned, where conditions
  // ask for that.
  static Value with_build(const ContentDB& content, const Value& conditions, const Value& chapter);
  // Whether all conditions hold, each {path, op, value}. A path begins with the document that it
  // asks: "R." the chapter, "Q." its domain, "BUILD." the prince, as `dialogue_build` of the
  // chapter has him or else as he is stored.
  static bool _conditions_match(const Value& conditions, const Value& chapter, const Value& domain);
  static Value _path_value(const Value& chapter, const Value& domain, std::string_view path);
  // Puts a value at a place such as "pursuer.prepared". Whatever leads there must exist already;
  // otherwise nothing changes and the answer is false.
  static bool _set_path(Value& target, std::string_view path, const Value& value);
};
