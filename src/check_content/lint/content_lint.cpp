#include "check_content/lint/content_lint.h"

#include "services/content/content_errors.h"

Value ContentLint::run(const ContentDB& content) {
  Value errors = Value::array();
  for (const auto find :
       {find_lost_ids,        find_renamed_ids,    find_unknown_names,    find_unknown_paths,
        find_idle_words,      find_idle_fields,    find_broken_modifiers, find_broken_battles,
        find_stuck_level_ups, find_dead_ends,      find_lost_arrivals,    find_lost_places,
        find_lost_talks,      find_broken_answers, find_broken_effects,   find_endless_talks,
        find_second_talks,    find_lost_quests,    find_empty_pools,      find_broken_floors,
        find_unmet_things,    find_fast_growth,    find_missing_settings, find_lost_texts,
        find_text_gaps,       find_unsaid_effects, find_journal_gaps,     find_wording_slips}) {
    find(content, errors);
  }
  ContentErrors::_sort_errors(errors);
  return errors;
}
