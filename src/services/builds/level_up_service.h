#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Experience, levels, and the upgrades among which the player chooses for each of them.
//
// Such a choice stands in its holder, an expedition or a record of its own, as `blocking_choice`
// until the player has taken one. A failure is {ok: false, code, error}.
struct LevelUpService {
  static constexpr int64_t CHOICE_SCHEMA_VERSION = 3;
  static constexpr int64_t HISTORY_SCHEMA_VERSION = 1;
  static constexpr size_t CHOICE_SIZE = 4;

  // {ok, chapter1, levels_gained, xp_granted}
  static Value grant_xp(const Value& chapter, int64_t amount);

  // {ok, choice}: four upgrades, drawn for the first of so many levels that still wait.
  static Value generate_choice(const ContentDB& content, RngService& rng, const Value& chapter,
                               const Value& holder, int64_t remaining_groups);
  // {ok, chapter1, exploration, remaining_groups, history_record}; `exploration` is the holder.
  static Value apply_choice(const ContentDB& content, const Value& chapter, const Value& holder,
                            const std::string& upgrade_id);

  // Upgrades that rooms can give beside the levels: {ok, candidates, weight_context}.
  static Value bonus_passive_candidates(const ContentDB& content, const Value& chapter);
  // {ok, chapter1, profile}
  static Value apply_bonus_passive(const ContentDB& content, const Value& chapter,
                                   const std::string& upgrade_id);
};
