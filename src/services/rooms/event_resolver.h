#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/content/fighter_words.h"
#include "sim/rng/rng_service.h"

// The rules of the events that wait at locations, and the attribute check that everything in the
// game is tested by. They take the chapter's document.
//
// A failure is {ok: false, code, error}.
struct EventResolver {
  struct Difficulty {
    const char* name;
    int64_t value;
  };
  static constexpr Difficulty DIFFICULTY_VALUES[] = {
      {"easy", 2}, {"normal", 4}, {"hard", 6}, {"extreme", 8}};
  static constexpr auto& ATTRIBUTE_KEYS = FighterWords::ATTRIBUTE_TAGS;

  // What the prince's arrival at a location does by itself: {ok, chapter1, arrival_context}.
  static Value apply_pre_event_systems(const Value& chapter, const std::string& location_id);
  // The event that meets him there: {ok, event_instance, rng_state}; null when there is none.
  static Value generate_arrival_interaction(const ContentDB& content, RngService& rng,
                                            const Value& chapter, const Value& arrival_context);
  // What he can take up where he is, each as {event_id, location_id, interaction_type, priority}.
  static Value list_available_side_quests(const ContentDB& content, const Value& chapter);
  // {ok, event_instance}; the diagnostic one asks for no conditions.
  static Value create_side_quest_instance(const ContentDB& content, RngService& rng,
                                          const Value& chapter, const std::string& event_id);
  static Value create_diagnostic_instance(const ContentDB& content, RngService& rng,
                                          const Value& chapter, const std::string& event_id);
  // Whether an option only has a price, and a skill that the prince has learned already.
  static bool is_known_lesson(const Value& chapter, const Value& option);
  // Whether the player can take an option now: {enabled, time_cost, gold_cost, time_shortfall,
  // gold_shortfall}.
  static Value option_availability(const Value& chapter, const Value& option);

  // Tests the prince: {ok, success, record, rng_state}. The option says in `check_type` and
  // `check_difficulty` what for; with "none" he succeeds, and the record is null. Only the event's
  // `instance_id` counts. With the content at hand his whole build helps him.
  static Value perform_check(RngService& rng, const Value& chapter, const Value& event_instance,
                             const Value& option, const ContentDB* content = nullptr);
  // What an option's effects make of the chapter: {ok, chapter1}. All of them happen or none.
  static Value apply_effects(const ContentDB& content, const Value& chapter, const Value& effects);
  // Whether an effect does anything. One that names what events can't change either fails, and the
  // event with it, or counts for nothing.
  static bool can_change(const Value& effect);
  // Closes the open event as "success", "failure", "victory" or "defeat": {ok, chapter1}.
  static Value complete_event(const Value& chapter, const std::string& outcome);
  // The event's option with that id; empty when there is none.
  static Value find_option(const Value& event_instance, const std::string& option_id);

  // The flag that a choice leaves. One that went wrong also leaves it with "/failed" behind.
  static std::string choice_mark(const std::string& event_id, const std::string& choice_id);
  // {stats, flags}: what the conditions of events and dialogues can ask about.
  static Value _rule_context(const Value& chapter);
};
