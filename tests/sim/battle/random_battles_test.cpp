/*
 * Fights whole battles from numbered seeds and checks that the parts of each answer agree. A seed
 * makes a generator, the generator a battle input and the simulator an answer, which
 * expect_sound_answer and expect_sound_events then take apart. The first test wants its inputs
 * accepted and the event types of all battles together to be exactly those of the table. The
 * second damages the inputs first and wants an answer that is just as orderly. Both take their
 * range of seeds from the same two environment variables.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <string>

#include "core/canonical_json.h"
#include "sim/battle/battle_generator.h"
#include "sim/battle/battle_simulator.h"

namespace {

// The first test compares this table with the types it has seen in both directions, so a type that
// is emitted but not listed fails as well as one that is listed but not reached. A new type needs
// a row here and a generated battle that brings it about. No name may stand here twice, since the
// set would count it once and std::size twice.
constexpr const char* kEventTypes[] = {"battle_started",
                                       "rules_manifest",
                                       "time_advanced",
                                       "ready_batch",
                                       "action_opportunity_started",
                                       "action_skipped",
                                       "action_opportunity_finished",
                                       "cooldown_changed",
                                       "skill_started",
                                       "defense_intent_prevented",
                                       "cooldown_set",
                                       "skill_finished",
                                       "direct_damage",
                                       "reaction_selected",
                                       "status_immune",
                                       "status_ignored",
                                       "status_resisted",
                                       "status_applied",
                                       "bleed_layer_added",
                                       "bleed_layer_reapplied",
                                       "bleed_layer_discarded",
                                       "bleed_layer_rediscarded",
                                       "bleed_layer_expired",
                                       "status_damage",
                                       "bleed_removed",
                                       "bleed_refreshed",
                                       "bleed_transferred",
                                       "status_removed",
                                       "defense_stance_added",
                                       "defense_stance_consumed",
                                       "defense_stance_expired",
                                       "timed_damage_buff_added",
                                       "timed_damage_buff_expired",
                                       "defense_intent_broken",
                                       "action_bar_gained",
                                       "shield_absorbed",
                                       "shield_added",
                                       "healed",
                                       "death_prevented",
                                       "hp_threshold_triggered",
                                       "unit_died",
                                       "summon_forced_removed",
                                       "battle_finished",
                                       "intent_generated",
                                       "intent_updated",
                                       "unit_summoned",
                                       "summon_resolved",
                                       "summon_revive_pending",
                                       "unit_revived",
                                       "phase_changed",
                                       "lifesteal_resolved",
                                       "overheal_shield_resolved",
                                       "shared_damage",
                                       "summon_build_bonus",
                                       "simulation_failed"};

// How many battles to fight; more than usual when the environment says so.
int64_t battle_count(int64_t usual) {
  const char* wanted = std::getenv("RANDOM_BATTLES");
  // Text without a leading number gives 0; then no battle is fought and both tests fail at their
  // closing checks, the second because 0 is not greater than 0.
  return wanted ? std::atoll(wanted) : usual;
}

// Where the seeds begin, so that several runs can share a large number of battles.
int64_t first_seed() {
  const char* first = std::getenv("FIRST_BATTLE");
  // With FIRST_BATTLE=1501 and the usual 1500 battles a run takes the seeds 1501 to 3000, right
  // after those of a run without either variable.
  return first ? std::atoll(first) : 1;
}

// Events are numbered, and their own members stand in the order of their names.
void expect_sound_events(const Value& events) {
  int64_t index = 0;
  for (const Value& event : events) {
    // The count begins at 0, so -1 can match no place.
    ASSERT_EQ(event.integer("index", -1), index++);
    const std::vector<std::string> names = event.names();
    // The first three names may stand in any order. An event must have at least three, or begin()
    // + 3 would pass the end; with exactly three the range is empty and counts as sorted.
    ASSERT_TRUE(std::is_sorted(names.begin() + 3, names.end())) << Json::write(event);
  }
}

// Takes the result's code as the measure for everything else. Victory and defeat are both decided,
// so a defeat is ok too and differs only in bringing no rewards. An ASSERT leaves just this
// function, so the caller has to ask HasFatalFailure before going on.
void expect_sound_answer(const Value& answer) {
  const Value result = answer["result"];
  const std::string& code = result.text("code");
  const bool decided = code == "victory" || code == "defeat";
  ASSERT_TRUE(decided || code == "simulation_failed" || code == "invalid_input") << code;
  ASSERT_EQ(answer.flag("ok"), decided);
  ASSERT_EQ(result.flag("restore_prebattle_snapshot"), !decided);
  ASSERT_EQ(result.flag("grant_rewards"), code == "victory");
  ASSERT_EQ(result.text("error").empty(), decided);
  // A refused input has no events at all, while a simulation that failed on its way must have left
  // some.
  ASSERT_EQ(answer["events"].empty(), code == "invalid_input");
  ASSERT_EQ(answer["metrics"].integer("event_count"),
            static_cast<int64_t>(answer["events"].size()));
  // The hash covers the result alone; events and metrics are outside of it.
  ASSERT_EQ(answer.text("result_hash"), CanonicalJson::sha256(result).text("hash"));
  expect_sound_events(answer["events"]);
}

}  // namespace

TEST(RandomBattles, EndAlikeWhenRepeatedAndReachEveryEvent) {
  std::set<std::string> seen;
  const int64_t count = battle_count(1500);
  for (int64_t seed = first_seed(); seed < first_seed() + count; ++seed) {
    SCOPED_TRACE(seed);
    const Value input = BattleGenerator(seed).battle();
    const Value answer = BattleSimulator::simulate(input);
    // The helper below would let a refusal pass, but here it means that the generator made an
    // input which the simulator does not accept.
    ASSERT_NE(answer["result"].text("code"), "invalid_input")
        << answer.text("error_path") << ": " << answer.text("error");
    expect_sound_answer(answer);
    if (HasFatalFailure()) return;
    // Every eighth seed is fought twice and the whole answers compared, which would show anything
    // that depends on more than the input. The seeds 1 to 1500 give 187 such repeats.
    if (seed % 8 == 0) {
      ASSERT_EQ(BattleSimulator::simulate(input), answer);
    }
    for (const Value& event : answer["events"]) seen.insert(event.text("type"));
  }
  for (const char* type : kEventTypes) EXPECT_TRUE(seen.count(type)) << type;
  EXPECT_EQ(seen.size(), std::size(kEventTypes));
}

TEST(RandomBattles, DamagedInputsAreRefusedOrFailInOrder) {
  int64_t refused = 0;
  const int64_t count = battle_count(1500);
  for (int64_t seed = first_seed(); seed < first_seed() + count; ++seed) {
    SCOPED_TRACE(seed);
    BattleGenerator generator(seed);
    // The battle is an argument of damage and so is finished before the damage begins; one seed
    // stands for both.
    const Value answer = BattleSimulator::simulate(generator.damage(generator.battle()));
    expect_sound_answer(answer);
    if (HasFatalFailure()) return;
    refused += answer["result"].text("code") == "invalid_input";
  }
  // Damage need not make an input invalid, but more than a tenth must be refused: at 1500 battles
  // at least 151.
  EXPECT_GT(refused, count / 10);
}
