#pragma once

#include <span>
#include <string>
#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The conversations of the second and third chapter: who begins one, what an answer costs, asks of
// the prince and changes, and where it leads.
//
// The open one is `world_dialogue` of the chapter's domain: {root_id, node_id, day, location_id,
// …}. `last_talks` holds the day on which the prince last talked to each person, by his root.
//
// Rules take the chapter and its domain and answer {ok, chapter1, chapter2, …}, the latter being
// the domain. A failure is {ok: false, code, error}.
struct Chapter2WorldDialogueRuntime {
  // Opens the conversation that one of these moments brings, if any: {…, triggered}. The moments
  // are "chapter_start", "day_start", "arrival_mandatory" and "arrival_random".
  static Value trigger(const ContentDB& content, RngService& rng, const Value& chapter,
                       const Value& domain, const Value& triggers);
  // Opens one because the player wants to.
  static Value open(const ContentDB& content, const Value& chapter, const Value& domain,
                    const std::string& root_id);
  // Gives an answer; "__leave" just goes. Either {…, ui_action, check_succeeded}, with what the
  // screen opens next, or {…, battle}: what must be fought before the talk goes on.
  static Value choose(const ContentDB& content, RngService& rng, const Value& chapter,
                      const Value& domain, const std::string& choice_id);
  // What an answer can do to the run, by the `type` of its effect. Each is a row in
  // chapter2_world_dialogue_runtime_effects.cpp.
  class Effects;
  struct EffectKind {
    std::string_view type;
    Value (Effects::*apply)(const Value& effect);
    bool is_reward;            // whoever gives it has been helped, and will say thanks
    bool can_fail;             // for a prince who lacks something
    const char* receipt_line;  // the player text that tells of it, or "" when nothing does
    const char* amount = "";   // the field that says how much, if it needs one
  };
  static std::span<const EffectKind> effect_kinds();
  // Null when there is none of that type.
  static const EffectKind* effect_kind(std::string_view type);
  static Value apply_effects(const ContentDB& content, const Value& chapter, const Value& domain,
                             const Value& effects);
  // Whom an answer's battle is against, by its action: {id} of the encounter, or a failure.
  static Value find_opponent(const Value& chapter, const Value& domain, const Value& action);
  // Goes on after an answer's battle, at one of its nodes or not at all.
  static void continue_after_battle(const Value& chapter, Value& domain, const Value& battle,
                                    bool won);

  // What is said at the open node. Whoever was helped says thanks first.
  static std::string opening_text(const ContentDB& content, const Value& node, const Value& context,
                                  const Value& chapter, const Value& domain);
  // Whether a chapter begins with this conversation, on the way to its first place.
  static bool begins_chapter(const ContentDB& content, const Value& chapter,
                             const std::string& root_id);
  // The node of that id in the catalog of the chapter; empty when there is none.
  static Value find_node(const ContentDB& content, const Value& chapter,
                         const std::string& node_id);
  // A conversation that is at one of its nodes, here and now.
  static Value context_at(const Value& chapter, const std::string& root_id,
                          const std::string& node_id);
  // Whether all conditions hold, each {path, op, value}. Those that ask for the prince's "BUILD."
  // see him with all that he wears and has learned.
  static bool conditions_match(const ContentDB& content, const Value& conditions,
                               const Value& chapter, const Value& domain);
};
