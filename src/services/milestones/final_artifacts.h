#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The artifact that the player takes from a beaten pursuer of the later chapters. Whoever has
// cleared both dungeons of the chapter chooses from better ones.
struct FinalArtifacts {
  // What the victory's reward is claimed as, so that it is given once.
  static constexpr const char* REWARD_SOURCE = "milestone/day21/reward";

  // {ok, choice}: what there is to choose from; empty when nothing is. Then `given` is the reward
  // that takes its place: gold after the last chapter, none after the second.
  static Value offer(const ContentDB& content, Value& run, const Value& journal);
  // Gives the prince what he has chosen: {ok}.
  static Value take(const ContentDB& content, Value& run, const Value& choice,
                    const std::string& artifact_id);
  // Whether a choice called so can offer the artifact.
  static bool is_in_pool(const std::string& artifact_id, const std::string& source_code);
  // Those of a pool that can be offered in the last chapter: {ok, candidates}.
  static Value _candidates(const ContentDB& content, const Value& run, const Value& ids);
};
