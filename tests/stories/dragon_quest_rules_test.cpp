/*
 * Leads the dragon's quest from stage to stage and tries the refusals that lie between. The
 * chapter is the only state that moves: each rule gets it, returns a changed one, and the next
 * call builds on that, so the calls of the long test cannot change places. The other tests look at
 * relics slipped into offers of artifacts and at quest records that have been damaged.
 */
#include "services/stories/dragon_quest_rules.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "core/testing/changed.h"

namespace {

using Dragon = DragonQuestRules;

constexpr const char* kRun = "run-a1";
constexpr const char* kExpedition = "exploration/run-a1/0003";
// Not in alphabetical order, so sorting would be noticed wherever an untouched offer is compared
// with this one.
const Value kOffer = Value::array({"artifact_ch1_b", "artifact_ch1_a", "artifact_ch1_c"});
const Value kRooms = Value::array({"room/2", "room/1"});

class DragonQuest : public testing::Test {
 protected:
  // Each test gets a fixture of its own and so the same random start, which keeps the counts below
  // alike from run to run.
  DragonQuest() : rng_("0123456789abcdeffedcba9876543210") {}

  // Has no flags, so no quest has left a record in it yet.
  static Value chapter(int64_t day, const char* location, const Value& artifacts = Value::array()) {
    return Object{{"day", day},
                  {"location_id", location},
                  {"inventory", Object{{"artifact_ids", artifacts}}},
                  {"prince", Object{{"endpoint_passive_ids", Value::array()}}}};
  }
  // Id, encounter and result are free, so that a test can also hand in a battle that nobody
  // planned.
  static Value battle(const char* id, const char* encounter, const char* result) {
    return Object{{"battle_id", id},
                  {"status", "resolved"},
                  {"input_snapshot", Object{{"encounter_id", encounter}}},
                  {"result", Object{{"code", result}}}};
  }
  // Goes on with a chapter, and tells how that went.
  static std::string take(Value& chapter, const Value& answer) {
    // A refusal leaves the chapter as it was and gives its code, a success gives the new stage, so
    // one comparison covers both. The answer is worked out before this function is entered, hence
    // from the old chapter.
    if (!answer.flag("ok")) return answer.text("code");
    chapter = answer["chapter1"];
    return Dragon::preview(chapter, kRun).text("stage");
  }

  RngService rng_;
};

TEST_F(DragonQuest, HidesItsRelicsAmongArtifacts) {
  Value now = chapter(3, "map_ch1_adventurer_guild");
  int found = 0;
  for (int i = 0; i < 400; ++i) {
    const std::string source = "reward/" + std::to_string(i);
    const Value first = Dragon::replace_artifact_option(now, kRun, rng_, source, kOffer);
    const Value offered = first["artifact_ids"];
    EXPECT_EQ(offered.size(), 3u);
    // A relic takes the place of one artifact, so there are three on offer either way.
    EXPECT_EQ(offered.contains(Dragon::TOOTH), first.flag("replaced"));
    found += first.flag("replaced");
    now = first["chapter1"];
    // The chapter now knows this source. Asking again must give the same offer and not another
    // chance at a relic.
    const Value again = Dragon::replace_artifact_option(now, kRun, rng_, source, kOffer);
    EXPECT_TRUE(again.flag("duplicate"));
    EXPECT_EQ(again["artifact_ids"], offered);
    EXPECT_EQ(again["rng_after"], rng_.export_state());
  }
  // Offers are never accepted here, so the prince still lacks the tooth and it can turn up again.
  // From 21 to 59 finds in 400 offers pass, about 5 to 15 percent.
  EXPECT_GT(found, 20);
  EXPECT_LT(found, 60);
  // This source is on record from the loop. Rooms are refused for being no artifacts, while an
  // empty list is refused for differing from what was first offered.
  EXPECT_EQ(Dragon::replace_artifact_option(now, kRun, rng_, "reward/1", kRooms).text("code"),
            "invalid_artifact_options");
  EXPECT_EQ(
      Dragon::replace_artifact_option(now, kRun, rng_, "reward/1", Value::array()).text("code"),
      "relic_source_changed");

  // Whoever has it, or is about to, finds no second one.
  const Value tooth = Value::array({Dragon::TOOTH});
  Value carried = chapter(3, "");
  carried.set("exploration", "pending_loot", "artifact_ids", tooth);
  // The third owner has no tooth anywhere, but his day is 16 instead of 3, and his offer must stay
  // whole too.
  for (const Value& owner : {chapter(3, "", tooth), carried, chapter(16, "")}) {
    const Value answer = Dragon::replace_artifact_option(owner, kRun, rng_, "reward/1", kOffer);
    EXPECT_EQ(answer["artifact_ids"], kOffer);
    EXPECT_EQ(answer["rng_after"], rng_.export_state());
  }
}

TEST_F(DragonQuest, LeadsFromTheMarketToTheGift) {
  // The ordinary artifact among the relics shows at the end that the offering takes only the other
  // two.
  const Value relics = Value::array({"artifact_ch1_a", Dragon::TOOTH, Dragon::SCALE});
  Value now = chapter(16, "map_ch3_market", relics);
  // There is nothing to answer before the arrival has made the offer. Later a refusal is not
  // final: "declined" can still become "helping".
  EXPECT_EQ(take(now, Dragon::answer_help(now, kRun, true)), "dragon_help_unavailable");
  EXPECT_EQ(take(now, Dragon::arrival(now, kRun)), "offered");
  EXPECT_FALSE(Dragon::arrival(now, kRun).flag("triggered"));
  EXPECT_EQ(take(now, Dragon::answer_help(now, kRun, false)), "declined");
  EXPECT_EQ(take(now, Dragon::answer_help(now, kRun, true)), "helping");

  // The third floor that has room for a kobold is sure to have one.
  Value plan;
  for (int floor = 1; floor <= 3; ++floor) {
    // With no rooms there is no kobold, and as the returned chapter is dropped, these calls do not
    // count towards the three floors.
    EXPECT_FALSE(
        Dragon::plan_kobold(now, kRun, rng_, kExpedition, 9, Value::array()).flag("spawned"));
    plan = Dragon::plan_kobold(now, kRun, rng_, kExpedition, floor, kRooms);
    EXPECT_EQ(plan.flag("forced"), floor == 3);
    now = plan["chapter1"];
  }
  EXPECT_EQ(plan["floor_key"], "exploration/run-a1/0003/floor-003");
  EXPECT_TRUE(plan.flag("spawned") && kRooms.contains(plan["selected_room_id"]));
  // A planned floor keeps its room when asked again with the same rooms; with another list it is
  // refused and not planned anew.
  const Value again = Dragon::plan_kobold(now, kRun, rng_, kExpedition, 3, kRooms);
  EXPECT_EQ(again["selected_room_id"], plan["selected_room_id"]);
  EXPECT_EQ(
      Dragon::plan_kobold(now, kRun, rng_, kExpedition, 3, Value::array({"room/1"})).text("code"),
      "kobold_floor_changed");

  const std::string key = plan.text("floor_key");
  const auto fight = [&](const char* id, const char* result) {
    return take(now,
                Dragon::record_kobold_result(now, kRun, battle(id, Dragon::KOBOLD, result), key));
  };
  // A failed simulation leaves no receipt, so "battle/1" can still be recorded as a defeat. After
  // that the id is bound to its result, and a victory needs a new one. Once the valley is open, a
  // further victory has no plan to belong to.
  EXPECT_EQ(fight("battle/1", "simulation_failed"), "invalid_dragon_battle");
  EXPECT_EQ(fight("battle/1", "defeat"), "helping");
  EXPECT_EQ(fight("battle/1", "victory"), "dragon_battle_receipt_changed");
  EXPECT_EQ(fight("battle/2", "victory"), "valley_unlocked");
  EXPECT_EQ(fight("battle/3", "victory"), "kobold_battle_not_planned");

  EXPECT_EQ(Dragon::guardian_request(now, kRun).text("code"), "guardian_unavailable");
  // The request above was refused because the prince was still at the market.
  now.set("location_id", Dragon::VALLEY);
  // The defeat comes first to show that the guardian can be fought again. The id counts the
  // attempts: it ends in 000 for the first and 001 for the second.
  for (const char* result : {"defeat", "victory"}) {
    const std::string id = Dragon::guardian_request(now, kRun).text("battle_id");
    EXPECT_EQ(id, std::string("battle/dragon/run-a1/guardian/00") + (*result == 'd' ? "0" : "1"));
    // Encounter and result are right here, but only the id from the request is accepted.
    EXPECT_EQ(take(now, Dragon::record_guardian_result(
                            now, kRun, battle("battle/other", Dragon::GUARDIAN, result))),
              "guardian_battle_not_planned");
    take(now,
         Dragon::record_guardian_result(now, kRun, battle(id.c_str(), Dragon::GUARDIAN, result)));
  }

  EXPECT_EQ(take(now, Dragon::offer_relics(now, kRun, "offering/1")), "completed");
  EXPECT_EQ(now["inventory"]["artifact_ids"], Value::array({"artifact_ch1_a"}));
  EXPECT_EQ(now["prince"]["endpoint_passive_ids"], Value::array({Dragon::BLESSING}));
  // The same offering again is a repeat, while one with another id is refused, since the gift is
  // given once.
  EXPECT_TRUE(Dragon::offer_relics(now, kRun, "offering/1").flag("duplicate"));
  EXPECT_EQ(Dragon::offer_relics(now, kRun, "offering/2").text("code"),
            "dragon_offering_already_complete");
}

TEST_F(DragonQuest, RefusesAStoryThatIsNotItsOwn) {
  const Value now = Dragon::arrival(chapter(16, "map_ch3_market"), kRun)["chapter1"];
  EXPECT_EQ(Dragon::preview(now, "Run 1").text("code"), "invalid_dragon_run");
  EXPECT_EQ(Dragon::preview(now, "run-a2").text("code"), "invalid_dragon_progress");
  for (const char* way : {"stage", "floor_rolls", "schema_version"}) {
    const Value broken = changed(now, std::string("flags.dragon_quest.") + way, "lost");
    EXPECT_EQ(Dragon::preview(broken, kRun).text("code"), "invalid_dragon_progress") << way;
  }
  // Unlike "lost", this is a known stage, so it gets past that check and is refused because the
  // rest of the record does not bear it out.
  EXPECT_EQ(
      Dragon::preview(changed(now, "flags.dragon_quest.stage", "completed"), kRun).text("code"),
      "invalid_dragon_completion");
}

}  // namespace
