/*
 * Examines the player's profile, the cycle in a meta document, and adds its messages to the
 * caller's array. What is required depends on the lifecycle and on the stage of each journal: a
 * draft, an ended run or a chapter's end is looked at closely while it is under way and passed
 * over otherwise. Whole runs held in these places go through `_validate_run`, and the identity
 * checks tie them to the active run or to their journal. Most checks are independent, so one fault
 * in the profile does not hide the others.
 */
#include <algorithm>
#include <set>

#include "core/is.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/state_checks/state_validator.h"
#include "sim/rng/rng_service.h"

namespace {

// The directions that every profile has; the advanced ones came later.
constexpr auto kFirstDirections = [] {
  // Copies the first six entries of `DIRECTIONS`, so the order of that list matters: moving
  // another entry among them changes which directions `check_growth` demands of each profile.
  std::array<std::string_view, 6> first;
  std::copy_n(MetaCycleRules::DIRECTIONS.begin(), first.size(), first.begin());
  return first;
}();

// Whether a list holds texts of which none comes twice.
bool are_distinct_texts(const Value& list) {
  std::set<std::string_view> seen;
  // `insert` tells in `second` whether the text was new, so a, b, a fails at the third entry. An
  // empty list passes; callers that need a certain number must check the count themselves.
  return std::ranges::all_of(
      list, [&](const Value& id) { return id.is_text() && seen.insert(id.as_text()).second; });
}

// Examines the journals in which a run stands while it is decided.
void check_journals(const Value& cycle, const Faults& faults) {
  Value& errors = faults.errors();
  const Value final_challenge = cycle["final_challenge"];
  // The working run is examined while the challenge is active and is an object; in any other stage
  // this check passes over it.
  if (final_challenge.text("stage") == "active" && final_challenge["working_run"].is_object()) {
    StateValidator::_validate_run(final_challenge["working_run"], errors);
  }
  faults.require(!cycle.has("intro_seen_run_id") || cycle["intro_seen_run_id"].is_text(),
                 "intro marker must be a string");
  if (!cycle.has("battle_revive")) return;
  const Value revive = cycle["battle_revive"];
  // An unknown stage is reported and ends the check, while "committed" ends it without a message.
  // Just "retry" still needs its snapshot and goes on to the tests below.
  if (!faults.require(Is::one_of(revive["stage"], {"retry", "committed"}),
                      "invalid revive journal") ||
      revive.text("stage") != "retry") {
    return;
  }
  // A retry returns to a battle of the run being played, so the journal must name that run and the
  // profile must still be in it.
  faults.require(
      cycle.text("lifecycle") == "active_run" && revive["run_id"] == cycle["active_run_id"],
      "revive identity mismatch");
  if (faults.require(revive["working_run"].is_object(), "revive snapshot missing")) {
    StateValidator::_validate_run(revive["working_run"], errors);
  }
}

// Examines what every profile has, whatever the player is doing.
void check_profile(const Value& cycle, const Faults& faults) {
  faults.require(RngService::is_valid_context_id(cycle.text("profile_id")),
                 "profile identity is required");
  faults.require_each(cycle, {"balance", "revision", "run_count", "difficulty"}, Is::not_negative,
                      "profile %s must be a nonnegative integer");
  faults.require(Is::one_of(cycle["lifecycle"], {"meta_ready", "start_draft", "activating",
                                                 "active_run", "terminal_choices", "settlement"}),
                 "invalid profile lifecycle");
  faults.require_each(cycle,
                      {"levels", "investments", "start_draft", "terminal_run", "settlement",
                       "settlements", "operations", "ad_requests", "ad_rights"},
                      Is::object, "profile %s must be an object");
}

// Examines what the player has bought to grow between runs.
void check_growth(const Value& cycle, const Faults& faults) {
  for (const char* bucket : {"levels", "investments"}) {
    for (const std::string_view direction : kFirstDirections) {
      // All twelve amounts, six directions in each of two buckets, are required here, unlike the
      // advanced ones below, which may be missing.
      if (Is::not_negative(cycle[bucket][direction])) continue;
      faults.report("invalid permanent growth " + std::string(bucket) + "/" +
                    std::string(direction));
    }
  }
  const Value levels = cycle["levels"];
  faults.require(levels.integer("starting_candidates") <= 2,
                 "starting candidate level exceeds two");
  for (const std::string_view direction : MetaCycleRules::ADVANCED_DIRECTIONS) {
    for (const char* bucket : {"levels", "investments"}) {
      const Value amounts = cycle[bucket];
      // A profile may lack an advanced direction, so absence is accepted and a present amount must
      // not be negative. The message names the direction alone, so bad amounts in both buckets
      // give the same message twice.
      if (!amounts.has(direction) || Is::not_negative(amounts[direction])) continue;
      faults.report("invalid advanced growth " + std::string(direction));
    }
    faults.require(levels.integer(direction) <= MetaCycleRules::ADVANCED_MAX_LEVEL,
                   "advanced growth exceeds cap");
  }
}

// The starting artifacts that have been picked, in a draft that lets pick several.
void check_picks(const Value& draft, bool is_activating, const Faults& faults) {
  // A draft without this list lets the player pick one artifact, which `check_draft` examines
  // through selected_id.
  if (!draft.has("selected_ids")) return;
  const Value picks = draft["selected_ids"];
  const int64_t count = draft.integer("pick_count");
  if (!faults.require(picks.is_array() && count >= 1 && count <= 3,
                      "invalid starting pick count")) {
    return;
  }
  faults.require(are_distinct_texts(picks), "starting picks must be distinct IDs");
  const Value pool = draft["pool"];
  // Each pick must be the ID of some artifact in the draft's pool. The pool is searched rather
  // than the current candidates, since earlier picks are no longer among those on offer.
  faults.require(std::ranges::all_of(picks,
                                     [&](const Value& pick) {
                                       return std::ranges::any_of(pool, [&](const Value& artifact) {
                                         return artifact["id"] == pick;
                                       });
                                     }),
                 "starting pick outside frozen pool");
  const auto picked = static_cast<int64_t>(picks.size());
  const Value offered = draft["candidate_ids"];
  // The number of picks must fit the lifecycle. With a pick_count of 2, none or one may be picked
  // while the draft is open, and exactly two once the run is activating. While it is open, a
  // picked artifact must also be gone from the candidates, or it could be picked again.
  if (is_activating) {
    faults.require(picked == count, "all starting picks required before activation");
  } else {
    faults.require(
        picked < count &&
            std::ranges::none_of(picks, [&](const Value& pick) { return offered.contains(pick); }),
        "invalid unfinished starting picks");
  }
}

// Examines the artifacts among which the player chooses before a run.
void check_draft(const Value& cycle, const Faults& faults) {
  const std::string& lifecycle = cycle.text("lifecycle");
  const bool is_activating = lifecycle == "activating";
  if (!is_activating && lifecycle != "start_draft") return;
  const Value draft = cycle["start_draft"];
  const Value candidates = draft["candidate_ids"];
  const size_t count = candidates.size();
  // The stored count must equal the length of the list, and both must lie between three and five:
  // four candidates with a candidate_count of 3 fail. The IDs are compared with each other just
  // when this holds.
  if (faults.require(
          candidates.is_array() && draft["candidate_count"] == count && count >= 3 && count <= 5,
          "invalid starting candidate count")) {
    faults.require(are_distinct_texts(candidates), "starting candidates must be distinct IDs");
  }
  // An open draft needs no selection yet. Once activating, the chosen ID must be among the
  // candidates, also in a draft with several picks.
  faults.require(!is_activating || candidates.contains(draft["selected_id"]),
                 "activation requires one selected artifact");
  check_picks(draft, is_activating, faults);
}

// Examines the run that has ended while its last choices are open.
void check_terminal(const Value& cycle, const Faults& faults) {
  if (cycle.text("lifecycle") != "terminal_choices") return;
  const Value run = cycle["terminal_run"];
  // The snapshot must be of the run that the profile still names as active, and must either carry
  // its ending or be marked as waiting for it.
  faults.require(run["run_id"] == cycle["active_run_id"] &&
                     (run.has("phase7_terminal") || run.flag("phase7_terminal_pending")),
                 "terminal snapshot identity mismatch");
  StateValidator::_validate_run(run.as_object(), faults.errors());
}

// Examines the run that a finished chapter is about to write.
void check_target(const Value& journal, const Faults& faults) {
  const Value target = journal["target_run"];
  if (!target.is_object()) return;
  StateValidator::_validate_run(target, faults.errors());
  // The hash is worked out again from the target and compared with the stored one, so whoever
  // changes target_run must renew target_hash with `payload_hash`. A journal without a target run
  // passes, as it may not have been prepared yet.
  faults.require(CampaignTransition::payload_hash(target) == journal["target_hash"].to_text(),
                 "campaign target payload mismatch");
  faults.require(Is::positive(journal["target_generation"]), "campaign target generation required");
}

}  // namespace

void StateValidator::_validate_cycle(const Value& cycle, Value& errors) {
  const Faults faults(errors);
  // Everything below reads fields of the cycle, so another kind of value gets this one message and
  // nothing more.
  if (!faults.require(cycle.is_object(), "profile cycle must be an object")) return;
  for (const Value& error : CycleProgressionRules::validate_cycle(cycle)) errors.push(error);
  check_journals(cycle, faults);
  check_profile(cycle, faults);
  check_growth(cycle, faults);
  faults.require(cycle["investment_repair"].is_array() && cycle["unlocked_difficulties"].is_array(),
                 "profile repair/unlock lists are required");
  check_draft(cycle, faults);
  check_terminal(cycle, faults);
  const Value journal = cycle["campaign_transition"];
  // Null means that no chapter's end is being recorded. The cycle goes along because an
  // uncommitted journal must belong to its active run.
  if (!journal.is_null()) _validate_campaign_transition(journal, cycle, errors);
}

// Examines the journal of a chapter's end, and until that is committed also the runs in it.
void StateValidator::_validate_campaign_transition(const Value& journal, const Value& cycle,
                                                   Value& errors) {
  const Faults faults(errors);
  if (!faults.require(journal.is_object(), "campaign transition must be an object")) return;
  const int64_t day = journal.integer("milestone_day");
  const std::string& stage = journal.text("stage");
  const std::string& run_id = journal.text("run_id");
  faults.require(journal["schema_version"] == 1 && (day == 7 || day == 14 || day == 21) &&
                     Is::one_of(journal["stage"], CampaignTransition::STAGES),
                 "unsupported campaign transition");
  faults.require(Is::not_negative(journal["revision"]), "invalid campaign transition revision");
  faults.require(journal["operations"].is_object(), "campaign operation receipts required");
  // The ID is built from the run and the day and can be worked out again: for run r1 and day 14 it
  // must be r1/milestone/14.
  faults.require(journal.text("transaction_id") == run_id + "/milestone/" + std::to_string(day),
                 "campaign transaction identity mismatch");
  const Value scale = journal["reward_scale_bp"];
  faults.require(!journal.has("reward_scale_bp") || scale == 5000 || scale == 10000,
                 "invalid milestone reward scale");
  const Value xp = journal["xp_granted"];
  // The receipt must equal what the journal itself yields. Zero is also accepted in the stage
  // "locked_result", and in later stages just if it is the computed amount.
  faults.require(
      xp == CampaignTransition::milestone_xp(journal) || (xp == 0 && stage == "locked_result"),
      "invalid milestone XP receipt");
  faults.require_each(journal, {"input_hash", "event_hash", "result_hash"}, Is::hash,
                      "invalid milestone %s");
  // A committed journal is kept as a receipt, so the checks above still hold for it, but it needs
  // neither its runs nor a match with the active run, which may have changed since.
  if (stage == "committed") return;
  faults.require(
      cycle.text("lifecycle") == "active_run" && journal["run_id"] == cycle["active_run_id"],
      "active campaign journal identity mismatch");
  // Both runs are required until the commit. `continue` lets the second be examined when the first
  // is missing, and two equal runs cost little, since `_validate_run` remembers its findings.
  for (const char* field : {"locked_run", "working_run"}) {
    const Value run = journal[field];
    if (!run.is_object()) {
      faults.report("campaign journal requires " + std::string(field));
      continue;
    }
    faults.require(run["run_id"] == journal["run_id"], "campaign snapshot identity mismatch");
    _validate_run(run, errors);
  }
  check_target(journal, faults);
}
