#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The rules of the events that wait at locations, and the attribute check that everything in the
// game is tested by. They take the chapter's document.
//
// A failure is {ok: false, code, error}.
class EventResolver {
 public:
  struct Difficulty {
    const char* name;
    int64_t value;
  };
  static constexpr Difficulty DIFFICULTY_VALUES[] = {
      {"easy", 2}, {"normal", 4}, {"hard", 6}, {"extreme", 8}};
  static constexpr WordList ATTRIBUTE_KEYS = {"might", "dexterity", "constitution", "willpower"};

  // Tests the prince: {ok, success, record, rng_state}. The option says in `check_type` and
  // `check_difficulty` what for; with "none" he succeeds, and the record is null. Only the event's
  // `instance_id` counts. With the content at hand his whole build helps him.
  static Value perform_check(RngService& rng, const Value& chapter, const Value& event_instance,
                             const Value& option, const ContentDB* content = nullptr);
  // What an option's effects make of the chapter: {ok, chapter1}. All of them happen or none.
  static Value apply_effects(const Value& chapter, const Value& effects);
  // Closes the open event as "success", "failure", "victory" or "defeat": {ok, chapter1}.
  static Value complete_event(const Value& chapter, const std::string& outcome);
  // The event's option with that id; empty when there is none.
  static Value find_option(const Value& event_instance, const std::string& option_id);

  // {stats, flags}: what the conditions of events and dialogues can ask about.
  static Value _rule_context(const Value& chapter);
};
