#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/xoshiro128ss.h"

// What special rooms give: {kind, id, amount} and the like. An empty object stands for a reward of
// which there was none to be had; looking for one then draws nothing.
struct SpecialRoomRewards {
  // These draw from the chapter's things. Equipment of a rarity that is exhausted is less rare.
  static Value equipment(const ContentDB& content, Xoshiro128SS& stream, const Value& chapter,
                         const std::string& rarity, const std::string& slot = "");
  static Value artifact(const ContentDB& content, Xoshiro128SS& stream, const Value& chapter,
                        const Value& tiers);
  static Value endpoint(const ContentDB& content, Xoshiro128SS& stream, const Value& chapter);

  // What an unfinished sacrifice gives for so much gold.
  static Value for_sacrifice(const Value& record, int64_t gold);

  // What the player reads.
  static std::string label(const ContentDB& content, const Value& reward);
  // Gives a reward to the expedition in the chapter; a passive is the prince's at once. The token
  // names the occasion, which comes only once. {ok}, or {ok: false, error}.
  static Value grant(const ContentDB& content, Value& chapter, const Value& reward,
                     const std::string& token);
  // Whether `grant` would not refuse it.
  static bool can_grant(const ContentDB& content, const Value& chapter, const Value& reward);
  // Upgrades with all of the prince's that rest on them, sorted.
  static Value passive_dependencies(const ContentDB& content, const Value& chapter,
                                    const Value& upgrade_ids);
};
