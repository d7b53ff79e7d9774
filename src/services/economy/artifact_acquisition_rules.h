#pragma once

#include <string>

#include "core/value.h"

// How likely the player comes across an artifact: the more copies he owns, the rarer it gets.
struct ArtifactAcquisitionRules {
  static constexpr int64_t MIN_WEIGHT = 1;
  static constexpr int64_t RANK_SCALE = 2147483647;

  // Whether a run can begin with it.
  static bool starting_candidate(const Value& artifact);

  // Loot that an expedition has not yet brought home counts.
  static int64_t owned_count(const Value& chapter, const std::string& artifact_id);
  static int64_t weight_for(int64_t base_weight, int64_t owned);
  static int64_t weight_for_definition(const Value& artifact, int64_t owned);
  // Where a roll stands in an order of weighted offers; what weighs more tends to stand first.
  static int64_t rank_key(int64_t roll, int64_t weight);
};
