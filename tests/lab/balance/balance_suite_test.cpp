/*
 * Runs the balance suite on small samples and checks that the same bundle gives the same figures,
 * that a bundle it can't measure is refused with a reason, and that a battle altered afterwards is
 * noticed. Most of this goes through run_suite as a whole; TrustsNoBattleUnseen instead takes a
 * single resolved build through input building and simulation by hand and then spoils one part at
 * a time. The test of load_bundle swaps the resources of the shared host and has to put them back.
 */
#include "core/canonical_json.h"
#include "core/host.h"
#include "core/memory_files.h"
#include "lab/balance/balance_fixture.h"
#include "lab/balance/balance_sample.h"
#include "services/builds/battle_input_builder.h"
#include "sim/battle/battle_simulator.h"

namespace {

class BalanceSuite : public BalanceFixture {};

TEST_F(BalanceSuite, RepeatsAndCountsEveryBattle) {
  int64_t heard = 0;
  const Value report =
      Phase3BalanceRunner::run_suite(content_, bundle(), 4, true, [&](const Value& sample) {
        EXPECT_EQ(sample.text("error"), "");
        ++heard;
      });
  // Four builds at 4 battles each.
  EXPECT_EQ(heard, 16);
  EXPECT_EQ(report["total_samples"], 16);
  // The bundle declares 300 battles per build, so a run of 4 is no formal one.
  EXPECT_FALSE(report.flag("formal_run"));
  EXPECT_EQ(report["failures"], Value::array());
  EXPECT_TRUE(report.flag("prepared_flag_coverage"));
  // Samples lie build after build: with 4 each, index 5 is battle number 1 of the second build.
  EXPECT_EQ(report["samples"][5]["seed"], BalanceSample::_derive_seed("suite-x", "build_b_1", 1));
  // Build A goes without a companion, so all 10000 basis points fall to the prince.
  EXPECT_EQ(report["builds"][0]["damage_share_bp"]["prince"], 10000);
  EXPECT_GT(report["builds"][3]["damage_share_bp"]["partner"].as_int(), 0);
  EXPECT_TRUE(CanonicalJson::sha256(report).flag("ok"));

  const Value again = Phase3BalanceRunner::run_suite(content_, bundle(), 4, false);
  // The fourth argument differs between the two runs, yet the hash and the figures of the builds
  // must not.
  EXPECT_EQ(again["suite_hash"], report["suite_hash"]);
  EXPECT_EQ(again["builds"], report["builds"]);
}

TEST_F(BalanceSuite, NamesAHundredFailuresAndCountsAll) {
  // Without this-> the name would mean the variable that is just being declared.
  Value bundle = this->bundle();
  bundle.set("encounter_id", "encounter_lost");
  const Value report = Phase3BalanceRunner::run_suite(content_, bundle, 150);
  EXPECT_EQ(report["status"], "FAIL");
  // Four builds of 150 battles make 600 failures. The list stops at its limit, while the
  // anomaly_count of the last build still reaches its full 150.
  EXPECT_EQ(report["failures"].size(), Phase3BalanceRunner::MAX_REPORTED_FAILURES);
  // Failures are named in the order of the battles, with the number padded to four digits: entry 7
  // is 0007 of the first build.
  EXPECT_TRUE(report["failures"][7].as_text().starts_with("build_a_1/0007 · input build failed: "));
  EXPECT_EQ(report["builds"][3]["anomaly_count"], 150);
}

// Fields laid over a sound bundle, and the one failure that must come of them.
struct Refused {
  const char* changes;
  const char* reason;
};

TEST_F(BalanceSuite, RefusesWhatItCannotMeasure) {
  // Each row has a single reason even where more is wrong, so the order of the checks matters.
  // Three builds are refused for their number before it is asked what they are, and in [{}, 2, 3,
  // 4] the missing id of the first is told before the 2 that is no object. In the last row an
  // added field is enough, since 2.5 can't be hashed.
  const Refused kRefused[] = {
      {R"({"schema_version": 2})", "balance schema_version must be 1"},
      {R"({"battle_rules_version": 3})", "battle_rules_version must remain 1"},
      {R"({"encounter_id": ""})", "test_suite_id and encounter_id are required"},
      {R"({"test_suite_version": 0})", "test_suite_version must be positive"},
      {R"({"source_policy": "any"})", "formal Chapter 1 source policy is required"},
      {R"({"balance_changes": {}})", "balance_changes must be an array"},
      {R"({"formal_sample_count": 30})", "formal sample count must be exactly 300 per build"},
      {R"({"builds": [1, 2, 3]})", "exactly four versioned builds are required"},
      {R"({"builds": [1, 2, 3, 4]})", "every build must be an object"},
      {R"({"builds": [{}, 2, 3, 4]})", "build IDs must be unique and versioned"},
      {R"({"builds": [{"build_id": "x", "build_version": 1, "prince_skill_ids": [1], "expected_win_rate_bp": [2, 1]},
           2, 3, 4]})",
       "x has an incomplete target or source loadout"},
      {R"({"builds": [{"build_id": "x", "build_version": 1, "prince_skill_ids": [1], "expected_win_rate_bp": [1, 2],
           "damage_share_gates_bp": {"prince": [0, 10001]}}, 2, 3, 4]})",
       "x has a malformed damage-share gate"},
      {R"({"note": 2.5})",
       "balance bundle could not be hashed at $.note: floating-point values are forbidden in "
       "persistent state"}};
  for (const auto& [changes, reason] : kRefused) {
    Value changed = bundle();
    for (const auto& [name, value] : json(changes).members()) changed.set(name, value);
    const Value report = Phase3BalanceRunner::run_suite(content_, changed, 1);
    EXPECT_EQ(report["status"], "FAIL");
    EXPECT_EQ(report["failures"], Value::array({reason}));
  }
  // The bundle is sound here; the empty ContentDB alone is the reason.
  EXPECT_EQ(Phase3BalanceRunner::run_suite(ContentDB(), bundle())["failures"],
            Value::array({"ContentDB must be loaded before balance sampling"}));

  Value unsound = bundle();
  // Level 1 allows 0 selections, but the build keeps its upgrade at level 2, which counts as 2.
  unsound.set("builds", 0, "level", 1);
  const Value report = Phase3BalanceRunner::run_suite(content_, unsound);
  EXPECT_EQ(report["failures"],
            Value::array({"build source audit failed: build_a_1: level 1 requires exactly 0 "
                          "level-up selections, got 2"}));
  EXPECT_EQ(report["source_audit_status"], "FAIL");
  // A refused bundle still brings the rows of its audit.
  EXPECT_FALSE(report["source_trace_rows"].empty());
}

// Whatever is changed after a battle, or on the way into it, is found out.
TEST_F(BalanceSuite, TrustsNoBattleUnseen) {
  // Build D, since it brings all three units that are changed or taken out below.
  const Value build =
      Phase3BuildResolver::resolve_bundle(content_, bundle())["bundle"]["builds"][3];
  RngService rng(BalanceSample::_derive_seed("suite-x", "build_d_1", 0));
  const Value input =
      BattleInputBuilder::build(content_,
                                Object{{"battle_id", "battle/x"},
                                       {"encounter_id", "encounter_ch1_first_pursuer"},
                                       {"player_units", build["player_units"]},
                                       {"flags", Object{}}},
                                rng)["battle_input"];
  const Value fought = BattleSimulator::simulate(input);
  EXPECT_EQ(BalanceSample::_verify_input(input, build), "");
  EXPECT_EQ(BalanceSample::_verify_result(input, fought), "");
  EXPECT_TRUE(BalanceSample::_same_result(fought, fought));

  // battle_rng_end goes without a hash, so _verify_result lets its change pass, and it takes a
  // comparison with the first result by _same_result to see it.
  const std::pair<const char*, const char*> kHashed[] = {
      {"events", "event_hash"}, {"final_state", "final_state_hash"}, {"battle_rng_end", ""}};
  for (const auto& [part, hash] : kHashed) {
    Value changed = fought;
    changed.set(part, Object{{"other", 1}});
    EXPECT_EQ(BalanceSample::_verify_result(input, changed),
              *hash ? std::string(hash) + " mismatch" : "");
    if (!*hash) {
      EXPECT_FALSE(BalanceSample::_same_result(fought, changed));
    }
  }
  Value other_input = input;
  other_input.set("encounter_id", "another");
  // First a sound result is held against another input, then the result of a changed input against
  // the sound one. The messages differ by an underscore, and each must come from its own case.
  EXPECT_EQ(BalanceSample::_verify_result(other_input, fought), "input_hash mismatch");
  EXPECT_EQ(BalanceSample::_verify_result(input, BattleSimulator::simulate(other_input)),
            "input hash mismatch");

  Value moved = input;
  // The units stand as hireling, partner, prince. So 0 is the archer, whose place is in the back
  // row, and the 2 further down is the prince.
  moved.set("teams", "player", 0, "position", "row", "front");
  EXPECT_EQ(BalanceSample::_verify_input(moved, build),
            "builder changed formation or skills for player_hireling_001");
  Value weaker = input;
  weaker.set("teams", "player", 2, "stats", "attack", 1);
  EXPECT_EQ(BalanceSample::_verify_input(weaker, build),
            "builder changed player_prince_001.attack");
  Value fewer = input;
  // Takes out the partner, which leaves two units of three.
  fewer.erase("teams", "player", 1);
  EXPECT_EQ(BalanceSample::_verify_input(fewer, build),
            "builder/simulator input unit count mismatch");
}

TEST_F(BalanceSuite, ReadsWholeNumbersHoweverTheyAreWritten) {
  MemoryFiles files;
  // A number very close to a whole one becomes whole: 2.000001 is read as 2. But 2.5 stays, and so
  // does 1e300, which is far beyond what 64 bits can count.
  files.write("b.json", R"({"a": 2.0, "b": [2.000001, 2.5], "c": {"d": 1e300}})");
  files.write("list.json", "[]");
  const Files* const own = host().resources;
  // The host is shared and files ends with this test. So the checks below are EXPECT: an ASSERT
  // that fails would return before the old pointer is back.
  host().resources = &files;
  const Value read = Phase3BalanceRunner::load_bundle("b.json");
  EXPECT_EQ(read["bundle"], json(R"({"a": 2, "b": [2, 2.5], "c": {"d": 1e300}})"));
  EXPECT_EQ(Phase3BalanceRunner::load_bundle("list.json").text("error"),
            "balance bundle must be a JSON object");
  EXPECT_EQ(Phase3BalanceRunner::load_bundle("none.json").text("error"),
            "balance bundle is missing: none.json");
  host().resources = own;
}

}  // namespace
