/*
 * Works out what a defeat costs in time, lifts a run to its daily time, and picks what a shop
 * shows today. The numbers come from BalanceSettings. Chances go through stable_roll, a hash of
 * the economy seed and a context text, so daily_offers gives the same list as long as day, stock
 * and owned artifacts stay the same. migrate_time stores that seed in the chapter's flags and has
 * to run before rolls that should differ between runs.
 */
#include "services/economy/balance_revision_rules.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/log.h"
#include "core/sha256.h"
#include "services/campaign/legacy_progress.h"
#include "services/content/balance_settings.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/text/text_tools.h"
#include "sim/rules/bounded_integer.h"

// The cost stops at 0: with 3 left and a cost of 5, nothing is left and the day is marked as over.
Value BalanceRevisionRules::death_time(const Value& chapter) {
  const int64_t left = std::max<int64_t>(
      0, BoundedInteger::add(chapter.integer("time_current"),
                             -BalanceSettings::read().integer("death_time_cost")));
  Value next = chapter;
  next.set("time_current", left);
  // Set both ways, so a defeat that leaves time also clears a mark set before.
  next.set("pending_day_end", left == 0);
  return next;
}

void BalanceRevisionRules::migrate_time(Value& run) {
  const Value chapter = run["chapter1"];
  // Without this flag, a prince who has since risen in level could be given time again by a later
  // call.
  if (chapter["flags"].flag("time_rules_v6")) return;
  const Value settings = BalanceSettings::read();
  const int64_t levels = settings.integer("levels_per_time_point");
  if (levels <= 0 || !settings.has("meta_time_per_level")) {
    Log::error("The balance file lacks levels_per_time_point or meta_time_per_level.");
    return;  // so that a later load can still do it
  }
  const int64_t growth = std::max<int64_t>(0, run["meta_snapshot"].integer("time"));
  const int64_t level = std::max<int64_t>(1, chapter["prince"].integer("level", 1));
  // The level counts from 1 and in whole steps: with 5 levels per point, level 5 adds nothing to
  // the 30 and level 11 adds 2.
  const int64_t target =
      BoundedInteger::add(BoundedInteger::share(growth, settings.integer("meta_time_per_level")),
                          30 + (level - 1) / levels);
  // Time is only raised, never taken. Both fields get the same gain, so what was spent stays
  // spent: 20 of 28 with a target of 32 becomes 24 of 32.
  const int64_t gain =
      std::max<int64_t>(0, BoundedInteger::add(target, -chapter.integer("time_max")));
  for (const char* time : {"time_max", "time_current"}) {
    run.set("chapter1", time, BoundedInteger::add(chapter.integer(time), gain));
  }
  run.set("chapter1", "flags", "time_rules_v6", true);
  run.set("chapter1", "flags", "economy_seed", run["run_seed"].to_text());
}

Value BalanceRevisionRules::legacy_reward(const Value& run, const Value&) {
  return LegacyProgress::reward(run);
}

int64_t BalanceRevisionRules::stable_roll(const Value& chapter, const std::string& context,
                                          int64_t limit) {
  // Chapters without a seed of their own share this one and so roll alike.
  const std::string seed = chapter["flags"].text_or("economy_seed", "legacy-v6");
  // A limit of 0 or less counts as 1, which keeps the modulo defined and yields 0.
  return Sha256::first_word(seed + "/" + context) % std::max<int64_t>(1, limit);
}

Value BalanceRevisionRules::daily_offers(const Value& chapter, const Value& shop,
                                         const ContentDB* content) {
  const int64_t day = chapter.integer("day");
  const std::string context = "shop/" + shop.text("id") + "/" + std::to_string(day) + "/";
  std::vector<std::pair<int64_t, Value>> ranked;
  for (const Value& offer : shop["offers"]) {
    if (offer.integer("minimum_day", 1) > day) continue;
    int64_t rank =
        stable_roll(chapter, context + offer["id"].to_text(), ArtifactAcquisitionRules::RANK_SCALE);
    const std::string artifact_id = offer.text("artifact_id");
    const Value artifact = content && !artifact_id.empty()
                               ? content->get_definition("artifacts", artifact_id)
                               : Value();
    // Without content, or for an offer that is no known artifact, the plain roll stays the rank.
    // The owned count is read anew on each call, so a purchase can reorder the same day's list.
    if (!artifact.empty()) {
      const int64_t owned = ArtifactAcquisitionRules::owned_count(chapter, artifact_id);
      rank = ArtifactAcquisitionRules::rank_key(
          rank, ArtifactAcquisitionRules::weight_for_definition(artifact, owned));
    }
    ranked.emplace_back(rank, offer);
  }
  // The lowest ranks win. Equal ranks are settled by id, as the sort itself promises no order
  // among them.
  std::ranges::sort(ranked, [](const auto& left, const auto& right) {
    return left.first != right.first ? left.first < right.first
                                     : left.second["id"].to_text() < right.second["id"].to_text();
  });
  // A negative count must become 0 before the cast, or it would turn into a huge size and show
  // everything.
  const auto shown = static_cast<size_t>(
      std::max<int64_t>(0, BalanceSettings::read().integer("shop_daily_count")));
  Value offers = Value::array();
  for (size_t i = 0; i < std::min(ranked.size(), shown); ++i) offers.push(ranked[i].second);
  return offers;
}
