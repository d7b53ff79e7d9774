/*
 * Checks the numbers, chances and equipment settings of one reward profile, where each field may
 * be left out. A profile that is no object is passed over without a fault, so callers that need
 * one must ask for it themselves.
 */
#include "services/content_checks/reward_profile_checks.h"

void RewardProfileChecks::_validate_reward_profile(const ContentPlace& profile) {
  if (!profile->is_object()) return;
  profile.require_if_given(
      {"gold_min", "gold_max", "fixed_gold", "bonus_gold", "equipment_count", "artifact_chance_bp",
       "crystal_chance_bp", "xp_override", "owned_artifact_fallback_gold"},
      Is::not_negative, "invalid_value",
      "Reward profile numeric fields must be non-negative integers.");
  // Both bounds fall back on the fixed amount. With fixed_gold 50, gold_min 60 and no gold_max,
  // the maximum counts as 50 and is a fault.
  const int64_t fixed_gold = profile->integer("fixed_gold");
  if (profile->integer("gold_max", fixed_gold) < profile->integer("gold_min", fixed_gold)) {
    profile["gold_max"].fault("invalid_value",
                              "Reward gold maximum must not be below its minimum.");
  }
  for (const std::string_view chance : {"artifact_chance_bp", "crystal_chance_bp"}) {
    // A chance of exactly 10000 is certain and still allowed, while 10001 is a fault.
    if (profile->integer(chance) <= RuleInterpreter::BASIS_POINTS) continue;
    profile[chance].fault("invalid_value",
                          "Reward chances use basis points and cannot exceed 10000.");
  }
  profile.require_if_given({"fixed_equipment_rarity"}, {"common", "uncommon", "rare"},
                           "illegal_enum",
                           "Fixed equipment rarity must be common, uncommon or rare.");
  profile.require_if_given({"artifact_pool"}, Is::array, "invalid_structure",
                           "Artifact reward pool must be an array.");
  profile.require_if_given({"equipment_quality_bp"}, Is::object, "invalid_structure",
                           "Equipment quality weights must be an object.");
  const ContentPlace quality = profile["equipment_quality_bp"];
  // A quality field of the wrong type has been reported just above, so the shares are added up
  // only for an object.
  if (quality->is_object()) {
    check_shares(quality, {"common", "uncommon", "rare"}, RuleInterpreter::BASIS_POINTS,
                 "Equipment quality weights must be non-negative integers.",
                 "Equipment quality weights must total 10000 basis points.");
  }
}
