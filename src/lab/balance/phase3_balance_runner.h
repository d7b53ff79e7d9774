#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Measures whether the first chapter is as hard as it should be: four builds, from a lone swordsman
// to a whole company, fight the first pursuer hundreds of times. Every battle is fought twice and
// must come out the same.
struct Phase3BalanceRunner {
  static constexpr int64_t BALANCE_SCHEMA_VERSION = 1;
  static constexpr int64_t BATTLE_RULES_VERSION = 1;
  static constexpr size_t MAX_REPORTED_FAILURES = 100;
  static constexpr const char* DEFAULT_BUNDLE = "balance/phase3_builds.json";

  // Hears of every battle that was fought.
  using Progress = std::function<void(const Value& sample)>;

  // Reads the builds and what is asked of them: {ok, bundle}.
  static Value load_bundle(const std::string& path = DEFAULT_BUNDLE);

  // The report {status, builds, samples, failures, …}: "PASS" only for a formal run, which has the
  // bundle's own number of samples. Fewer that pass are a "SMOKE_PASS".
  static Value run_suite(const ContentDB& content, const Value& bundle,
                         int64_t requested_samples = -1, bool replay_every_sample = true,
                         const Progress& progress = {});

  // What keeps a bundle from being measured, or "".
  static std::string _validate_bundle(const Value& bundle);
  // Whether more company makes stronger: A is the weakest, and nobody beats D.
  static bool _gradient_ok(const Value& summaries);
  // Whether some builds meet the pursuer prepared and some do not.
  static bool _prepared_coverage(const Value& builds);
};
