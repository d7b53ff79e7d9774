/*
 * Checks how upgrades are weighed, drawn, taken and refused, and what levels need from the balance
 * settings. A choice is generated from a chapter and a seeded generator, kept in the exploration
 * as its blocking choice, and then applied to the chapter, which clears it and writes a history
 * record. That history flows back into the weights and into the random context of the next choice.
 * The last test does without the fixture and sets up a host of its own.
 */
#include <set>

#include "builds/build_fixture.h"
#include "core/testing/test_host.h"
#include "services/builds/level_up_candidates.h"
#include "services/builds/level_up_service.h"
#include "services/economy/balance_revision_rules.h"

namespace {

class BuildLevelUp : public BuildFixture {
 protected:
  static Value generate(const Value& chapter, RngService& rng, int64_t groups = 1) {
    const Value holder = Object{{"exploration_id", "exploration/run-a1/0002"}};
    return LevelUpService::generate_choice(content(), rng, chapter, holder, groups);
  }

  // An expedition that waits for the player to choose.
  static Value holder(int64_t groups = 1) {
    // The seed is fixed, so each call offers the same candidates and a test may pick one by its
    // index.
    RngService rng(kSeed);
    return Object{{"exploration_id", "exploration/run-a1/0002"},
                  {"blocking_choice", generate(chapter(), rng, groups)["choice"]}};
  }

  // Every candidate with the rule that weighs it.
  static std::string weights(const Value& chapter) {
    const Value answer = LevelUpCandidates::_eligible_candidates(content(), chapter);
    // An error comes first in the text, so a refusal shows up in the comparison instead of looking
    // like an empty list.
    std::string text = answer.text("error");
    for (const Value& candidate : answer["candidates"]) {
      // Cuts off "upgrade_ch1_", which has 12 characters.
      text += candidate.text("id").substr(12) + " " + candidate.text("weight_rule") + "\n";
    }
    return text;
  }
};

TEST_F(BuildLevelUp, OffersWhatSuitsTheBuildMoreOften) {
  EXPECT_EQ(weights(chapter()),
            "calm default_100\nedge default_100\nfury default_100\nspirit equipped_synergy_150\n"
            "strength equipped_synergy_150\nwisp_mastery equipped_synergy_150\n");

  Value later = chapter();
  later.set("prince", "equipped_skill_ids", Value::array());
  // One level of calm opens deep_calm and shuts out fury, while edge is full at 3 and drops out of
  // the list.
  later.set("prince", "upgrade_levels", Object{{"upgrade_ch1_calm", 1}, {"upgrade_ch1_edge", 3}});
  const Value offered =
      Value::array({"upgrade_ch1_strength", "upgrade_ch1_spirit", "upgrade_ch1_deep_calm"});
  // Spirit and deep_calm were offered twice in a row and left, which lowers them to 60. Strength
  // was the last one taken and counts as core growth, so its rule is the recent one at 50. With
  // nothing equipped, wisp_mastery falls from 150 to 120, since its skill is only learned.
  later.set("prince", "level_up_choice_history",
            Value::array({Object{{"candidate_ids", offered}, {"selected_id", "upgrade_ch1_calm"}},
                          Object{{"candidate_ids", offered},
                                 {"selected_id", "upgrade_ch1_strength"},
                                 {"selected_core_attribute_growth", true}}}));
  EXPECT_EQ(weights(later),
            "calm equipped_synergy_150\ndeep_calm consecutive_unselected_60\n"
            "spirit consecutive_unselected_60\nstrength recent_core_50\n"
            "wisp_mastery learned_unequipped_synergy_120\n");

  // What the prince has learned may be gone from the content; nothing else may.
  Value forgotten = chapter();
  forgotten.push("prince", "equipped_skill_ids", "skill_lost");
  forgotten.push("prince", "learned_skill_ids", "skill_forgotten");
  EXPECT_EQ(weights(forgotten), weights(chapter()));
  // A lost artifact stops the weighing altogether, while the lost skills above changed nothing.
  later.push("inventory", "artifact_ids", "artifact_lost");
  EXPECT_EQ(weights(later), "artifacts source artifact_lost is missing");
}

TEST_F(BuildLevelUp, DrawsFourDifferentUpgrades) {
  for (int run = 0; run < 200; ++run) {
    // Eight digits that differ by run and 24 sevens make 32 characters, the length of kSeed, so
    // each run has a seed of its own.
    RngService rng(
        RngService::canonicalize_run_seed(std::to_string(10000000 + run) + std::string(24, '7')));
    const Value choice = generate(chapter(), rng)["choice"];
    ASSERT_EQ(choice["rng_context_id"], "exploration/run-a1/0002/level-up/0000");
    std::set<std::string> ids;
    // Holds the generator state that the next draw must start from. Each slot draws twice, first
    // the quality and then the upgrade, so the states form one unbroken chain from rng_before to
    // rng_after.
    Value generator = choice["rng_before"];
    for (const Value& slot : choice["slot_records"]) {
      const int64_t roll = slot.integer("quality_roll");
      // The limits belong to the lower quality: 6000 is still common and 6001 uncommon, 9200 is
      // still uncommon and 9201 rare.
      const char* const quality = roll <= 6000 ? "common" : roll <= 9200 ? "uncommon" : "rare";
      EXPECT_EQ(slot["requested_quality"], quality);
      EXPECT_EQ(slot.flag("fallback_used"), slot["used_quality"] != quality);
      // The search ends at the pool that yields an upgrade, so the last one searched is the one
      // used, also after a fallback.
      EXPECT_EQ(slot["searched_pools"][slot["searched_pools"].size() - 1]["quality"],
                slot["used_quality"]);
      ids.insert(slot.text("selected_id"));
      // Nothing else is drawn in between.
      EXPECT_EQ(slot["quality_rng_before"], generator);
      EXPECT_EQ(slot["selection_rng_before"], slot["quality_rng_after"]);
      generator = slot["selection_rng_after"];
    }
    EXPECT_EQ(ids.size(), 4);
    EXPECT_EQ(choice["rng_after"], generator);
    // The caller's generator itself has moved on, so a second choice begins where the first one
    // ended.
    EXPECT_EQ(generate(chapter(), rng)["choice"]["rng_before"], generator);
  }
}

TEST_F(BuildLevelUp, NeedsFourUpgradesAndASoundHolder) {
  RngService rng(kSeed);
  Value learned = chapter();
  // Edge, strength and fury are full at these levels. Fury also shuts out calm, and without calm
  // there is no deep_calm, which leaves two candidates where four are needed.
  learned.set(
      "prince", "upgrade_levels",
      Object{{"upgrade_ch1_edge", 3}, {"upgrade_ch1_strength", 3}, {"upgrade_ch1_fury", 1}});
  const Value refusal = generate(learned, rng);
  EXPECT_EQ(refusal["code"], "insufficient_level_up_candidates");
  EXPECT_EQ(refusal["eligible_candidate_ids"],
            Value::array({"upgrade_ch1_spirit", "upgrade_ch1_wisp_mastery"}));
  EXPECT_EQ(generate(chapter(), rng, 0)["code"], "invalid_remaining_groups");
  const Value holder = Object{{"exploration_id", "Exploration 1"}};
  EXPECT_EQ(LevelUpService::generate_choice(content(), rng, chapter(), holder, 1)["code"],
            "invalid_rng_context");
  RngService unseeded;
  EXPECT_EQ(generate(chapter(), unseeded)["code"], "rng_unavailable");
}

TEST_F(BuildLevelUp, TeachesWhatThePlayerTakes) {
  const Value waiting = holder(2);
  const std::string id = waiting["blocking_choice"]["candidate_ids"][2].as_text();
  const Value taken = LevelUpService::apply_choice(content(), chapter(), waiting, id);
  ASSERT_TRUE(taken.flag("ok")) << taken.text("error");
  // The choice was made for two groups, and taking one upgrade uses up one of them.
  EXPECT_EQ(taken["remaining_groups"], 1);
  EXPECT_EQ(taken["exploration"]["immediate_progress"]["upgrade_ids"], Value::array({id}));
  EXPECT_TRUE(taken["exploration"]["blocking_choice"].is_null());
  // The exploration is returned twice, by itself and inside the chapter, and the two must not
  // differ.
  EXPECT_EQ(taken["chapter1"]["exploration"], taken["exploration"]);
  const Value prince = taken["chapter1"]["prince"];
  EXPECT_EQ(prince["upgrade_levels"], Value(Object{{id, 1}}));
  const Value entry = prince["level_up_choice_history"][0];
  EXPECT_EQ(entry, taken["history_record"]);
  EXPECT_EQ(entry["selected_snapshot"]["id"], id);
  EXPECT_EQ(entry["weight_policy_version"], "phase5-frozen-dynamic-v1");
  // The next level is drawn by a stream of its own.
  RngService rng(kSeed);
  EXPECT_EQ(generate(taken["chapter1"], rng)["choice"]["rng_context_id"],
            "exploration/run-a1/0002/level-up/0001");
}

TEST_F(BuildLevelUp, RefusesWhatCannotBeTaken) {
  // Builds a saved choice by hand, so that ids and schema versions can be tried that
  // generate_choice would not produce. An empty code means the upgrade was taken.
  const auto code = [](const Value& ids, const Value& levels, const char* id, int version) {
    Value owner = chapter();
    owner.set("prince", "upgrade_levels", levels);
    const Value holder =
        Object{{"blocking_choice",
                Object{{"type", "level_up"}, {"schema_version", version}, {"candidate_ids", ids}}}};
    return LevelUpService::apply_choice(content(), owner, holder, id).text("code");
  };
  const Value three = Value::array({"upgrade_ch1_fury", "upgrade_ch1_deep_calm", "upgrade_lost"});
  // Four entries but only three different ones, so version 3 must look for duplicates and not just
  // count.
  const Value four = Value::array(
      {"upgrade_ch1_fury", "upgrade_ch1_calm", "upgrade_ch1_edge", "upgrade_ch1_edge"});
  const Value none = Object{};
  // Version 2 accepts three ids, even with a lost one among them, as long as the one taken exists.
  // Version 3 refuses the same list.
  EXPECT_EQ(code(three, none, "upgrade_ch1_fury", 2), "");
  EXPECT_EQ(code(three, none, "upgrade_ch1_fury", 3), "invalid_saved_choice");
  EXPECT_EQ(code(four, none, "upgrade_ch1_fury", 3), "invalid_saved_choice");
  // Calm exists but was not offered, and upgrade_lost was offered but does not exist. Both get the
  // same code.
  EXPECT_EQ(code(three, none, "upgrade_ch1_calm", 1), "invalid_upgrade_selection");
  EXPECT_EQ(code(three, none, "upgrade_lost", 1), "invalid_upgrade_selection");
  // Being offered is not enough: the rules are checked again against the levels the prince has
  // now. Deep_calm lacks calm, fury is full at level 1, and calm shuts out fury.
  EXPECT_EQ(code(three, none, "upgrade_ch1_deep_calm", 1), "required_upgrade_missing");
  EXPECT_EQ(code(three, Object{{"upgrade_ch1_fury", 1}}, "upgrade_ch1_fury", 1),
            "upgrade_already_maxed");
  EXPECT_EQ(code(three, Object{{"upgrade_ch1_calm", 1}}, "upgrade_ch1_fury", 1),
            "exclusive_group_taken");
}

TEST_F(BuildLevelUp, GivesPassivesOnExpeditionsOnly) {
  const auto give = [](const Value& chapter, const char* id) {
    return LevelUpService::apply_bonus_passive(content(), chapter, id);
  };
  EXPECT_EQ(give(chapter(), "upgrade_ch1_edge")["code"], "missing_exploration");
  Value exploring = chapter();
  exploring.set("exploration",
                Object{{"blocking_choice", Object{}},
                       {"immediate_progress", Object{{"upgrade_ids", Value::array()}}}});
  // Strength can be offered at a level-up, yet it is refused as a bonus.
  EXPECT_EQ(give(exploring, "upgrade_ch1_strength")["code"], "bonus_passive_unavailable");
  const Value after = give(exploring, "upgrade_ch1_edge")["chapter1"];
  EXPECT_EQ(after["prince"]["upgrade_levels"], Value(Object{{"upgrade_ch1_edge", 1}}));
  EXPECT_EQ(after["exploration"]["immediate_progress"]["upgrade_ids"],
            Value::array({"upgrade_ch1_edge"}));
  // A bonus also clears the blocking choice, just as a normal choice does.
  EXPECT_TRUE(after["exploration"]["blocking_choice"].is_null());
}

// Nothing is reckoned with numbers that are not there, and a later start can still make up for it.
TEST(BalanceSettings, AreNeededForLevelsAndForTheTimeOfOlderRuns) {
  const Value old = Object{{"run_seed", "seed-1"}, {"chapter1", Chapter1State::create()}};
  TestHost world;
  // This host has no balance file yet, so the missing setting has to be reported by name.
  EXPECT_EQ(LevelUpService::grant_xp(old["chapter1"], 5)["error"],
            "balance setting levels_per_time_point is missing");
  Value run = old;
  BalanceRevisionRules::migrate_time(run);
  // A migration without settings must leave no trace. A half-changed run could not be told from
  // one that is done, and the second try below would start from wrong data.
  EXPECT_EQ(run, old);

  // The file appears while the host is running. The calls below succeed only if the earlier miss
  // was not remembered.
  world.resources.make_folder("content");
  world.resources.write(
      "content/balance.json",
      R"({"revision_v6": {"levels_per_time_point": 3, "meta_time_per_level": 1}})");
  EXPECT_TRUE(LevelUpService::grant_xp(old["chapter1"], 5).flag("ok"));
  BalanceRevisionRules::migrate_time(run);
  EXPECT_EQ(run["chapter1"]["flags"]["economy_seed"], "seed-1");
}

}  // namespace
