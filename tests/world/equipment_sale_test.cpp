/*
 * Checks the sale of equipment, as a batch and piece by piece, against a run that at() builds.
 * That run holds five pieces, of which piece/1 is worn and piece/2 and piece/3 are free to go. The
 * sale writes to the run it is given, so pieces, gold and the feedback draft are read back from
 * there.
 */
#include "services/world/equipment_sale.h"

#include "services/world/loadout.h"
#include "world/world_fixture.h"

namespace {

class EquipmentSaleTest : public WorldFixture {
 protected:
  // A prince at a buyer's with three common pieces, of which he wears the first.
  static Value at(const char* location, int64_t day) {
    Value run = played::run_on_day(day);
    // The list is read anew on each pass, since its size both numbers the next piece and ends the
    // filling at five. With two pieces owned beforehand the first gets 2 - 1 = 1, so piece/1, and
    // piece/2 and piece/3 follow.
    for (const Value& item : content().get_definitions("equipment")) {
      const Value owned = run["chapter1"]["inventory"]["equipment_instances"];
      if (item.text("rarity") != "common" || item.flag("unique_per_run") || owned.size() == 5) {
        continue;
      }
      run.push("chapter1", "inventory", "equipment_instances",
               Object{{"instance_id", "piece/" + std::to_string(owned.size() - 1)},
                      {"definition_id", item["id"]},
                      {"equipment_slot", item["equipment_slot"]},
                      {"rarity", "common"},
                      {"pending", false}});
      run.push("chapter1", "inventory", "equipment_ids", item["id"]);
    }
    EXPECT_TRUE(Loadout::equip_item(content(), run, "piece/1").flag("ok"));
    run.set("chapter1", "location_id", location);
    return run;
  }
};

TEST_F(EquipmentSaleTest, TakesAHeapWholeOrNotAtAll) {
  Value run = at("map_ch1_adventurer_guild", 3);
  const Value heap = Value::array({"piece/2", "piece/1"});
  // One worn piece holds up the whole heap: piece/2 stays too, although the next sale takes it.
  const Value refused = EquipmentSale::sell_equipment_batch(content(), run, heap);
  EXPECT_EQ(refused["skipped"][0]["id"], "piece/1");
  EXPECT_EQ(run["chapter1"]["inventory"]["equipment_instances"].size(), 5u);

  ASSERT_TRUE(
      EquipmentSale::sell_equipment_batch(content(), run, Value::array({"piece/2", "piece/3"}))
          .flag("ok"));
  EXPECT_EQ(run["chapter1"]["inventory"]["equipment_instances"].size(), 3u);
  EXPECT_EQ(run["chapter1"]["gold"], 46);
  const std::string body = run["chapter1"]["interaction_feedback"]["draft"].text("body");
  EXPECT_EQ(std::ranges::count(body, '\n'), 2) << body;
}

TEST_F(EquipmentSaleTest, NamesTheGoldForASinglePieceOnce) {
  Value run = at("map_ch1_adventurer_guild", 3);
  ASSERT_TRUE(
      EquipmentSale::sell_equipment_batch(content(), run, Value::array({"piece/2"})).flag("ok"));
  const std::string body = run["chapter1"]["interaction_feedback"]["draft"].text("body");
  // Both searches end at the same place only while the words occur no more than once.
  EXPECT_EQ(body.find("枚金币"), body.rfind("枚金币")) << body;
}

TEST_F(EquipmentSaleTest, FindsBuyersInTheThirdChapterAtTheMarketAndTheGuild) {
  for (const auto& [location, buys] :
       {std::pair("map_ch3_market", true), std::pair("map_ch3_guild", true),
        std::pair("map_ch3_hideout", false)}) {
    // A sale takes the piece out of the run, so each place gets a run of its own.
    Value run = at(location, 16);
    EXPECT_EQ(EquipmentSale::sell_equipment(run, "piece/2").flag("ok"), buys) << location;
  }
}

}  // namespace
