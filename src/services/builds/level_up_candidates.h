#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/content/fighter_words.h"

// Which upgrades the prince could learn now, and how likely each is offered: what suits his build
// comes more often, what he has just had or passed over comes less often.
struct LevelUpCandidates {
  static constexpr int64_t DEFAULT_WEIGHT = 100;
  static constexpr int64_t WEIGHT_RECENT_CORE = 50;
  static constexpr int64_t WEIGHT_CONSECUTIVE_UNSELECTED = 60;
  static constexpr int64_t WEIGHT_EQUIPPED_SYNERGY = 150;
  static constexpr int64_t WEIGHT_LEARNED_SYNERGY = 120;
  static constexpr std::array<std::string_view, 3> QUALITY_ORDER = {"common", "uncommon", "rare"};
  // How often each of them is asked for.
  static constexpr std::pair<std::string_view, int64_t> QUALITY_BP[] = {
      {"common", 6000}, {"uncommon", 3200}, {"rare", 800}};
  static constexpr auto& ATTRIBUTE_TAGS = FighterWords::ATTRIBUTE_TAGS;

  // {ok, candidates, weight_context}, in the order of their ids.
  static Value _eligible_candidates(const ContentDB& content, const Value& chapter);

  // Why the upgrades that the prince has bar the way to another one; "" when they do not.
  static std::string_view _evolution_gate(const ContentDB& content, const Value& definition,
                                          const Value& levels);
};
