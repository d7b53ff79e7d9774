#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/documents/fighters.h"

// One battle of the balance suite: fought, proven to be what was asked for, and counted.
struct BalanceSample {
  static constexpr const char* PRINCE_INSTANCE_ID = Fighters::kPrince;
  static constexpr const char* CAPTAIN_DEFINITION_ID = "unit_ch1_pursuer_captain";
  static constexpr const char* CAPTAIN_INSTANCE_ID = "enemy_pursuer_captain_001";

  // The sample of an audited build with that number, as a row of plain figures. One that can't be
  // trusted has `valid` false and tells why.
  static Value _run_sample(const ContentDB& content, const Value& bundle, const Value& build,
                           int64_t index, bool replay);

  // The seed of a sample, from nothing but the names of the suite and the build and its number.
  static std::string _derive_seed(const std::string& suite_id, const std::string& build_id,
                                  int64_t index);

  // These answer what is wrong, or "".
  static std::string _verify_input(const Value& input, const Value& build);
  static std::string _verify_result(const Value& input, const Value& simulation);
  static bool _same_result(const Value& first, const Value& second);

  static Value _analyze_sample(const Value& build, const Value& simulation);
  // Whose damage an event of a battle tells of: "prince", "partner", "hireling", "summon" or
  // "other". `summoned` lists the units that were called during the battle, on either side.
  static std::string _damage_category(const Value& event, const Value& build,
                                      const Value& summoned);
};
