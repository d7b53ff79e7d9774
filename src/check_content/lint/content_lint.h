#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/content/content_place.h"

// Finds what the content's checks let through and play would not survive, such as an event that
// cannot be left. The findings have the form of the checks' faults; their paths begin with the id
// of a definition. Each kind of finding has a file of its own beside this one.
struct ContentLint {
  static Value run(const ContentDB& content);

  // Calls `action` with the place of each definition of a category.
  template <class Action>
  static void for_each(const ContentDB& content, std::string_view category, Value& errors,
                       Action action) {
    for (const Value& definition : content.get_definitions(category)) {
      action(ContentPlace(definition.text("id"), definition, errors));
    }
  }

  // Whether a text has neither a character nor a mark that only Chinese knows.
  static bool is_all_english(const std::string& text);

 private:
  // Ids without a definition, in fields that the checks take for plain texts and in the program.
  static void find_lost_ids(const ContentDB& content, Value& errors);
  // Ids that saved runs may hold, and that were renamed or removed.
  static void find_renamed_ids(const ContentDB& content, Value& errors);
  // Rules that ask for something that does not exist where they are asked.
  static void find_unknown_names(const ContentDB& content, Value& errors);
  // Conditions of the later weeks' talks that look where nothing ever stands.
  static void find_unknown_paths(const ContentDB& content, Value& errors);
  // Words that nobody asks for, such as a misspelt stat, which would count for nothing.
  static void find_idle_words(const ContentDB& content, Value& errors);
  // Fields that nobody reads, such as a misspelt one, and rewards that a battle doesn't pay.
  static void find_idle_fields(const ContentDB& content, Value& errors);
  // Modifiers that would void every battle of their owner.
  static void find_broken_modifiers(const ContentDB& content, Value& errors);
  // Encounters, companions and skills with which no battle can begin.
  static void find_broken_battles(const ContentDB& content, Value& errors);
  // Level-ups that fail, or have too little to choose from.
  static void find_stuck_level_ups(const ContentDB& content, Value& errors);
  // Events that cannot be left, or that fail when they end.
  static void find_dead_ends(const ContentDB& content, Value& errors);
  // Events that can never be drawn when the prince arrives.
  static void find_lost_arrivals(const ContentDB& content, Value& errors);
  // Places to which no chapter leads.
  static void find_lost_places(const ContentDB& content, Value& errors);
  // People and talks of the later chapters that nobody ever meets.
  static void find_lost_talks(const ContentDB& content, Value& errors);
  // Answers in these talks that cannot be given, or don't do what they say.
  static void find_broken_answers(const ContentDB& content, Value& errors);
  // What answers change and must not, or cannot.
  static void find_broken_effects(const ContentDB& content, Value& errors);
  // Talks that hold the prince for ever.
  static void find_endless_talks(const ContentDB& content, Value& errors);
  // Mornings on which one talk waits behind another.
  static void find_second_talks(const ContentDB& content, Value& errors);
  // Stories of the later chapters that stop halfway.
  static void find_lost_quests(const ContentDB& content, Value& errors);
  // Floors that cannot be built.
  static void find_broken_floors(const ContentDB& content, Value& errors);
  // Rooms, skills and pieces that are there for nobody.
  static void find_unmet_things(const ContentDB& content, Value& errors);
  // Rewards with nothing to draw from.
  static void find_empty_pools(const ContentDB& content, Value& errors);
  // Services that let the prince grow faster than a run can hold.
  static void find_fast_growth(const ContentDB& content, Value& errors);
  // Settings that rules count on.
  static void find_missing_settings(const ContentDB& content, Value& errors);
  // Texts that somebody says and no catalog has, and those that nobody ever says.
  static void find_lost_texts(const ContentDB& content, Value& errors);
  // Texts that are missing, or would be shown wrongly or in Chinese to English players.
  static void find_text_gaps(const ContentDB& content, Value& errors);
  // What an author easily writes in another way than the other texts.
  static void find_wording_slips(const ContentDB& content, Value& errors);
  // Effects that no sentence tells, or that are told with a gap.
  static void find_unsaid_effects(const ContentDB& content, Value& errors);
  // Stories and steps for which the journal has no words.
  static void find_journal_gaps(const ContentDB& content, Value& errors);
};
