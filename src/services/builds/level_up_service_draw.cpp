/*
 * Puts together the choice of four upgrades that waits for the player after a level-up, along with
 * a full record of how each came about. generate_choice checks content, seed, waiting groups and
 * candidates before it asks for a stream, so a refusal draws nothing. draw_slots then fills the
 * slots one after the other from that single stream; each slot rolls a quality and then weighs the
 * candidates of that quality. The ids drawn so far are handed to the next slot, which keeps the
 * four distinct. The chapter and the holder are only read, so the caller has to store the result.
 */
#include <algorithm>
#include <string>

#include "core/failure.h"
#include "core/text_format.h"
#include "services/builds/level_up_candidates.h"
#include "services/builds/level_up_service.h"
#include "sim/rules/bounded_integer.h"

using std::string_view;

namespace {

using BoundedInteger::kWhole;

// The quality that a roll from 1 to 10000 asks for.
string_view quality_for_roll(int64_t roll) {
  // Takes each share off the roll until the rest fits. If the shares were 6000, 3000 and 1000, a
  // roll of 8500 would miss the first, become 2500 and land in the second. The shares have to add
  // up to kWhole for every roll to find its quality.
  for (const auto& [quality, share] : LevelUpCandidates::QUALITY_BP) {
    if (roll <= share) return quality;
    roll -= share;
  }
  return {};
}

// Where to look when there is nothing of a quality: first for something better.
Value quality_fallback_order(string_view requested) {
  // Each order names all three qualities, so a slot finds something as long as one unpicked
  // candidate of any of them is left.
  if (requested == "common") return Value::array({"common", "uncommon", "rare"});
  if (requested == "uncommon") return Value::array({"uncommon", "rare", "common"});
  return Value::array({"rare", "uncommon", "common"});
}

// Draws one of the candidates that are left and tells how: {slot, …, selected_id, …}. There are
// always enough of them.
Value draw_slot(Xoshiro128SS& stream, const Value& candidates, const Value& picked_ids) {
  // The slot number is the count of ids picked before it, so it runs from 0 to 3.
  Value record = Object{{"slot", picked_ids.size()}};
  const auto note_stream = [&](const char* when) { record.set(when, stream.snapshot()); };
  note_stream("quality_rng_before");
  const int64_t roll = stream.next_int_closed(1, kWhole);
  const string_view requested = quality_for_roll(roll);
  record.set("quality_roll", roll);
  note_stream("quality_rng_after");
  record.set("requested_quality", requested);
  const Value order = quality_fallback_order(requested);
  record.set("fallback_order", order);
  Value searched = Value::array();
  // A fallback rolls no new quality: the first roll stands, and the search goes down the order
  // until a pool isn't empty.
  for (const Value& quality : order) {
    Value pool = Value::array();
    Value ids = Value::array();
    Value weights = Value::array();
    for (const Value& candidate : candidates) {
      // Pools shrink from slot to slot, because an upgrade that was drawn once is left out from
      // then on.
      if (candidate["rarity"] != quality || picked_ids.contains(candidate["id"])) continue;
      pool.push(candidate);
      ids.push(candidate["id"]);
      weights.push(candidate["weight"]);
    }
    // Noted before the test for an empty pool, so that the record also shows the qualities that
    // were searched in vain.
    searched.push(Object{{"quality", quality}, {"candidate_ids", ids}, {"weights", weights}});
    if (pool.empty()) continue;
    note_stream("selection_rng_before");
    // Pool, ids and weights are filled in step, so this one index fits all three of them.
    const int64_t index = stream.weighted_index(weights);
    note_stream("selection_rng_after");
    record.set("used_quality", quality);
    record.set("fallback_used", quality.as_text() != requested);
    record.set("searched_pools", searched);
    record.set("eligible_candidates", pool);
    record.set("selected_index", index);
    record.set("selected_id", ids[index]);
    break;
  }
  return record;
}

// Draws all candidates of a choice, one after the other, and keeps how each of them came about.
Value draw_slots(Xoshiro128SS& stream, const Value& candidates) {
  const Value none = Value::array();
  Value drawn = Object{{"candidate_ids", none},           {"candidate_snapshots", none},
                       {"requested_quality_slots", none}, {"quality_slots", none},
                       {"fallback_records", none},        {"slot_records", none},
                       {"rng_before", stream.snapshot()}};
  for (size_t i = 0; i < LevelUpService::CHOICE_SIZE; ++i) {
    // The slots share one stream and depend on the ids before them; another order of drawing would
    // give another choice.
    const Value slot = draw_slot(stream, candidates, drawn["candidate_ids"]);
    drawn.push("candidate_ids", slot["selected_id"]);
    // The index counts within the pool of this slot, not within all candidates, so the snapshot
    // must be taken from the slot's own list.
    drawn.push("candidate_snapshots", slot["eligible_candidates"][slot.integer("selected_index")]);
    drawn.push("requested_quality_slots", slot["requested_quality"]);
    drawn.push("quality_slots", slot["used_quality"]);
    drawn.push("slot_records", slot);
    // The other lists get an entry for each slot; fallback_records may stay shorter or empty.
    if (!slot.flag("fallback_used")) continue;
    drawn.push("fallback_records", Object{{"slot", slot["slot"]},
                                          {"requested", slot["requested_quality"]},
                                          {"used", slot["used_quality"]},
                                          {"fallback_order", slot["fallback_order"]}});
  }
  drawn.set("rng_after", stream.snapshot());
  return drawn;
}

// Levels and passives that were gained so far tell one choice from the next.
std::string context_id(const Value& chapter, const Value& holder) {
  // Upgrades at levels 2 and 1 add up to 3, which ends the id in "/level-up/0003". For the same
  // holder the id changes only with this sum.
  int64_t sequence = 0;
  for (const auto& [id, level] : chapter["prince"]["upgrade_levels"].members()) {
    sequence = BoundedInteger::add(sequence, level.as_int());
  }
  return holder.text_or("exploration_id", "exploration") +
         TextFormat::fill("/level-up/%04d", {sequence});
}

}  // namespace

Value LevelUpService::generate_choice(const ContentDB& content, RngService& rng,
                                      const Value& chapter, const Value& holder,
                                      int64_t remaining_groups) {
  if (!content.is_loaded()) return failure("content_unavailable", "ContentDB must be loaded");
  if (rng.get_run_seed().empty()) {
    return failure("rng_unavailable", "level-up RNG service is unavailable");
  }
  if (remaining_groups <= 0) {
    return failure("invalid_remaining_groups", "remaining level-up groups must be positive");
  }
  const Value eligible = LevelUpCandidates::_eligible_candidates(content, chapter);
  if (!eligible.flag("ok")) return eligible;
  const Value candidates = eligible["candidates"];
  // draw_slot counts on an unpicked candidate for every slot, so too few are refused before the
  // first draw, with the ids that were found.
  if (candidates.size() < CHOICE_SIZE) {
    Value refusal = failure("insufficient_level_up_candidates",
                            "exactly four distinct legal level-up candidates are required");
    refusal.set("eligible_candidate_ids", Value::array());
    for (const Value& candidate : candidates) {
      refusal.push("eligible_candidate_ids", candidate["id"]);
    }
    return refusal;
  }
  const std::string context = context_id(chapter, holder);
  // Part of the id comes from the holder, so it is checked before it names a stream and becomes
  // part of choice_id.
  if (!RngService::is_valid_context_id(context)) {
    return failure("invalid_rng_context", "derived level-up RNG context is invalid");
  }
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_LEVEL_UP, context);
  if (!stream) return failure("rng_unavailable", "level-up RNG stream unavailable");

  Value choice = draw_slots(*stream, candidates);
  Value distribution = Object{};
  for (const auto& [quality, share] : LevelUpCandidates::QUALITY_BP) {
    distribution.set(quality, share);
  }
  const Value history = chapter["prince"]["level_up_choice_history"];
  const Value policy =
      Object{{"version", "phase5-frozen-dynamic-v1"},
             {"default_weight", LevelUpCandidates::DEFAULT_WEIGHT},
             {"priority",
              Value::array({"recent_core_50", "consecutive_unselected_60", "equipped_synergy_150",
                            "learned_unequipped_synergy_120", "default_100"})},
             {"weight_context", eligible["weight_context"]}};
  // These fields join the record of the draw in one object. selected_id starts empty, and a
  // history that isn't an array counts as 0 earlier choices.
  choice.set_all({{"schema_version", CHOICE_SCHEMA_VERSION},
                  {"upgrade_pool_version", "phase6b-four-specialties-v1"},
                  {"type", "level_up"},
                  {"choice_id", "choice/" + context},
                  {"quality_distribution_bp", distribution},
                  {"eligible_candidates", candidates},
                  {"remaining_groups", remaining_groups},
                  {"selected_id", ""},
                  {"rng_context_id", context},
                  {"history_count_before", history.is_array() ? history.size() : 0},
                  {"weight_policy", policy}});
  return Object{{"ok", true}, {"choice", choice}};
}
