#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// How the run goes through the conversations of the second and third chapter, which can cost,
// change and bring about everything that an event can. What is said in them is a matter of
// `Chapter2WorldDialogueRuntime`.
struct WorldTalks {
  static constexpr char LEAVE[] = "__leave";

  // Whether somebody could come up to the prince now, wherever he is.
  static bool may_begin(const Value& run);
  // Lets somebody do so at one of these moments, if he has a reason to.
  static void begin(const ContentDB& content, RngService& rng, Value& run, const Value& triggers);

  // Turns to somebody who is here: {ok}.
  static Value open_chapter2_dialogue(const ContentDB& content, Value& run,
                                      const std::string& root_id);
  // Answers him, or goes with LEAVE: {ok, ui_action}. The answer may lead to a battle, which the
  // run then waits for.
  static Value advance_chapter2_dialogue(const ContentDB& content, RngService& rng, Value& run,
                                         const std::string& choice_id);
  // Whether no answer can be given to whoever talks with the prince. Then he can just go, also
  // where he must answer.
  static bool is_stuck(const ContentDB& content, const Value& run);
  // Whether any answer to somebody whom the prince has turned to would close another one for good.
  static bool allows_one(const ContentDB& content, const Value& run);
  // Whether the run waits for a battle of a talk that can't begin.
  static bool has_broken_battle(const ContentDB& content, const Value& run);
  // Lets the prince stand in the talk again that has led to such a battle: {ok}.
  static Value take_back(Value& run);
  // Whether the battle of an encounter costs nobody anything: "nonlethal_spar", or "standard".
  static std::string battle_mode(const Value& encounter);
  // Applies what a battle means for the talk that has led to it: {ok}. The chapter is the one of
  // the run as the battle has left it.
  static Value settle_battle(const ContentDB& content, Value& run, Value& chapter,
                             const Value& record, bool won);
};
