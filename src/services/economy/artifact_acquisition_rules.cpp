/*
 * Decides which artifacts a run may start with and turns a base weight and the copies owned into a
 * weight for the draw. owned_count() supplies the number that weight_for() expects, and rank_key()
 * joins the resulting weight with a roll.
 */
#include "services/economy/artifact_acquisition_rules.h"

#include <algorithm>

#include "core/is.h"
#include "services/documents/chapter_context.h"
#include "sim/rules/bounded_integer.h"

bool ArtifactAcquisitionRules::starting_candidate(const Value& artifact) {
  const bool is_usual = Is::one_of(artifact["id"], ChapterContext::STARTING_ARTIFACT_IDS);
  // An explicit setting wins in both directions; the list of usual ones counts only where the
  // artifact says nothing.
  const bool is_enabled =
      artifact.has("starting_pool_enabled") ? artifact.flag("starting_pool_enabled") : is_usual;
  return !artifact.flag("quest_only") && artifact.text("chapter") == "chapter_1" &&
         artifact.integer("minimum_chapter", 1) <= 1 && is_enabled &&
         Is::one_of(artifact["acquisition_tier"], {"b", "c"}) &&
         artifact.text("acquisition_status") == "available" &&
         artifact.text("coverage") == "formal" && artifact.flag("enabled");
}

int64_t ArtifactAcquisitionRules::owned_count(const Value& chapter,
                                              const std::string& artifact_id) {
  if (artifact_id.empty()) return 0;
  int64_t owned = 0;
  for (const Value& place : {chapter["inventory"], chapter["exploration"]["pending_loot"]}) {
    owned += std::ranges::count(place["artifact_ids"], artifact_id, &Value::to_text);
  }
  return owned;
}

int64_t ArtifactAcquisitionRules::weight_for(int64_t base_weight, int64_t owned) {
  int64_t weight = std::max(MIN_WEIGHT, base_weight);
  // Each copy halves the weight, rounding down: 100 with three copies gives 50, 25, then 12. It
  // stops at the minimum, so a large count costs no further rounds.
  for (int64_t copy = 0; copy < owned && weight > MIN_WEIGHT; ++copy) weight /= 2;
  return weight;
}

int64_t ArtifactAcquisitionRules::weight_for_definition(const Value& artifact, int64_t owned) {
  return weight_for(artifact.integer("selection_weight", 100), owned);
}

int64_t ArtifactAcquisitionRules::rank_key(int64_t roll, int64_t weight) {
  return BoundedInteger::share(roll, 100, std::max<int64_t>(1, weight));
}
