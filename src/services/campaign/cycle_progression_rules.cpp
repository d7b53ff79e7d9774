/*
 * Works out how strong the enemies of a numbered cycle are, which cycles a profile has opened, and
 * whether the saved records of both agree with themselves. A run carries its strength in
 * `cycle_difficulty`; scale_request multiplies it into a battle request, and validate_run accepts
 * it if one of the three strength tables gives the same numbers. For the profile, normalize fills
 * in `progression`, which next_number and unlocked_max then read. The checks change nothing: they
 * gather messages in a list, and validate_cycle adds those of validate_run for the run kept in
 * `terminal_run`.
 */
#include "services/campaign/cycle_progression_rules.h"

#include <algorithm>

#include "core/faults.h"
#include "core/is.h"
#include "services/campaign/chapter3_state.h"
#include "services/stories/beggar_quest_rules.h"
#include "sim/rng/rng_service.h"
#include "sim/rules/bounded_integer.h"

namespace {

using BoundedInteger::kWhole;

constexpr int64_t kFirstFinalCycle = CycleProgressionRules::FIRST_FINAL_CYCLE;
// Nobody plays so many; it keeps the numbers of damaged saves within what can be reckoned with.
constexpr int64_t kHighestCycle = 1'000'000'000;

// How strong an enemy is in the first four cycles, and what every later one adds; 10000 is as
// authored.
struct Growth {
  int64_t first_cycles[4];
  int64_t later;

  // The clamp keeps the index within the four entries, so cycle 0 reads the first and cycle 6 the
  // last. Cycle 6 of kOrdinaryHealth is 18000 + 2 * 3500 = 25000.
  int64_t at(int64_t cycle) const {
    return first_cycles[std::clamp<int64_t>(cycle, 1, 4) - 1] +
           later * std::max<int64_t>(0, cycle - 4);
  }
};
constexpr Growth kOrdinaryHealth = {{8500, 11500, 14500, 18000}, 3500};
constexpr Growth kOrdinaryAttack = {{9000, 11000, 12500, 14500}, 2000};
constexpr Growth kBossHealth = {{9000, 12000, 16000, 20500}, 4500};
constexpr Growth kBossAttack = {{9000, 11500, 14000, 16500}, 2500};

// Writes down how strong the enemies of a cycle are.
Value profile(int64_t version, int64_t cycle, const Value& ordinary, const Value& boss,
              int64_t defense) {
  // validate_run compares a saved profile with a freshly built one as a whole, so a field added or
  // renamed here makes the profiles of saved runs invalid.
  return Object{{"schema_version", version},
                {"cycle_number", cycle},
                {"ordinary", ordinary},
                {"boss", boss},
                {"defense_add", defense}};
}

// How many times stronger one kind of enemy is.
Value factors(int64_t max_hp, int64_t attack, int64_t agility) {
  return Object{{"max_hp", max_hp}, {"attack", attack}, {"agility", agility}};
}

// Every run has one final battle, named after it.
std::string final_battle_id(const Value& run) {
  return "battle/" + run.text("run_id") + "/final-boss";
}

// The final challenge of a run, once it has come to it.
void check_final_challenge(const Value& run, const Value& challenge, const Faults& faults) {
  const int64_t cycle = CycleProgressionRules::number(run);
  const std::string& state = challenge.text("state");
  // The map and the encounter are fixed, and the challenge must name the same cycle as the run,
  // which has to be the fourth or a later one.
  faults.require(
      cycle >= kFirstFinalCycle && challenge["schema_version"] == CycleProgressionRules::VERSION &&
          challenge["cycle_number"] == cycle &&
          challenge.text("map_id") == CycleProgressionRules::FINAL_MAP_ID &&
          challenge.text("encounter_id") == CycleProgressionRules::FINAL_ENCOUNTER_ID &&
          Is::one_of(challenge["state"],
                     {"ready", "preparation", "battle", "resolved", "completed", "defeated"}),
      "invalid final challenge");
  // The receipt is an object in every state: empty until the battle is decided, then filled and in
  // agreement with the state, "completed" with "victory" and "defeated" with "defeat".
  const Value receipt = challenge["receipt"];
  faults.require(receipt.is_object(), "final receipt must be an object");
  if (state == "completed" || state == "defeated") {
    faults.require(CycleProgressionRules::valid_final_receipt(run) &&
                       receipt.text("result") == (state == "completed" ? "victory" : "defeat"),
                   "invalid final result receipt");
  } else {
    faults.require(receipt.empty(), "unfinished final challenge cannot own a receipt");
  }
  // A challenge that is merely ready needs no battle yet. In every other state it must name the
  // one that belongs to this run.
  faults.require(state == "ready" || challenge.text("battle_id") == final_battle_id(run),
                 "invalid final battle owner");
  // Once there is a final challenge, a battle in progress can be no other than the final one.
  const Value battle = run["battle_in_progress"];
  faults.require(!battle.is_object() || CycleProgressionRules::final_record_matches(run, battle),
                 "final battle identity mismatch");
}

// Whether the receipt of a cleared cycle can be true.
bool is_sound_clear(const Value& receipt) {
  // Clearing cycle 3 must name 4 as the next and "time_sand" as the ending; clearing cycle 4 names
  // 5 and "final_victory". Staying below kHighestCycle keeps the next number within the limit as
  // well.
  const int64_t cycle = receipt.integer("cycle_number");
  const char* const ending = cycle < kFirstFinalCycle ? "time_sand" : "final_victory";
  return cycle >= 1 && cycle < kHighestCycle && receipt["next_cycle_number"] == cycle + 1 &&
         Is::hash(receipt["result_hash"]) && receipt.text("ending") == ending;
}

// Examines how many cycles a profile has cleared, and by which runs.
void check_progression(const Value& progression, const Faults& faults) {
  // Capped before it is used, so that current + 1 below cannot overflow, whatever number was
  // saved.
  const int64_t current = std::min(progression.integer("current_cycle"), kHighestCycle);
  const int64_t pending = progression.integer("pending_cycle");
  const Value receipts = progression["receipts"];
  // Only the very next cycle can be pending: with current at 3, pending is either 0 or 4.
  faults.require(progression["schema_version"] == CycleProgressionRules::VERSION && current >= 1 &&
                     progression["pending_cycle"].is_int() &&
                     (pending == 0 || pending == current + 1) && receipts.is_object(),
                 "invalid cycle progression");
  // A profile that was not normalized may lack the maximum. One that is there must cover both the
  // current and the pending cycle.
  const Value unlocked = progression["unlocked_max_cycle"];
  faults.require(!progression.has("unlocked_max_cycle") ||
                     (unlocked.is_int() && unlocked.as_int() >= std::max(current, pending)),
                 "invalid unlocked cycle maximum");
  // The fault is already noted above, and there are no members to go through.
  if (!receipts.is_object()) return;
  bool has_pending = false;
  for (const auto& [run_id, receipt] : receipts.members()) {
    // A receipt that fails is noted and passed over, so it cannot vouch for the pending cycle,
    // while the others are still examined.
    if (!faults.require(RngService::is_valid_context_id(run_id) && is_sound_clear(receipt),
                        "invalid cycle clear receipt")) {
      continue;
    }
    has_pending = has_pending ||
                  (receipt["cycle_number"] == current && receipt["next_cycle_number"] == pending);
  }
  // A pending cycle has to be earned: some sound receipt must lead from the current cycle to
  // exactly that one.
  faults.require(pending <= 0 || has_pending, "pending cycle requires a matching clear receipt");
}

}  // namespace

// Looks under the older name too.
int64_t CycleProgressionRules::number(const Value& run) {
  // `cycle_number` wins where both are there. A run with neither, or with a number below 1, counts
  // as cycle 1.
  const Value cycle = run.has("cycle_number") ? run["cycle_number"] : run["difficulty"];
  return std::max<int64_t>(1, cycle.as_int(1));
}

// Gives an older profile what it lacks, and opens every cycle that it has earned.
void CycleProgressionRules::normalize(Value& cycle) {
  if (!cycle.has("progression")) {
    // An older profile goes on from its `difficulty`, with nothing pending and no receipts. A
    // progression that exists is left as it is.
    cycle.set("progression",
              Object{{"schema_version", VERSION},
                     {"current_cycle", std::max<int64_t>(1, cycle.integer("difficulty", 1))},
                     {"pending_cycle", 0},
                     {"receipts", Object{}}});
  }
  // This has to come after the progression is in place, because unlocked_max reads it. The stored
  // maximum is among the numbers compared, so calling this again never lowers it.
  cycle.set("progression", "unlocked_max_cycle", unlocked_max(cycle));
  if (!cycle.has("beggar_rights")) cycle.set("beggar_rights", Object{});
}

// Offers the cycle that was just opened, or else the last one again.
int64_t CycleProgressionRules::next_number(const Value& cycle) {
  const Value progression = cycle["progression"];
  const int64_t pending = progression.integer("pending_cycle");
  // `difficulty` stands in where the progression names no current cycle. With current at 3, a
  // pending 4 gives 4, and a pending 0 gives 3.
  const int64_t current = progression.integer("current_cycle", cycle.integer("difficulty", 1));
  return std::max<int64_t>(1, pending > 0 ? pending : current);
}

// Never closes a cycle again.
int64_t CycleProgressionRules::unlocked_max(const Value& cycle) {
  const Value progression = cycle["progression"];
  // Takes the highest number from any source, since they can disagree. With current at 2, nothing
  // pending, a stored maximum of 3 and a receipt that leads to 5, the answer is 5.
  int64_t highest = std::max({next_number(cycle), progression.integer("current_cycle", 1),
                              progression.integer("unlocked_max_cycle", 1)});
  for (const auto& [run_id, receipt] : progression["receipts"].members()) {
    highest = std::max(highest, receipt.integer("next_cycle_number", 1));
  }
  return highest;
}

// Cuts the number off at 1000 for lists alone; unlocked_max still tells the full one.
int64_t CycleProgressionRules::highest_listed(const Value& cycle) {
  constexpr int64_t kMostListed = 1000;
  return std::min(unlocked_max(cycle), kMostListed);
}

// The strength that runs were given before the second cycle became easier.
Value CycleProgressionRules::previous_difficulty_profile(int64_t cycle_number) {
  // The clamped number is for reckoning, while the profile records the number as it was given.
  // Within the clamp even the steepest growth, 4500 a cycle, stays far inside 64 bits.
  const int64_t cycle = std::clamp<int64_t>(cycle_number, 1, kHighestCycle);
  const int64_t agility = 10000 + 300 * (cycle - 1);
  // Defense begins to rise with the third cycle: cycles 1 and 2 add 0, cycle 5 adds 3.
  return profile(2, cycle_number,
                 factors(kOrdinaryHealth.at(cycle), kOrdinaryAttack.at(cycle), agility),
                 factors(kBossHealth.at(cycle), kBossAttack.at(cycle), agility),
                 std::max<int64_t>(0, cycle - 2));
}

// The strength that runs are given now.
Value CycleProgressionRules::difficulty_profile(int64_t cycle_number) {
  Value current = previous_difficulty_profile(cycle_number);
  // Besides telling the tables apart, version 3 is what lets scale_request heed `cycle_boss`.
  current.set("schema_version", 3);
  // The second cycle is the one that the enemies were authored for.
  if (cycle_number == 2) {
    // Health and attack go back to 10000 for both kinds, but agility stays at 10300 and defense at
    // 0, as the previous table has them.
    for (const char* kind : {"ordinary", "boss"}) {
      for (const char* stat : {"max_hp", "attack"}) current.set(kind, stat, 10000);
    }
  }
  return current;
}

// The strength that the first cycles had.
Value CycleProgressionRules::legacy_difficulty_profile(int64_t cycle_number) {
  // Grows evenly from cycle 1, which is exactly as authored. Cycle 5 takes 4 steps: ordinary
  // health 16000, ordinary attack 14000, agility 11200 and, since the halving drops fractions,
  // defense 2.
  const int64_t steps = std::clamp<int64_t>(cycle_number, 1, kHighestCycle) - 1;
  const int64_t agility = 10000 + 300 * steps;
  return profile(1, cycle_number, factors(10000 + 1500 * steps, 10000 + 1000 * steps, agility),
                 factors(10000 + 2000 * steps, 10000 + 1500 * steps, agility), steps / 2);
}

// Multiplies, so that what the place asks for still counts.
Value CycleProgressionRules::scale_request(const Value& request, const Value& run,
                                           const ContentDB& content) {
  // The request itself stays untouched. `cycle_boss` is removed from the copy at once, so it is
  // gone even when the run has no strength of its own and nothing is scaled.
  Value scaled = request;
  scaled.erase("cycle_boss");
  const Value profile = run["cycle_difficulty"];
  if (!profile.is_object()) return scaled;
  const Value encounter = content.get_definition("encounters", request.text("encounter_id"));
  // The encounter's own kind goes before the one in the request, which counts only where the
  // encounter names none.
  const std::string kind = encounter.text_or("battle_kind", request.text("battle_kind"));
  // Profiles older than version 3, or without a version, ignore `cycle_boss`, so the battles of
  // runs that began with them keep their strength.
  const bool is_boss_room = request.flag("cycle_boss") && profile.integer("schema_version", 1) >= 3;
  const bool is_boss = kind == "boss" || kind == "pursuer" || is_boss_room;
  Value scale = request["enemy_stat_scale_bp"].as_object();
  for (const auto& [stat, factor] : profile[is_boss ? "boss" : "ordinary"].members()) {
    // A stat that the request does not scale starts from kWhole, so the cycle's factor alone
    // decides it. Scales for stats that the profile does not name remain as they were.
    scale.set(stat, BoundedInteger::share(scale.integer(stat, kWhole), factor.as_int(), kWhole));
  }
  Value additions = request["enemy_stat_add"].as_object();
  additions.set("defense",
                BoundedInteger::add(additions.integer("defense"), profile.integer("defense_add")));
  scaled.set("enemy_stat_scale_bp", scale);
  scaled.set("enemy_stat_add", additions);
  return scaled;
}

// Whether the campaign was cleared in a cycle that ends with a final battle.
bool CycleProgressionRules::is_final(const Value& run) {
  return number(run) >= kFirstFinalCycle && run["campaign"]["final_challenge"].is_object();
}

// An empty battle_id matches nothing; otherwise a challenge without a battle could match a record
// that names none.
bool CycleProgressionRules::final_record_matches(const Value& run, const Value& record) {
  const std::string battle_id = run["campaign"]["final_challenge"].text("battle_id");
  return is_final(run) && !battle_id.empty() && record.text("battle_id") == battle_id &&
         record["input_snapshot"].text("encounter_id") == FINAL_ENCOUNTER_ID;
}

// Holds the receipt against the battle stored under `generated_results`. The id is derived anew
// from the run, so a receipt taken from another run fails even if it agrees with its own record.
bool CycleProgressionRules::valid_final_receipt(const Value& run) {
  const Value challenge = run["campaign"]["final_challenge"];
  const Value receipt = challenge["receipt"];
  const std::string& battle_id = challenge.text("battle_id");
  const Value record = run["generated_results"]["battles"][battle_id];
  if (battle_id != final_battle_id(run) || !record.is_object() ||
      receipt.text("battle_id") != battle_id || receipt["result"] != record["result"]["code"]) {
    return false;
  }
  // Each hash must be well formed as well as equal, because two missing ones would also be equal.
  return std::ranges::all_of(
      std::initializer_list<const char*>{"input_hash", "event_hash", "result_hash"},
      [&](const char* hash) { return Is::hash(receipt[hash]) && receipt[hash] == record[hash]; });
}

Value CycleProgressionRules::validate_run(const Value& run) {
  Value errors = Value::array();
  const Faults faults(errors);
  // Standing on the final map is itself a claim: it takes a final challenge in a late enough cycle
  // and a valid completion of the third chapter.
  faults.require(run["chapter1"].text("location_id") != FINAL_MAP_ID ||
                     (is_final(run) && Chapter3State::valid_completion(run)),
                 "final map requires a completed fourth-or-later cycle chapter");
  faults.require(!run.has("cycle_number") || Is::positive(run["cycle_number"]),
                 "cycle_number must be positive");
  if (run.has("cycle_difficulty")) {
    // Any of the three tables will do, but the whole profile must come from one of them for the
    // run's own cycle. A mixture is refused.
    const Value frozen = run["cycle_difficulty"];
    const int64_t cycle = number(run);
    faults.require(frozen == difficulty_profile(cycle) ||
                       frozen == previous_difficulty_profile(cycle) ||
                       frozen == legacy_difficulty_profile(cycle),
                   "invalid frozen cycle difficulty");
  }
  const Value challenge = run["campaign"]["final_challenge"];
  if (challenge.is_null()) return errors;
  if (!challenge.is_object()) return Value::array({"final challenge must be an object"});
  check_final_challenge(run, challenge, faults);
  return errors;
}

Value CycleProgressionRules::validate_cycle(const Value& cycle) {
  Value errors = Value::array();
  const Faults faults(errors);
  const Value progression = cycle["progression"];
  // A missing progression is no fault, as normalize has yet to supply it.
  if (!Is::object_or_null(progression)) {
    return Value::array({"cycle progression must be an object"});
  }
  if (progression.is_object()) check_progression(progression, faults);
  const Value terminal = cycle["terminal_run"];
  if (terminal.is_object() && !terminal.empty()) {
    for (const Value& error : validate_run(terminal)) errors.push(error);
  }
  const Value rights = cycle["beggar_rights"];
  faults.require(!cycle.has("beggar_rights") ||
                     (rights.is_object() && BeggarQuestRules::_rights(rights).flag("ok")),
                 "invalid beggar rights");
  // A journal that is "committed" needs nothing more. An "active" one must belong to the profile's
  // active run and hold the working copy of it.
  const Value journal = cycle["final_challenge"];
  if (journal.is_null()) return errors;
  if (faults.require(Is::one_of(journal["stage"], {"active", "committed"}),
                     "invalid final challenge journal") &&
      journal.text("stage") == "active") {
    faults.require(cycle.text("lifecycle") == "active_run" &&
                       journal["run_id"] == cycle["active_run_id"] &&
                       journal["working_run"].is_object(),
                   "invalid final journal identity");
  }
  return errors;
}
