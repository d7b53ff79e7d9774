/*
 * Checks what a visit to a dungeon costs: nothing, ten gold, or a piece of equipment when the gold
 * falls short. Each test shapes a saved chapter and the description of a dungeon, lets the rules
 * charge, and reads the payment and the changed chapter from the answer. The random source comes
 * in from outside, so the choice of a piece can be repeated.
 */
#include "services/exploration/dungeon_admission_rules.h"

#include <gtest/gtest.h>

#include "services/saves/testing/played.h"

namespace {

constexpr char kExpedition[] = "exploration/run-a1/0003";

class DungeonAdmissionTest : public testing::Test {
 protected:
  // One short of the price, so gold does not pay unless a test raises it.
  DungeonAdmissionTest() { chapter.set("gold", 9); }

  // Enters a piece in both lists, by instance and by kind, as the inventory keeps them. Calling it
  // twice with one id makes a duplicate.
  void own(const char* id, const char* definition) {
    chapter.push("inventory", "equipment_instances",
                 Object{{"instance_id", id}, {"definition_id", definition}, {"pending", false}});
    chapter.push("inventory", "equipment_ids", definition);
  }
  Value charge() { return DungeonAdmissionRules::charge(chapter, rng, kExpedition, dungeon); }
  std::string kind() const {
    return DungeonAdmissionRules::preview(chapter, dungeon).text("payment_kind");
  }

  Value chapter = played::run_on_day(9)["chapter1"];
  Value dungeon = Object{{"chapter", "chapter_2"}, {"exploration_type", "dungeon"}};
  RngService rng{played::kRunSeed};
};

TEST_F(DungeonAdmissionTest, CostsTenGoldInTheLaterChapters) {
  EXPECT_EQ(charge().text("code"), "admission_payment_unavailable");
  chapter.set("gold", 10);
  const Value paid = charge();
  EXPECT_EQ(paid["chapter1"]["gold"], 0);
  EXPECT_EQ(paid["payment"]["gold_paid"], 10);
  EXPECT_EQ(paid["chapter1"]["inventory"], chapter["inventory"]);
  chapter.set("gold", 0);
  // Each case differs from the paid dungeon in one field, so either the first chapter or another
  // type of place is enough to make it free, even without gold.
  for (const Value& free : {Object{{"chapter", "chapter_1"}, {"exploration_type", "dungeon"}},
                            Object{{"chapter", "chapter_2"}, {"exploration_type", "wilderness"}}}) {
    dungeon = free;
    EXPECT_EQ(kind(), "free");
    EXPECT_EQ(charge()["chapter1"], chapter);
  }
  // Neither gold nor a free visit may open a random stream.
  EXPECT_TRUE(rng.export_state()["streams"].empty());
}

TEST_F(DungeonAdmissionTest, TakesAPieceThatNobodyWears) {
  own("equipment/a", "equipment_hat");
  own("equipment/b", "equipment_hat");
  own("equipment/twin", "equipment_boot");
  own("equipment/twin", "equipment_boot");
  own("equipment/worn-kind", "equipment_glove");
  chapter.set("prince", "equipment", "ring", "equipment_glove");
  chapter.set("prince", "equipped_instance_ids", "ring", "");
  // Five pieces are owned and two count. The twins share an id, and the glove is worn without
  // saying which instance it is, so just the hats a and b are left.
  EXPECT_EQ(DungeonAdmissionRules::_collateral(chapter).size(), 2u);

  const Value paid = charge();
  ASSERT_TRUE(paid.flag("ok")) << paid.text("error");
  EXPECT_EQ(paid["payment"]["equipment_definition_id"], "equipment_hat");
  EXPECT_EQ(paid["chapter1"]["gold"], 9);
  // One hat was given, but the other remains, so the kind must still be listed.
  EXPECT_TRUE(paid["chapter1"]["inventory"]["equipment_ids"].contains("equipment_hat"));
  RngService other(played::kRunSeed);
  // Draws under another key first: the piece must depend on the seed and the expedition, not on
  // what was drawn elsewhere before.
  other.get_stream(RngService::STREAM_REWARD, "something/else")->next_u32();
  EXPECT_EQ(DungeonAdmissionRules::charge(chapter, other, kExpedition, dungeon)["payment"],
            paid["payment"]);

  // Without a seed the charge is refused instead of choosing a piece that could not be repeated.
  RngService damaged;
  EXPECT_EQ(DungeonAdmissionRules::charge(chapter, damaged, kExpedition, dungeon).text("code"),
            "admission_rng_invalid");
}

}  // namespace
