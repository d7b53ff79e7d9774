/*
 * Creates the third chapter's document, checks its form and tells whether a dungeon or the whole
 * chapter was properly finished. validate looks at the version and at the kinds of values, not at
 * whether the states fit together. That is left to safe_clear and valid_completion, which compare
 * receipts with other records of the same document or run and answer false as soon as one
 * disagrees. They change nothing, so they can be asked at any time.
 */
#include "services/campaign/chapter3_state.h"

#include "core/faults.h"
#include "core/is.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"

namespace {

constexpr int64_t kLastDay = 21;
// What the last day pays when no artifact can be offered.
constexpr int64_t kGoldReward = 80;

// A dungeon that nobody has entered yet.
Value closed_dungeon() {
  return Object{{"unlocked", false},
                {"closed", false},
                {"endpoint_complete", false},
                {"safe_clear_receipt", nullptr}};
}

// Whether the receipt of the last day tells of the battle that was won.
bool is_sound_receipt(const Value& receipt, const Value& run) {
  // The pursuer must name the same battle as the receipt. An empty id is refused on its own,
  // because a fresh document also holds an empty battle_id and the two would agree. The XP must be
  // what the revive rules give for this run: 320, or 160 after a revive on day 21.
  const Value pursuer = run["chapter3"]["pursuer"];
  const std::string& battle_id = receipt.text("battle_id");
  return receipt["run_id"] == run["run_id"] && receipt["milestone_day"] == kLastDay &&
         receipt.text("result") == "victory" &&
         receipt["xp_granted"] == BattleReviveRules::milestone_xp(run, kLastDay) &&
         receipt["remaining_groups"] == 0 && !battle_id.empty() &&
         pursuer.text("battle_id") == battle_id && pursuer.text("state") == "completed" &&
         Is::hash(receipt["input_hash"]) && Is::hash(receipt["event_hash"]) &&
         Is::hash(receipt["result_hash"]);
}

// Whether the last reward is the one claimed, and the prince has it.
bool is_sound_reward(const Value& reward, const Value& run) {
  // The receipt's reward has to equal the claim stored with the chapter in full, not just in its
  // kind.
  if (!reward.is_object() || reward != run["chapter3"]["source_claims"]["milestone/day21/reward"]) {
    return false;
  }
  if (reward.text("kind") == "artifact") {
    return run["chapter1"]["inventory"]["artifact_ids"].contains(reward["id"]);
  }
  // Gold is checked by its amount, 80 or 40 after a revive that day, and not against what the
  // prince holds now, whereas an artifact must still be in the inventory.
  return reward.text("kind") == "gold" &&
         reward["amount"] == BattleReviveRules::reward_amount(run, kLastDay, kGoldReward);
}

}  // namespace

Value Chapter3State::create() {
  return Object{{"schema_version", SCHEMA_VERSION},
                {"intro_seen", false},
                {"forge", closed_dungeon()},
                {"archive", closed_dungeon()},
                {"isaac", Object{{"state", "unmet"}, {"victories", 0}}},
                {"gray", Object{{"state", "unavailable"}}},
                {"magic", Object{{"state", "unavailable"}}},
                {"olivia", Object{{"state", "unavailable"}, {"helped_day", 0}}},
                {"pursuer", Object{{"state", "waiting"}, {"prepared", false}, {"battle_id", ""}}},
                {"source_claims", Object{}},
                {"partner_profile_ids", Value::array()},
                {"consumed_events", Value::array()},
                {"commission_by_day", Object{}},
                {"world_dialogue", nullptr},
                {"hooks", Object{{"gray_ch4", false}, {"magic_ch4", false}, {"olivia_ch4", false}}},
                {"text_revision", "placeholder_v1"}};
}

// Examines what the rules rely on; the conversation is looked at by those who lead it.
Value Chapter3State::validate(const Value& domain) {
  Value errors = Value::array();
  const Faults faults(errors);
  // With another version the fields may mean something else, so the checks below are not applied
  // and this stays the only error.
  if (!faults.require(domain["schema_version"] == SCHEMA_VERSION, "unsupported chapter3 domain")) {
    return errors;
  }
  faults.require_each(domain,
                      {"forge", "archive", "isaac", "gray", "magic", "olivia", "pursuer",
                       "source_claims", "commission_by_day", "hooks"},
                      Is::object, "invalid chapter3.%s");
  faults.require_each(domain, {"partner_profile_ids", "consumed_events"}, Is::array,
                      "invalid chapter3.%s");
  faults.require(domain["intro_seen"].is_bool(), "invalid chapter3 intro flag");
  for (const auto& [id, key] : DUNGEONS) {
    const Value dungeon = domain[key];
    // The check of the objects above has already reported this one; going on would add further
    // faults for the same cause.
    if (!dungeon.is_object()) continue;
    faults.require_each(dungeon, {"unlocked", "closed", "endpoint_complete"}, Is::truth,
                        "invalid chapter3 dungeon flag");
    faults.require(Is::object_or_null(dungeon["safe_clear_receipt"]),
                   "invalid chapter3 safe clear receipt");
  }
  return errors;
}

bool Chapter3State::safe_clear(const Value& domain, const std::string& dungeon) {
  // The exit must be recorded twice, as the dungeon's receipt and as the claim of that expedition.
  // Both must say withdrawn and name the dungeon in full, so "forge" is compared as
  // "dungeon_ch3_forge". A defeat leaves a claim with another outcome and does not pass.
  const Value receipt = domain[dungeon]["safe_clear_receipt"];
  const std::string& exploration_id = receipt.text("exploration_id");
  const Value claim = domain["source_claims"]["exploration-exit/" + exploration_id];
  const auto is_withdrawal = [&](const Value& record) {
    return record.text("outcome") == "withdrawn" &&
           record.text("dungeon_id") == "dungeon_ch3_" + dungeon;
  };
  return !exploration_id.empty() && is_withdrawal(receipt) && is_withdrawal(claim);
}

// Lets the receipt, the pursuer, the reward and the lock each confirm the others.
bool Chapter3State::valid_completion(const Value& run) {
  const Value campaign = run["campaign"];
  const Value chapter = run["chapter1"];
  const Value receipt = campaign["milestones"]["day21"];
  const Value battle = run["battle_in_progress"];
  // The battle may already have been cleared from the run; if it is still there, it has to match
  // the final record. The action lock must still be set, as it was when day 21 ended the quests.
  return ChapterContext::active_chapter(run) == 3 && chapter.integer("day") == kLastDay &&
         campaign.flag("chapter3_complete") && is_sound_receipt(receipt, run) &&
         is_sound_reward(receipt["reward"], run) && chapter["flags"].flag("chapter3_action_lock") &&
         (battle.is_null() || CycleProgressionRules::final_record_matches(run, battle));
}
