/*
 * Checks what the services at a place ask for, cost and change. Most tests go through apply(),
 * which hands a chapter to LocationService and gets back either the changed chapter or a code and
 * an error. The chapter passed in stays as it was, so a follow-up step has to go on from the
 * returned one, while a second try from the same start can use the first again.
 */
#include "services/world/location_service.h"

#include "services/world/cook_meal_rules.h"
#include "world/world_fixture.h"

namespace {

class LocationServiceTest : public WorldFixture {
 protected:
  // Successive calls in one test draw from the same rng, so their order counts. The domain carries
  // the state of a later chapter, such as chapter2 for its shop, and is empty where a test has no
  // use for it.
  Value apply(const Value& chapter, const std::string& service, const std::string& option = "",
              const Value& domain = Object{}) {
    return LocationService::apply(content(), chapter, service, option, rng, domain);
  }
  static Value at(const char* location, int64_t day = 3) {
    Value here = changed(chapter(day), "location_id", location);
    here.set("gold", 300);
    return here;
  }

  RngService rng{played::kRunSeed};
};

TEST_F(LocationServiceTest, TellsAllThatIsInTheWay) {
  const auto reasons = [](const Value& chapter, const char* service) {
    return LocationService::availability(content(), chapter, service)["reasons"];
  };
  const Value base = at("map_ch1_temporary_base");
  EXPECT_EQ(reasons(base, "service_ch1_base_train_might"), Value::array());
  const Value away =
      changed(changed(base, "time_current", 2), "location_id", "map_ch1_adventurer_guild");
  EXPECT_EQ(reasons(away, "service_ch1_base_train_might"),
            Value::array({"wrong_location", "insufficient_time"}));
  // The error joins the reasons with commas and doesn't merge equal ones, so a blocked flow can
  // show up twice.
  const Value below = played::with_expedition(played::run_on_day(3), content(), "", 1)["chapter1"];
  EXPECT_EQ(apply(below, "service_ch1_base_train_might").text("error"),
            "flow_blocked,flow_blocked");
  EXPECT_EQ(reasons(at("map_ch1_adventurer_guild"), "service_ch1_guild_crystal_purification"),
            Value::array({"crystal_required"}));
  EXPECT_EQ(reasons(base, "service_ch2_rest"),
            Value::array({"inactive_chapter", "wrong_location"}));
  EXPECT_EQ(apply(base, "service_nobody_offers").text("code"), "service_unavailable");
}

TEST_F(LocationServiceTest, TrainsOnceADayAndRestsAsOftenAsThereIsTime) {
  const Value base = changed(at("map_ch1_temporary_base"), "prince.current_hp", 37);
  const Value trained = apply(base, "service_ch1_base_train_might");
  ASSERT_TRUE(trained.flag("ok")) << trained.text("error");
  EXPECT_EQ(trained["chapter1"]["prince"]["training_growth"]["might"], 1);
  EXPECT_EQ(trained["training_receipt"]["after"]["might"],
            trained["training_receipt"]["before"].integer("might") + 1);
  // The limit is kept in the chapter, so only the one that came back from the training knows of
  // it.
  EXPECT_EQ(apply(trained["chapter1"], "service_ch1_base_train_might").text("error"),
            "daily_limit");

  ContentDB quarter;
  change_content(quarter, "services", "service_ch1_base_rest", "prince_heal_bp", 2500);
  // 2500 of 10000 is a quarter, and a quarter of 90 is 22.5, of which 22 count. So 37 becomes 59,
  // while 85 + 22 = 107 stops at the maximum of 90. The partner who is down stays at 0.
  for (const auto& [before, after] : {std::pair(37, 59), std::pair(85, 90)}) {
    Value tired = changed(changed(base, "prince.max_hp", 90), "prince.current_hp", before);
    tired.set("party", "active_partner_id", "unit_ch1_partner_hearn");
    tired.set("party", "recruited_partners", "unit_ch1_partner_hearn",
              Object{{"recruited", true}, {"max_hp", 60}, {"current_hp", 0}, {"down_today", true}});
    const Value rested =
        LocationService::apply(quarter, tired, "service_ch1_base_rest", "", rng)["chapter1"];
    EXPECT_EQ(rested["prince"]["current_hp"], after);
    EXPECT_EQ(rested["party"]["recruited_partners"]["unit_ch1_partner_hearn"]["current_hp"], 0);
  }
}

// The cook can tell before the meal what it will be, and after it what it was.
TEST_F(LocationServiceTest, ServesTheMealThatWasPromised) {
  const Value hungry = at("map_ch1_refugee_settlement");
  const Value service = content().get_definition("services", "service_ch1_settlement_meal");
  const Value promised = CookMealRules::preview(service, hungry, rng);
  ASSERT_TRUE(promised.flag("ok")) << promised.text("error");
  EXPECT_FALSE(promised.flag("already_eaten"));
  const Value meal = apply(hungry, "service_ch1_settlement_meal");
  ASSERT_TRUE(meal.flag("ok")) << meal.text("error");
  EXPECT_EQ(meal["meal_receipt"]["attribute"], promised["attribute"]);
  // The preview returns the state that the draw will lead to and leaves rng alone. Had it moved
  // rng on, the meal would end in a later state than promised.
  EXPECT_EQ(rng.export_state(), promised["rng_after"]);
  const Value remembered = CookMealRules::preview(service, meal["chapter1"], rng);
  EXPECT_EQ(remembered["attribute"], promised["attribute"]);
  EXPECT_TRUE(remembered.flag("already_eaten"));
  // A meal already eaten is told from the chapter, with no further draw.
  EXPECT_EQ(remembered["rng_after"], rng.export_state());
}

TEST_F(LocationServiceTest, HiresOneAtATimeAndLosesWhatADiscountHasLeft) {
  Value guild = at("map_ch1_adventurer_guild");
  guild.set("flags", "next_hire_discount", 50);
  guild.set("party", "default_formation", "unit_ch1_prince",
            Object{{"row", "front"}, {"column", "center"}});
  const Value hired = apply(guild, "service_ch1_guild_hire_swordsman");
  ASSERT_TRUE(hired.flag("ok")) << hired.text("error");
  // The discount of 50 covers the whole price here, and what is over is lost instead of kept for
  // the next hire.
  EXPECT_EQ(hired["charged_gold"], 0);
  const Value next = hired["chapter1"];
  EXPECT_EQ(next["flags"]["next_hire_discount"], 0);
  EXPECT_EQ(next["party"]["hireling"]["instance_id"], "hire/swordsman/0001");
  EXPECT_EQ(next["party"]["hireling"]["position"], (Object{{"row", "front"}, {"column", "left"}}));
  EXPECT_EQ(apply(next, "service_ch1_guild_hire_swordsman").text("error"), "same_hireling");
  const Value other = apply(next, "service_ch1_guild_hire_archer")["chapter1"];
  // The number runs on across kinds of hirelings, so the first archer is 0002.
  EXPECT_EQ(other["party"]["hireling"]["instance_id"], "hire/archer/0002");
}

TEST_F(LocationServiceTest, PurifiesACrystalOnce) {
  Value guild = at("map_ch1_adventurer_guild");
  guild.push("inventory", "story_item_ids", "story_ch1_anomalous_crystal");
  const char* const service = "service_ch1_guild_crystal_purification";
  EXPECT_EQ(apply(guild, service).text("code"), "choice_required");
  const Value handed = apply(guild, service, "hand_to_guild")["chapter1"];
  EXPECT_EQ(handed["gold"], 300 - 80 + 130);
  // Only the 130 received count as a gain; the fee of 80 is not taken off.
  EXPECT_EQ(handed["legacy_gold_gain_pending"], 130);
  EXPECT_TRUE(handed["inventory"]["story_item_ids"].empty());
  EXPECT_EQ(apply(handed, service, "keep").text("error"), "crystal_required,already_processed");
  // The calls above left guild as it was, with the crystal still in it, so what stands in the way
  // now is the artifact.
  guild.push("inventory", "artifact_ids", "artifact_ch1_purified_crystal");
  EXPECT_EQ(apply(guild, service, "keep").text("code"), "artifact_already_owned");
}

TEST_F(LocationServiceTest, SellsEachPieceOfEquipmentOnceAndCheaperToFriends) {
  const Value run = played::run_on_day(10);
  Value guild = at("map_ch2_guild", 10);
  const char* const service = "service_ch2_equipment_shop";
  std::string piece;
  for (const Value& item : content().get_definitions("equipment")) {
    if (item.text("chapter") == "chapter_2" && item.integer("shop_price") > 0)
      piece = item.text("id");
  }
  ASSERT_FALSE(piece.empty());
  ContentDB shop;
  // A price set here keeps the sums independent of the content: 45 as a rule, 40 once the gray
  // wolves are rescued.
  change_content(shop, "equipment", piece, "shop_price", 45);
  for (const bool is_friend : {false, true}) {
    if (is_friend) guild.set("series", "gray_wolf", "status", "rescued");
    const Value bought = LocationService::apply(shop, guild, service, piece, rng, run["chapter2"]);
    ASSERT_TRUE(bought.flag("ok")) << bought.text("code") << bought.text("error");
    EXPECT_EQ(bought["charged_gold"], is_friend ? 40 : 45);
    EXPECT_TRUE(bought["chapter2"]["source_claims"].flag("shop/" + piece));
    // The sale is noted in chapter2, so both returned chapters must be passed on for the second
    // purchase to be refused. The next pass of the loop starts from the run's own chapter2,
    // without that note, and can buy the piece again.
    EXPECT_EQ(
        LocationService::apply(shop, bought["chapter1"], service, piece, rng, bought["chapter2"])
            .text("code"),
        "shop_offer_unavailable");
  }
  EXPECT_EQ(apply(guild, service, "equipment_ch1_broken_royal_sword", run["chapter2"]).text("code"),
            "shop_offer_unavailable");
}

}  // namespace
