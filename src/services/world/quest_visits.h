#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What the prince does for those whose stories run through all chapters: the beggars by the road,
// and the dragon.
struct QuestVisits {
  // Gives a beggar his gold: {ok}.
  static Value donate_beggar(Value& run, const std::string& beggar_id);

  // These answer {ok}, and `duplicate` when it has been done before.
  static Value answer_dragon_help(Value& run, bool accept);
  static Value enter_dragon_valley(Value& run);
  static Value leave_dragon_valley(Value& run);
  // Gives back the relics. The operation names this offering, so that it can be sent again.
  static Value offer_dragon_relics(const ContentDB& content, Value& run,
                                   const std::string& operation_id);
  // Steps before the guardian. The run then waits for the battle.
  static Value start_dragon_guardian(Value& run);
};
