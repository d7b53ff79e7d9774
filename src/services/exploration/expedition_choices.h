#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What the player answers when an expedition has something for him to choose from. Until then
// nothing else goes on there.
struct ExpeditionChoices {
  // Takes one of the passives that a hidden room offers.
  static Value choose_hidden_passive(const ContentDB& content, Value& run,
                                     const std::string& choice_id, const std::string& upgrade_id);
};
