/*
 * Offers and hands over the artifact that rewards the end of the second and the third chapter. An
 * offer picks a pool by the dungeons cleared, leaves out what is owned or disabled, and shuffles
 * the rest with the run's saved random streams into a choice. Taking one adds it to the inventory
 * and writes a claim into the chapter's source_claims. That claim ties the two steps together:
 * once it stands, another offer answers with an empty choice. Where no artifact is left to offer,
 * the offer writes the claim itself.
 */
#include "services/milestones/final_artifacts.h"

#include <algorithm>
#include <string>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/legacy_progress.h"
#include "services/content/word_list.h"
#include "sim/rng/rng_service.h"

namespace {

// The claim under this key is a plain text, the id of the artifact taken or an empty text when
// none was left. The claim of day 21 is an object instead.
constexpr char kClaim14[] = "milestone/day14/reward";
// The sum before BattleReviveRules::reward_amount has worked on it, so what is paid can differ.
constexpr int64_t kGold = 80;

// What can be offered, how many of it at once, and what the choice is called.
struct Pool {
  // Goes into the choice and from there into the claim of day 21, and is_in_pool looks a pool up
  // by it. Saved data therefore depends on this text staying the same.
  const char* source_code;
  // Added to the transaction id as the context of the shuffle, so each pool is shuffled under a
  // context of its own.
  const char* context;
  // An upper limit: a pool of 3 with only 2 candidates left offers 2.
  size_t size;
  WordList ids;
};

constexpr Pool kPools[] = {{"CH2_FINAL_A",
                            "/final-ch2_final_a",
                            3,
                            {"artifact_ch2_riposte_bracelet", "artifact_ch2_pass_hunting_horn",
                             "artifact_ch2_clean_candle_lamp", "artifact_ch2_stoneheart_contract",
                             "artifact_ch1_blood_covenant", "artifact_ch1_summon_bond",
                             "artifact_ch2_red_communion", "artifact_ch2_bleeding_tempo",
                             "artifact_ch2_arcanist_ledger", "artifact_ch2_bleeding_survivor"}},
                           {"CH2_FINAL_S",
                            "/final-ch2_final_s",
                            2,
                            {"artifact_ch1_sanguine_crown", "artifact_ch1_legion_pact",
                             "artifact_ch2_final_bleedmark", "artifact_ch2_final_stoneoath"}},
                           {"CH3_FINAL_A",
                            "/final-ch3_final_a",
                            3,
                            {"artifact_ch3_armor_medal", "artifact_ch3_bloodweave_wrap",
                             "artifact_ch3_silent_lampshade", "artifact_ch3_twin_feather_knot",
                             "artifact_ch1_blood_covenant", "artifact_ch1_time_sand_fragment"}},
                           {"CH3_FINAL_S",
                            "/final-ch3_final_s",
                            2,
                            {"artifact_ch3_red_oath_seal", "artifact_ch3_page_timewheel"}}};
// These four names depend on the order of kPools. Moving a row there without changing the index
// here would offer the wrong pool and still compile.
constexpr const Pool& kSecondA = kPools[0];
constexpr const Pool& kSecondS = kPools[1];
constexpr const Pool& kThirdA = kPools[2];
constexpr const Pool& kThirdS = kPools[3];

Value ids_of(const Pool& pool) {
  Value ids = Value::array();
  for (const std::string_view id : pool.ids) ids.push(id);
  return ids;
}

// The inventory is kept under chapter1 for the whole run, also when the reward belongs to a later
// chapter.
bool owns(const Value& run, const Value& id) {
  return run["chapter1"]["inventory"]["artifact_ids"].contains(id);
}

// Those that exist, are in the game and not the prince's yet.
Value available(const ContentDB& content, const Value& run, const Value& ids) {
  Value candidates = Value::array();
  for (const Value& id : ids) {
    // An id without a definition has no enabled flag either, so it is passed over here without an
    // error. The third chapter refuses such an id beforehand in _candidates.
    const Value definition = content.get_definition("artifacts", id.as_text());
    if (definition.flag("enabled") && !owns(run, id)) {
      candidates.push(Object{{"id", id}, {"definition", definition}});
    }
  }
  return candidates;
}

// Shuffles the candidates and keeps the first pool.size of them. The run changes only once the
// shuffle has succeeded, so a failure leaves its random streams where they were.
Value draw(Value& run, const Value& journal, const Pool& pool, const Value& candidates) {
  const bool is_third = journal.integer("milestone_day") == 21;
  RngService rng;
  if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) {
    return failure(is_third ? "milestone RNG invalid" : "milestone RNG state invalid");
  }
  const std::string transaction = journal.text("transaction_id");
  const Value shuffled = rng.shuffle_stable_candidates(RngService::STREAM_REWARD,
                                                       transaction + pool.context, candidates);
  if (!shuffled.flag("ok")) return shuffled;
  Value ids = Value::array();
  Value snapshots = Value::array();
  for (const Value& candidate : shuffled["candidates"]) {
    if (ids.size() == pool.size) break;
    // Ids and definitions are pushed in step, so the same index in both lists means the same
    // artifact.
    ids.push(candidate["id"]);
    snapshots.push(candidate["definition"]);
  }
  // Saves how far the streams have moved. Without this the next draw would start again from the
  // old state.
  run.set("rng_streams", rng.export_state());
  return Object{
      {"ok", true},
      {"choice", Object{{"schema_version", 1},
                        {"type", is_third ? "chapter3_final_artifact" : "chapter2_final_artifact"},
                        {"choice_id", transaction + "/final-artifact"},
                        {"source_code", pool.source_code},
                        {"candidate_ids", ids},
                        {"candidate_snapshots", snapshots},
                        {"selected_id", ""}}}};
}

// The better artifacts of the second chapter have no others to stand in for them: whoever has most
// of them already chooses from the rest, and whoever has all goes on without.
Value offer_second(const ContentDB& content, Value& run, const Value& journal) {
  const Value chapter2 = run["chapter2"];
  // This is how the choices of day 14 come to an end: after take has written the claim, the next
  // offer finds it and answers with nothing to choose.
  if (chapter2["source_claims"].has(kClaim14)) return Object{{"ok", true}, {"choice", Object{}}};
  const bool both =
      chapter2["fortress"].flag("endpoint_complete") && chapter2["abbey"].flag("endpoint_complete");
  // One pool only, with no step down from the better one to the other. If all four artifacts of
  // CH2_FINAL_S are owned, the candidates are empty even if CH2_FINAL_A has some left.
  const Pool& pool = both ? kSecondS : kSecondA;
  const Value candidates = available(content, run, ids_of(pool));
  if (!candidates.empty()) return draw(run, journal, pool, candidates);
  // The claim is made with an empty id, so a later offer sees the reward as dealt with and does
  // not report it as given a second time.
  run.set("chapter2", "source_claims", kClaim14, "");
  return Object{{"ok", true},
                {"choice", Object{}},
                {"given", Object{{"type", "chapter2_final_artifact"},
                                 {"selected_id", ""},
                                 {"source_code", pool.source_code}}}};
}

Value give_gold(Value& run) {
  // Worked out once and then used for the purse, the claim and the answer, so that the three
  // agree.
  const int64_t amount = BattleReviveRules::reward_amount(run, 21, kGold);
  run.change("chapter1", [&](Value& chapter) { LegacyProgress::add_gold(chapter, amount); });
  run.set("chapter3", "source_claims", FinalArtifacts::REWARD_SOURCE,
          Object{{"kind", "gold"}, {"amount", amount}, {"source_code", "CH3_FINAL_GOLD"}});
  return Object{{"ok", true},
                {"choice", Object{}},
                {"given", Object{{"type", "chapter3_final_gold"},
                                 {"amount", amount},
                                 {"source_code", "CH3_FINAL_GOLD"}}}};
}

// Goes down in steps: the better pool if both dungeons are cleared, then the ordinary pool, then
// gold. Each step is reached only when the one before has no candidate, and a missing definition
// stops it with a failure.
Value offer_third(const ContentDB& content, Value& run, const Value& journal) {
  const Value chapter3 = run["chapter3"];
  if (chapter3["source_claims"].has(FinalArtifacts::REWARD_SOURCE)) {
    return Object{{"ok", true}, {"choice", Object{}}};
  }
  if (Chapter3State::safe_clear(chapter3, "forge") &&
      Chapter3State::safe_clear(chapter3, "archive")) {
    const Value found = FinalArtifacts::_candidates(content, run, ids_of(kThirdS));
    if (!found.flag("ok")) return found;
    if (!found["candidates"].empty()) return draw(run, journal, kThirdS, found["candidates"]);
  }
  const Value found = FinalArtifacts::_candidates(content, run, ids_of(kThirdA));
  if (!found.flag("ok")) return found;
  return found["candidates"].empty() ? give_gold(run)
                                     : draw(run, journal, kThirdA, found["candidates"]);
}

}  // namespace

Value FinalArtifacts::offer(const ContentDB& content, Value& run, const Value& journal) {
  // Any day other than 21 is handled as the second chapter, so the caller must not come here with
  // day 7.
  return journal.integer("milestone_day") == 21 ? offer_third(content, run, journal)
                                                : offer_second(content, run, journal);
}

bool FinalArtifacts::is_in_pool(const std::string& artifact_id, const std::string& source_code) {
  return std::ranges::any_of(kPools, [&](const Pool& pool) {
    return pool.source_code == source_code && pool.ids.contains(artifact_id);
  });
}

// Checks the whole list before filtering it. A definition that is missing is an error, while one
// that is merely disabled or already owned just drops out.
Value FinalArtifacts::_candidates(const ContentDB& content, const Value& run, const Value& ids) {
  for (const Value& id : ids) {
    if (content.get_definition("artifacts", id.as_text()).empty()) {
      return failure("missing formal reward: " + id.as_text());
    }
  }
  return Object{{"ok", true}, {"candidates", available(content, run, ids)}};
}

// Checks everything before it changes the run. It does not look whether the id is among the
// choice's candidates; MilestoneRewards::choose does that before it calls.
Value FinalArtifacts::take(const ContentDB& content, Value& run, const Value& choice,
                           const std::string& artifact_id) {
  const bool is_third = choice.text("type") == "chapter3_final_artifact";
  if (owns(run, artifact_id) || (is_third && run["chapter3"]["source_claims"].has(REWARD_SOURCE))) {
    return failure(is_third ? "Day21 reward already applied"
                            : "selected Day14 artifact is already owned");
  }
  if (!content.get_definition("artifacts", artifact_id).flag("enabled")) {
    return failure(is_third ? "Day21 reward unavailable"
                            : "selected Day14 artifact is unavailable");
  }
  Value owned = run["chapter1"]["inventory"]["artifact_ids"].as_array();
  // Works on a list of its own, which is then written back whole.
  SortedIds::add(owned, artifact_id);
  run.set("chapter1", "inventory", "artifact_ids", owned);
  if (is_third) {
    run.set(
        "chapter3", "source_claims", REWARD_SOURCE,
        Object{{"kind", "artifact"}, {"id", artifact_id}, {"source_code", choice["source_code"]}});
  } else {
    run.set("chapter2", "source_claims", kClaim14, artifact_id);
  }
  return Object{{"ok", true}};
}
