#pragma once

#include <string>

#include "core/value.h"

#include "services/saves/save_migrations.h"

// Makes the two documents that are kept: the run, which a player resumes exactly where it stood,
// and the meta document, which holds a profile's progress from run to run.
struct StateFactory {
  static constexpr int64_t SAVE_SCHEMA_VERSION = SaveMigrations::CURRENT_SCHEMA_VERSION;
  static constexpr const char* DEFAULT_GAME_VERSION = "0.19.0-gameplay-revision";
  static constexpr int64_t BATTLE_RULES_VERSION = 3;

  // A run on its first morning. Without a checkpoint its random streams begin with the seed.
  static Value create_run_state(const std::string& run_id, const std::string& content_version,
                                const std::string& content_hash, const std::string& run_seed,
                                int64_t rng_rules_version, const Value& rng_streams = Object{},
                                const std::string& game_version = DEFAULT_GAME_VERSION,
                                int64_t meta_time_level = 0,
                                const Value& meta_attribute_levels = Object{});
  // A profile that has not begun yet.
  static Value create_meta_state(const std::string& game_version = DEFAULT_GAME_VERSION);

  // The parts that also the first version's documents are given: archives of finished work, what a
  // profile keeps for ever, and a ledger.
  static Value empty_results();
  static Value empty_permanent_state();
  static Value empty_transactions();
};
