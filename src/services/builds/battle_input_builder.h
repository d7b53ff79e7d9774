#pragma once

#include "core/json.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/content/fighter_words.h"
#include "sim/battle/battle_simulator.h"
#include "sim/battle/stats.h"
#include "sim/rng/rng_service.h"

// Turns a request for a battle into its input: one sealed document with all that the battle needs,
// so that it can be fought again at any time, whatever becomes of the content.
struct BattleInputBuilder {
  static constexpr int64_t BATTLE_RULES_VERSION = BattleSimulator::BATTLE_RULES_VERSION;
  static constexpr int64_t CAMPAIGN_BATTLE_RULES_VERSION =
      BattleSimulator::CAMPAIGN_BATTLE_RULES_VERSION;
  static constexpr int64_t CHAPTER3_BATTLE_RULES_VERSION =
      BattleSimulator::CHAPTER3_BATTLE_RULES_VERSION;
  static constexpr const char* BATTLE_RULES_ID = "ch1_demo_battle_builds_0_6b_2";
  static constexpr int64_t INPUT_FORMAT_VERSION = 1;
  static constexpr int64_t EVENT_FORMAT_VERSION = BattleSimulator::EVENT_FORMAT_VERSION;
  static constexpr int64_t BUILD_EFFECT_SCOPE_VERSION = 2;
  static constexpr int64_t BASIS_POINTS = 10000;
  static constexpr int64_t MAX_SAFE_INTEGER = Json::kSafeIntegerMax;
  static constexpr const char* BATTLE_STREAM = RngService::STREAM_BATTLE;
  static constexpr auto& CANONICAL_STAT_FIELDS = battles::Stats::kCanonical;
  static constexpr auto& POSITION_ROWS = FighterWords::POSITION_ROWS;
  static constexpr auto& POSITION_COLUMNS = FighterWords::POSITION_COLUMNS;

  // {ok, battle_input, input_hash}, or {ok: false, path, error}. Nothing is drawn: the same request
  // gives the same input.
  static Value build(const ContentDB& content, const Value& request, RngService& rng);
};
