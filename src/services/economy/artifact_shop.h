#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Whoever sells artifacts, in the world or in a dungeon. An offer is {id, artifact_id, gold_cost,
// minimum_day}; which ones there are today, `daily_offers` of BalanceRevisionRules tells.
struct ArtifactShop {
  // {enabled, reason}, the reason being what the player reads.
  static Value artifact_offer_availability(const ContentDB& content, const Value& chapter,
                                           const Value& offer);
  // Hands over what was paid for: {ok, chapter1, profile}, or {ok: false, error}. In a dungeon it
  // is pending, as everything that still has to be brought home.
  static Value commit_artifact_purchase(const ContentDB& content, const Value& chapter,
                                        const Value& offer, bool pending = false);
  // Under which name the day counts how often an artifact was bought.
  static std::string artifact_shop_usage_key(const std::string& artifact_id);
};
