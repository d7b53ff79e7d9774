#include "services/world/world_battles.h"

#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "world/world_fixture.h"

namespace {

constexpr char kBattle[] = "battle/event/ch1_stranger/day-03/camp/0001/fight";

class WorldBattlesTest : public WorldFixture {
 protected:
  // A fight that an event has led to; the prince and Hearn have come out of it with 12 health.
  static Value fought(const std::string& result, const std::string& mode = "standard") {
    Value run = played::with_battle(played::run_on_day(3), kBattle, "encounter_ch1_wolves", result);
    run.change("chapter1", [&](Value& chapter) {
      chapter.set("location_id", "map_ch1_wilderness_depths");
      chapter.set("prince", "max_hp", 61);
      chapter.set("prince", "current_hp", 50);
      chapter.set("party", "active_partner_id", "unit_ch1_partner_hearn");
      chapter.set("party", "recruited_partners", "unit_ch1_partner_hearn", "recruited", true);
      chapter.set("current_event",
                  Object{{"event_id", "event_ch1_stranger"},
                         {"instance_id", "event/ch1_stranger/day-03/camp/0001"},
                         {"selected_option_id", "fight"},
                         {"options", Value::array({Object{{"id", "fight"},
                                                          {"success_text_id", "text_won"},
                                                          {"victory_text_id", ""},
                                                          {"result_text_id", "text_over"}}})}});
      chapter.set("resolution_pending", true);
      chapter.set("event_battle_context",
                  Object{{"option_id", "fight"},
                         {"battle_id", kBattle},
                         {"battle_mode", mode},
                         {"prebattle_prince_hp", 50},
                         {"participant_map",
                          Object{{"player_partner_001",
                                  Object{{"kind", "partner"},
                                         {"definition_id", "unit_ch1_partner_hearn"}}}}}});
    });
    return run;
  }
  static Value settled(Value run) {
    const Value answer = WorldBattles::complete_event_battle(content(), run);
    EXPECT_TRUE(answer.flag("ok")) << answer.text("error");
    EXPECT_TRUE(run["battle_in_progress"].is_null());
    EXPECT_TRUE(run["chapter1"]["event_battle_context"].is_null());
    EXPECT_FALSE(run["chapter1"].flag("resolution_pending", true));
    return run["chapter1"];
  }
  static Value draft(const Value& chapter) { return chapter["interaction_feedback"]["draft"]; }
};

TEST_F(WorldBattlesTest, BringTheWinnersWoundsHome) {
  const Value won = settled(fought("victory"));
  EXPECT_EQ(won["prince"]["current_hp"], 12);
  EXPECT_EQ(won["series"]["hearn"]["battle_wins"], 1);
  EXPECT_EQ(won["location_id"], "map_ch1_wilderness_depths");
  constexpr char kHearn[] = "unit_ch1_partner_hearn";
  EXPECT_EQ(draft(won)["partners_after_battle"][kHearn]["current_hp"], 12);
  EXPECT_GT(won["party"]["recruited_partners"][kHearn].integer("current_hp"), 12);
  // A text that is there but empty counts.
  EXPECT_EQ(won["diagnostic"]["last_player_text_id"], "");
  EXPECT_EQ(draft(won)["continuation"], "");
  EXPECT_EQ(won["event_history"]["event/ch1_stranger/day-03/camp/0001"]["outcome"], "victory");
}

TEST_F(WorldBattlesTest, HurtNobodyInAFriendlyBout) {
  const Value lost = settled(fought("defeat", "nonlethal_spar"));
  EXPECT_EQ(lost["prince"]["current_hp"], 50);
  EXPECT_EQ(lost["time_current"], 30);
  EXPECT_EQ(lost["location_id"], "map_ch1_wilderness_depths");
  EXPECT_EQ(draft(lost)["continuation"], "");
}

TEST_F(WorldBattlesTest, LeaveTheLoserAtTheGuildAndCostHimTime) {
  const Value lost = settled(fought("defeat"));
  EXPECT_EQ(lost["prince"]["current_hp"], 45);
  EXPECT_EQ(lost["location_id"], "map_ch1_adventurer_guild");
  EXPECT_LT(lost.integer("time_current"), 30);
  EXPECT_EQ(draft(lost)["continuation"], "defeat_day_end");
  EXPECT_FALSE(lost.flag("pending_day_end"));
  const Value late = settled(changed(fought("defeat"), "chapter1.time_current", 1));
  EXPECT_TRUE(late.flag("pending_day_end"));

  // How the battle was lost is told before where he wakes.
  Value run = fought("defeat");
  const std::string text_id = "text_event_ch1_ailin_d1_description";
  run.set("chapter1", "current_event", "options", 0, "failure_text_id", text_id);
  const std::string body = draft(settled(run)).text("body");
  EXPECT_EQ(body, content().get_text(text_id) + "\n" + draft(lost).text("body"));

  // Whoever beat him in the middle of a conversation has the last word.
  run = changed(fought("defeat"), "chapter1.day", 9);
  run.set("campaign", "active_chapter", 2);
  run.set("chapter2", ChapterContext::create_chapter2());
  run.set("chapter1", "event_battle_context", "chapter2_dialogue",
          Object{{"root_id", "C2-N-CLERK"}, {"failure_node_id", "dropped"}});
  EXPECT_TRUE(draft(settled(run))
                  .text("body")
                  .starts_with(content().get_text("text_campaign_lost") + "\n"));
}

TEST_F(WorldBattlesTest, AreNeverSettledByHalf) {
  const std::tuple<const char*, Value, const char*> kCases[] = {
      {"battle_in_progress.status", "prepared", "battle_not_resolved"},
      {"battle_in_progress.result.code", "simulation_failed", "sim_failed"},
      {"battle_in_progress.battle_id", "battle/other", "battle_id_mismatch"},
      {"chapter1.event_battle_context.option_id", "flee", "option_snapshot_missing"}};
  for (const auto& [way, value, code] : kCases) {
    Value run = changed(fought("victory"), way, value);
    EXPECT_EQ(WorldBattles::complete_event_battle(content(), run).text("code"), code);
  }
  Value failed = changed(fought("victory"), "battle_in_progress.result.code", "simulation_failed");
  EXPECT_EQ(WorldBattles::prepare_again(failed).text("code"), "unsafe_failure");
  failed.set("battle_in_progress", "result", "restore_prebattle_snapshot", true);
  EXPECT_TRUE(WorldBattles::prepare_again(failed).flag("ok"));
  const Value record = failed["battle_in_progress"];
  EXPECT_EQ(record["status"], "prepared");
  EXPECT_FALSE(record.has("result") || record.has("events") || record.has("battle_rng_end"));
}

TEST_F(WorldBattlesTest, UseUpWhatLastsForOneBattle) {
  Value run = played::run_on_day(16);
  run.change("chapter1", [](Value& chapter) {
    chapter.set("prince", "next_battle_weakness", true);
    chapter.set("flags", "party_next_battle_weakness", true);
    chapter.set("flags", "next_battle_status_resistance_bonus_bp", 500);
    chapter.set("flags", "next_goblin_group_bonus_bp", 0);
    chapter.set("event_battle_context", Object{{"battle_id", kBattle}});
  });
  const Value battle = Object{{"battle_id", kBattle},
                              {"encounter_id", "encounter_nobody_knows"},
                              {"mode", "standard"},
                              {"prepared", true}};
  const Value asked = WorldBattles::request(content(), run, battle);
  ASSERT_TRUE(asked.flag("ok")) << asked.text("error");
  EXPECT_EQ(asked["request"]["battle_rules_version"], 5);
  EXPECT_EQ(asked["request"]["flags"].size(), 3u);
  const Value flags = run["chapter1"]["flags"];
  EXPECT_FALSE(run["chapter1"]["prince"].flag("next_battle_weakness", true));
  EXPECT_FALSE(flags.has("party_next_battle_weakness"));
  EXPECT_FALSE(flags.has("next_battle_status_resistance_bonus_bp"));
  EXPECT_TRUE(flags.has("next_goblin_group_bonus_bp"));  // there was no goblin
  EXPECT_TRUE(run["chapter1"]["event_battle_context"]["participant_map"].has("player_prince_001"));
}

}  // namespace
