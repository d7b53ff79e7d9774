#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the player answers when an expedition has something for him to choose from. Until then
// nothing else goes on there.
struct ExpeditionChoices {
  // Takes one of the upgrades that a level offers. After the last one of a battle, its rewards
  // follow.
  static Value choose_level_up(const ContentDB& content, RngService& rng, Value& run,
                               const std::string& upgrade_id);
  // Takes one of the passives that a hidden room offers.
  static Value choose_hidden_passive(const ContentDB& content, Value& run,
                                     const std::string& choice_id, const std::string& upgrade_id);
  // Takes what a beaten boss leaves: an artifact, which must still be brought home, and a passive,
  // which is the prince's at once.
  static Value choose_endpoint_artifact(const ContentDB& content, Value& run,
                                        const std::string& choice_id,
                                        const std::string& artifact_id);
  static Value choose_endpoint_passive(const ContentDB& content, RngService& rng, Value& run,
                                       const std::string& upgrade_id);
  // Has read that enemies get stronger.
  static Value acknowledge_strength_warning(Value& run);
  // Takes the "healing" or the "equipment" of a survivor.
  static Value choose_survivor_boon(Value& run, const std::string& option_id);
};
