/*
 * Handles the rewards a player can get for watching an ad: another try at a lost battle, a better
 * upgrade choice, a doubled settlement and a faster battle speed. A request is checked and stored
 * as pending, and the callback closes it with an outcome, granting the reward on success. Since
 * the game can move on in between, the conditions are checked again at the grant, against the
 * battle, choice or settlement noted in the request. Rights are stored by run and placement, which
 * limits each placement to once a run; doubling is tracked in the settlement instead.
 */
#include "services/profile/ad_rights.h"

#include <algorithm>

#include "core/is.h"
#include "services/builds/level_up_candidates.h"
#include "services/builds/level_up_service.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/profile/profile_texts.h"
#include "services/profile/weighted_draw.h"
#include "sim/rng/rng_service.h"

using namespace profile_texts;

namespace {

constexpr char kRevive[] = "battle_revive";
constexpr char kUpgrade[] = "advanced_upgrade";
constexpr char kDouble[] = "settlement_double";

// Whether the last settlement can still be doubled.
bool can_double(const Value& cycle) {
  return Is::one_of(cycle["lifecycle"], {"settlement", "meta_ready"}) &&
         cycle["settlement"].text("ad_status") == "available";
}

bool is_playing(const Value& cycle) {
  return Is::one_of(cycle["lifecycle"], {"active_run", "terminal_choices"});
}

// Whether the run has already had what a placement gives.
bool is_used(const Value& cycle, const std::string& placement) {
  // Looks under the active run only, so a right from an earlier run does not count for the next.
  return cycle["ad_rights"][cycle.text("active_run_id")].has(placement);
}

// Notes in the request which battle or choice it is about.
Value ask_for_run(const ProfileChange& change, const std::string& placement, Value& request) {
  if (!is_playing(change.cycle)) return change.refuse("run_closed", kNoRun);
  if (is_used(change.cycle, placement)) return change.refuse("ad_used", kAdUsed);
  // Battle speed needs nothing from the run, so it is settled before the run document is asked
  // for.
  if (placement == "unlock_battle_speed") return change.done();
  if (!change.run.flag("ok")) return change.run;
  const Value run = change.run["document"];
  if (placement == kRevive) {
    if (!BattleReviveRules::available(change.cycle, run)) {
      return change.refuse("revive_closed", kNoReviveNow);
    }
    // Lets grant_revive tell later whether it is still the same lost battle.
    request.set("battle_fingerprint", BattleReviveRules::fingerprint(run));
    return change.done();
  }
  const Value context = MetaCycleRules::upgrade_context(run);
  // The better choice is drawn now and kept in the request. The callback hands out this very
  // choice and does not draw again.
  const Value better = AdRights::advanced_upgrade(change.content, run, context);
  if (better.flag("ok")) {
    request.set("entitlement",
                Object{{"fingerprint", context["fingerprint"]}, {"choice", better["choice"]}});
  }
  return better;
}

// Each of these answers whether it was granted, or a failure.
Value granted(bool is_granted) {
  return Object{{"ok", true}, {"granted", is_granted}};
}

Value grant_double(Value& cycle, const Value& request) {
  Value settlement = cycle["settlement"];
  // The id must match as well, so a request made for one settlement cannot double a later one.
  if (!can_double(cycle) || settlement["id"] != request["settlement_id"]) return granted(false);
  // With a base_reward of 120 and a balance of 500, ad_bonus becomes 120 and the balance 620. The
  // sum is checked before anything is written.
  const int64_t reward = settlement.integer("base_reward");
  const int64_t balance = cycle.integer("balance");
  if (!ProfileChange::can_add(balance, reward)) {
    return ProfileChange::refuse("overflow", kTooMuchBalance);
  }
  settlement.set("ad_status", "used");
  settlement.set("ad_bonus", reward);
  cycle.set("settlement", settlement);
  // The settlement is kept in two places, as the current one and in the list by id, and both have
  // to show that the bonus is used.
  cycle.set("settlements", settlement.text("id"), settlement);
  cycle.set("balance", balance + reward);
  return granted(true);
}

// Has the lost battle stand to be fought once more.
Value grant_revive(ProfileChange& change, const Value& request) {
  Value& cycle = change.cycle;
  const Value run = change.run["document"];
  if (!BattleReviveRules::available(cycle, run) ||
      BattleReviveRules::fingerprint(run) != request.text("battle_fingerprint")) {
    return granted(false);
  }
  const Value prepared = BattleReviveRules::prepare(run);
  if (!prepared.flag("ok")) return prepared;
  // The run to be fought again is held here as working_run, next to the receipt of the lost
  // battle; the run document itself is not written.
  cycle.set(kRevive, Object{{"run_id", run["run_id"]},
                            {"stage", "retry"},
                            {"working_run", prepared["run"]},
                            {"failed_receipt", prepared["failed_receipt"]},
                            {"request_id", request["id"]}});
  // Opens the cycle for play again, and the ended run is emptied with it so that the two do not
  // contradict each other.
  cycle.set("lifecycle", "active_run");
  cycle.set("terminal_run", Object{});
  return granted(true);
}

// Writes the right last, after every check has passed. Doubling leaves early because it belongs to
// a settlement and not to a run in play.
Value grant(ProfileChange& change, const Value& request) {
  Value& cycle = change.cycle;
  const std::string placement = request.text("type");
  if (placement == kDouble) return grant_double(cycle, request);
  if (!is_playing(cycle) || is_used(cycle, placement)) return granted(false);
  Value right = Object{{"unlocked", true}, {"request_id", request["id"]}};
  if (placement == kRevive || placement == kUpgrade) {
    if (!change.run.flag("ok")) return change.run;
  }
  if (placement == kRevive) {
    const Value revived = grant_revive(change, request);
    // Passes on both a failure and a plain refusal, so that no right is noted for a revival that
    // did not happen.
    if (!revived.flag("granted")) return revived;
  }
  if (placement == kUpgrade) {
    right = request["entitlement"];
    const Value context = MetaCycleRules::upgrade_context(change.run["document"]);
    // If the level-up has changed since the request, the stored choice belongs to an older one and
    // is not handed out.
    if (context["fingerprint"] != right["fingerprint"]) return granted(false);
  }
  cycle.set("ad_rights", cycle.text("active_run_id"), placement, right);
  return granted(true);
}

}  // namespace

Value AdRights::request(ProfileChange& change) {
  Value& cycle = change.cycle;
  const std::string id = change.arguments.text("request_id");
  const std::string placement = change.arguments.text("reward_type");
  // An id can be used once only, also after its request is closed, since closed requests stay in
  // the list.
  if (!RngService::is_valid_context_id(id) || cycle["ad_requests"].has(id)) {
    return change.refuse("request_id", kBadRequest);
  }
  for (const auto& [other, request] : cycle["ad_requests"].members()) {
    // Only one request can be open at a time, whatever its placement.
    if (request.text("status") == "pending") return change.refuse("ad_pending", kOtherAd);
  }
  Value request = Object{{"id", id},
                         {"profile_id", cycle["profile_id"]},
                         {"run_id", cycle["active_run_id"]},
                         {"type", placement},
                         {"status", "pending"},
                         {"settlement_id", ""}};
  if (placement == kDouble) {
    if (!can_double(cycle)) return change.refuse("ad_closed", kNoBonus);
    // Stays empty for the other placements, which are tied to the run.
    request.set("settlement_id", cycle["settlement"]["id"]);
  } else if (Is::one_of(placement, {kRevive, kUpgrade, "unlock_battle_speed"})) {
    const Value asked = ask_for_run(change, placement, request);
    if (!asked.flag("ok")) return asked;
  } else {
    return change.refuse("ad_type", kUnknownAd);
  }
  cycle.set("ad_requests", id, request);
  return change.done();
}

// Closes a pending request once. A callback for a request already closed answers ok and changes
// nothing, so a reward cannot be granted twice.
Value AdRights::callback(ProfileChange& change) {
  Value& cycle = change.cycle;
  const std::string id = change.arguments.text("request_id");
  const Value request = cycle["ad_requests"][id];
  if (!request.is_object()) return change.refuse("ad_expired", kLostAd);
  if (request.text("status") != "pending") {
    return Object{{"ok", true}, {"duplicate_callback", true}};
  }
  std::string outcome = change.arguments.text("outcome");
  if (!Is::one_of(outcome, {"success", "failed", "cancelled"})) {
    return change.refuse("ad_outcome", kBadOutcome);
  }
  const bool is_current =
      request["profile_id"] == cycle["profile_id"] && request["run_id"] == cycle["active_run_id"];
  if (!is_current) {
    // The profile or the run has changed since the request, so even a success gives nothing.
    outcome = "cancelled";
  } else if (outcome == "success") {
    const Value right = grant(change, request);
    if (!right.flag("ok")) return right;
    // The ad was watched, but the reward no longer fits the state of the game.
    if (!right.flag("granted")) outcome = "cancelled";
  } else if (request.text("type") == kRevive) {
    // A failed or cancelled ad counts as turning down the revival of this battle. The fingerprint
    // ties that to the one battle.
    cycle.set("revive_declined", request["battle_fingerprint"]);
  }
  cycle.set("ad_requests", id, "status", outcome);
  return change.done();
}

bool AdRights::cancel_pending(Value& cycle) {
  bool found = false;
  // The loop goes over a value held apart from the cycle, because it writes to the cycle's
  // ad_requests on the way.
  const Value requests = cycle["ad_requests"];
  for (const auto& [id, request] : requests.members()) {
    if (request.text("status") != "pending") continue;
    // A callback that arrives after this finds the request closed and is answered as a duplicate.
    cycle.set("ad_requests", id, "status", "cancelled");
    if (request.text("type") == kRevive) {
      cycle.set("revive_declined", request["battle_fingerprint"]);
    }
    found = true;
  }
  return found;
}

bool AdRights::speed_available(const Value& settings, int64_t speed, const Value& cycle) {
  // Speeds 1 and 2 are open to everyone and 6 may need the ad; any other number, such as 4, is
  // refused.
  if (speed != 6) return speed == 1 || speed == 2;
  return !settings.flag("speed_ad_gate") || is_used(cycle, "unlock_battle_speed");
}

// Draws a choice with at least one rare upgrade and the rest rare or uncommon. The same run seed
// and fingerprint start the same stream, so asking again with the same candidates gives the same
// result.
Value AdRights::advanced_upgrade(const ContentDB& content, const Value& run, const Value& context) {
  if (context.empty()) return ProfileChange::refuse("upgrade_missing", kNoLevelUp);
  const Value eligible = LevelUpCandidates::_eligible_candidates(content, run["chapter1"]);
  if (!eligible.flag("ok")) return eligible;
  Value pool = Value::array();
  Value rare = Value::array();
  for (const Value& candidate : eligible["candidates"]) {
    const std::string& rarity = candidate.text("rarity");
    if (rarity == "rare") rare.push(candidate);
    // Rare candidates go into both lists, so one drawn from the rare list can also be found and
    // removed in the pool.
    if (rarity == "rare" || rarity == "uncommon") pool.push(candidate);
  }
  // Checked before drawing: the first place needs a rare one, and the loop below removes one from
  // the pool each time and must not run out.
  if (pool.size() < LevelUpService::CHOICE_SIZE || rare.empty()) {
    return ProfileChange::refuse("upgrade_pool_short", kFewUpgrades);
  }
  // A generator of its own, built from the seed. The run's saved rng_streams are not touched, so
  // watching an ad does not shift later draws.
  RngService rng(run.text("run_seed"));
  Xoshiro128SS* const stream =
      rng.get_stream(RngService::STREAM_AD_UPGRADE, context.text("fingerprint"));
  if (!stream) return ProfileChange::refuse("upgrade_missing", kNoLevelUp);

  Value ids = Value::array();
  Value snapshots = Value::array();
  Value qualities = Value::array();
  while (ids.size() < LevelUpService::CHOICE_SIZE) {
    // The first place is drawn from the rare ones alone, the others from the whole pool by weight.
    const Value picked = weighted_draw(*stream, ids.empty() ? rare : pool, "weight");
    ids.push(picked["id"]);
    snapshots.push(picked);
    qualities.push(picked["rarity"]);
    // Keeps the same upgrade from coming up twice. The rare list needs no such step, as it is used
    // for the first draw only.
    pool.erase(pool.index_of(picked));
  }
  // Starts from the choice that was open, so whatever is not replaced below stays as it was.
  Value choice = context["choice"];
  choice.set_all({{"candidate_ids", ids},
                  {"candidate_snapshots", snapshots},
                  {"quality_slots", qualities},
                  {"requested_quality_slots", qualities},
                  {"slot_records", Value::array()},
                  {"fallback_records", Value::array()},
                  {"ad_refresh", true},
                  {"ad_rng", rng.export_state()}});
  return Object{{"ok", true}, {"choice", choice}};
}
