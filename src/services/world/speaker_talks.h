#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Small talk with the people of the first two chapters. It changes nothing; what they have to offer
// stands beside it. The open conversation is `dialogue` of the chapter's `interaction_feedback`.
struct SpeakerTalks {
  // Turns to somebody who is here: {ok}.
  static Value open_dialogue(const ContentDB& content, Value& run, const std::string& speaker_id);
  // Answers him where he is, or goes with "leave": {ok}.
  static Value advance_dialogue(const ContentDB& content, const RngService& rng, Value& run,
                                const std::string& speaker_id, const std::string& node_id,
                                const std::string& choice_id);
};
