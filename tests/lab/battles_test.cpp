/*
 * Fights single battles in the lab and checks what comes back: the record with its input and
 * events, and the summary. A preset says who goes along, encounters() says what they can meet, and
 * build_input() or fight() makes a battle of the two. The tests cover repetition, what the content
 * overrules, the choice of the rules version, wounds carried in from before, and the sums. Some of
 * them reload content_ from an edited export, after which the same lab_ has to fight by the new
 * content.
 */
#include "lab/lab_fixture.h"
#include "lab/lab_messages.h"
#include "services/text/player_text.h"

namespace {

class LabBattles : public LabFixture {
 protected:
  Value pursuer() const { return lab_.encounters("pursuer", 7)[0]; }

  // A prince with everybody who can come along.
  Value company() const {
    Value preset = lab_.default_preset();
    preset.set("partner_id", "unit_ch1_partner_hearn");
    preset.set("hireling_id", "unit_ch1_hireling_archer");
    return preset;
  }
};

std::vector<std::string> ids(const Value& units) {
  std::vector<std::string> found;
  for (const Value& unit : units) found.push_back(unit.text("instance_id"));
  return found;
}

TEST_F(LabBattles, RepeatWithTheSameDiceForEveryBuild) {
  // 12 is the number of the sample. It comes back in the battle_id as 00012, and the dice depend
  // on it.
  const Value first = lab_.fight(company(), pursuer(), 12);
  ASSERT_TRUE(first.flag("ok")) << first.text("error");
  EXPECT_EQ(first["record"]["battle_id"], "lab/sample/00012/step/00");
  EXPECT_EQ(first, lab_.fight(company(), pursuer(), 12));
  // Other company but the same sample, so the dice start from the same state. Two builds can thus
  // be compared without one having the luckier start.
  const Value alone = lab_.fight(lab_.default_preset(), pursuer(), 12);
  EXPECT_EQ(alone["summary"]["battle_rng_start"], first["summary"]["battle_rng_start"]);
  EXPECT_NE(lab_.fight(company(), pursuer(), 13)["summary"]["battle_rng_start"],
            first["summary"]["battle_rng_start"]);
}

TEST_F(LabBattles, TakeAllButTheChoiceFromTheContent) {
  // Depth 4 lies in the floors of stage 1, and this entry is the room with Hearn in it.
  Value encounter = lab_.encounters("dungeon_ch1_goblin_camp", 4)[1];
  // A caller can't switch the scaling off: the flag comes back false, as the content has it.
  encounter.set("exclude_scaling", true);
  const Value built = lab_.build_input(company(), encounter);
  ASSERT_TRUE(built.flag("ok")) << built.text("error");
  EXPECT_EQ(built["encounter"]["exclude_scaling"], false);
  const Value teams = built["battle_input"]["teams"];
  EXPECT_EQ(teams["enemy"][0]["stats"]["max_hp"], 47);  // 40 and 18%
  // Hearn waits there as a guest, in a place of his own.
  EXPECT_EQ(teams["player"][1]["instance_id"], "player_partner_001");
  // His own default_slot is on the left, so the locked slot of the room has gone first.
  EXPECT_EQ(teams["player"][1]["position"]["column"], "center");

  // The gate belongs to this dungeon, but its depth_maximum is 2 and the encounter was taken at
  // depth 4.
  encounter.set("room_id", "room_ch1_gate");
  EXPECT_EQ(lab_.build_input(company(), encounter).text("error"),
            PlayerText::text(lab_messages::kNoEncounter));
}

// As the game itself fights them.
TEST_F(LabBattles, FollowTheRulesOfTheirChapter) {
  for (const auto& [chapter, rules] :
       {std::pair{"chapter_1", 3}, {"chapter_2", 4}, {"chapter_3", 5}}) {
    Value bundle = content_.export_bundle();
    const size_t encounters = bundle["catalogs"]["encounters"]["definitions"].size();
    for (size_t i = 0; i < encounters; ++i) {
      // Just the encounters change their chapter. Units and skills stay in chapter_1, so it is the
      // encounter that moves the rules from 3 to 4 and 5.
      bundle.set("catalogs", "encounters", "definitions", i, "chapter", chapter);
    }
    content_.load_unchecked(bundle);
    const Value fought = lab_.fight(company(), pursuer());
    EXPECT_TRUE(fought.flag("ok")) << fought.text("error");
    EXPECT_EQ(fought["summary"]["battle_rules_version"], rules);
  }
}

// Somebody from a later chapter can do what the first one's rules don't know.
TEST_F(LabBattles, TakeNewerRulesOnlyForWhoNeedsThem) {
  Value bundle = content_.export_bundle();
  Value skills = bundle["catalogs"]["skills"]["definitions"];
  for (size_t i = 0; i < skills.size(); ++i) {
    // The limit on uses is what calls for rules 5; the encounter stays in chapter_1, which by
    // itself gives 3.
    if (skills[i]["id"] == "skill_ch1_prince_lacerate") skills.set(i, "max_uses_per_battle", 4);
  }
  bundle.set("catalogs", "skills", "definitions", skills);
  content_.load_unchecked(bundle);
  Value preset = company();
  // Both passes fight with the same edited content. With the thrust alone it stays at 3, so a
  // skill counts when the prince brings it and not for being in the catalog.
  for (const auto& [skill, rules] :
       {std::pair{"skill_ch1_prince_royal_thrust", 3}, {"skill_ch1_prince_lacerate", 5}}) {
    preset.set("learned_skill_ids", Value::array({skill}));
    preset.set("equipped_skill_ids", Value::array({skill}));
    const Value fought = lab_.fight(preset, pursuer());
    EXPECT_TRUE(fought.flag("ok")) << fought.text("error");
    EXPECT_EQ(fought["summary"]["battle_rules_version"], rules);
  }
}

TEST_F(LabBattles, CarryWoundsAndLosses) {
  const auto fight = [&](const Value& carry) {
    return lab_.fight(company(), pursuer(), 0, 1, carry);
  };
  // Without the prince there is no battle, though the other two could still stand.
  EXPECT_EQ(fight(Object{{"player_prince_001", 0}}).text("error"),
            PlayerText::text(lab_messages::kFallenPrince));

  // The partner comes with 0 and is left out of the teams, but the summary still lists him. The
  // hireling isn't named here and starts with his full 40.
  const Value fought = fight(Object{{"player_prince_001", 30}, {"player_partner_001", 0}});
  ASSERT_TRUE(fought.flag("ok")) << fought.text("error");
  EXPECT_EQ(ids(fought["record"]["input_snapshot"]["teams"]["player"]),
            (std::vector<std::string>{"player_hireling_001", "player_prince_001"}));
  const Value summary = fought["summary"];
  EXPECT_EQ(summary["hp_before"], Value(Object{{"player_hireling_001", 40},
                                               {"player_prince_001", 30},
                                               {"player_partner_001", 0}}));
  int64_t fallen = 0;
  // Whoever was down before the battle counts too, so the partner alone makes this at least 1.
  for (const auto& [unit, hp] : summary["hp_after"].members()) fallen += hp.as_int() <= 0;
  EXPECT_EQ(summary["down_count"], fallen);
  EXPECT_EQ(summary["hp_after"]["player_partner_001"], 0);
}

// What the units of the player's side did to the enemies is what the enemies lost.
TEST_F(LabBattles, AreSummedUpWithoutLosingAPoint) {
  Value preset = company();
  // Lacerate is the one skill in this battle, and it brings the bleeding that is asked for below.
  preset.set("learned_skill_ids", Value::array({"skill_ch1_prince_lacerate"}));
  preset.set("equipped_skill_ids", Value::array({"skill_ch1_prince_lacerate"}));
  const Value fought = lab_.fight(preset, pursuer());
  const Value summary = fought["summary"];
  int64_t lost = 0;
  for (const Value& event : fought["record"]["events"]) {
    const std::string& target = event.text("target_unit");
    // The pursuer and its reinforcements have ids that start with enemy. With the patrol this
    // would find nothing, as its member is goblin_1.
    if (event.has("hp_damage") && target.starts_with("enemy")) {
      // The drop in hit points and not hp_damage: a blow of 10 that takes the last 3 adds 3.
      lost += event.integer("hp_before") - event.integer("hp_after");
    }
  }
  EXPECT_GT(lost, 0);
  EXPECT_EQ(summary["player_damage_total"], lost);
  // Bleeding is credited to the one who caused it, under a name of its own.
  EXPECT_GT(summary["damage_by_unit"]["player_prince_001"]["bleed"].as_int(), 0);
  EXPECT_GT(summary["skills"]["player_prince_001/skill_ch1_prince_lacerate"].as_int(), 0);
  EXPECT_EQ(summary["prince_combined_damage"], summary["prince_damage"]);
  EXPECT_EQ(summary["input_hash"], fought["record"]["input_hash"]);
}

}  // namespace
