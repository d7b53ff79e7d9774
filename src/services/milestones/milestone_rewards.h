#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What the player gets for the battle that ends a chapter: first an upgrade for each new level,
// then a trait of his first pursuer, or an artifact of the later ones. All of it happens in the
// journal of `CampaignTransition`.
//
// Both answer {ok, duplicate, journal}.
struct MilestoneRewards {
  // Grants the experience, once, and opens the first choice.
  static Value prepare(const ContentDB& content, const Value& journal, int64_t day);
  // Takes what the player has chosen, and opens the next choice.
  static Value choose(const ContentDB& content, const Value& journal, int64_t day,
                      const std::string& operation_id, int64_t expected_revision,
                      const std::string& choice_id, const std::string& selected_id);
  // Notes in the progress of the journal what there is to choose next: {ok}.
  static Value _next_choice(const ContentDB& content, Value& run, const Value& journal,
                            Value& progress);
};
