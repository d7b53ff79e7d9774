/*
 * Checks when the shop lets a chapter buy an artifact and where a bought one ends up. The tests
 * build an offer and a chapter, ask the shop for its availability and compare the end of the
 * reason's key. A purchase returns the new chapter under "chapter1", so a test has to carry that
 * value on to see what follows from it.
 */
#include "services/economy/artifact_shop.h"

#include "builds/build_fixture.h"
#include "core/testing/changed.h"

namespace {

class ArtifactShopTest : public BuildFixture {
 protected:
  static Value offer(const char* artifact_id) {
    return Object{
        {"id", "one"}, {"artifact_id", artifact_id}, {"gold_cost", 30}, {"minimum_day", 3}};
  }
  // A prince of the third day, with 40 gold.
  static Value customer() { return changed(chapter(), "day", 3); }
  // The end of the reason's key, since these tests have no texts.
  static std::string refusal(const Value& chapter, const Value& offer) {
    const Value gate = ArtifactShop::artifact_offer_availability(content(), chapter, offer);
    // An offer is enabled exactly when it gives no reason, so an empty refusal means it can be
    // bought.
    EXPECT_EQ(gate.flag("enabled"), gate.text("reason").empty());
    const std::string& reason = gate.text("reason");
    // Without an underscore rfind gives npos, and npos + 1 wraps to 0, so the whole reason is
    // returned.
    return reason.substr(reason.rfind('_') + 1);
  }
};

TEST_F(ArtifactShopTest, SellsOnceADayAndSomeThingsOnce) {
  Value chapter = customer();
  const Value tooth = offer("artifact_ch1_tooth");
  const Value heart = offer("artifact_ch1_heart");
  EXPECT_EQ(refusal(chapter, tooth), "");
  for (const Value& bought : {tooth, heart}) {
    chapter = ArtifactShop::commit_artifact_purchase(content(), chapter, bought)["chapter1"];
  }
  EXPECT_EQ(chapter["inventory"]["artifact_ids"],
            Value::array({"artifact_ch1_heart", "artifact_ch1_tooth"}));
  EXPECT_EQ(chapter["prince"].integer("max_hp"), customer()["prince"].integer("max_hp") + 10);
  EXPECT_EQ(refusal(chapter, tooth), "4431108b7437");
  // With the day's usage emptied the tooth sells again although it is owned, but the heart
  // doesn't.
  chapter.set("daily_service_usage", Object{});
  EXPECT_EQ(refusal(chapter, tooth), "");
  EXPECT_EQ(refusal(chapter, heart), "e426348e25af");
}

TEST_F(ArtifactShopTest, TellsWhatCannotBeBought) {
  const Value tooth = offer("artifact_ch1_tooth");
  EXPECT_EQ(refusal(changed(customer(), "day", 2), tooth), "b8abf3c2db73");
  // One gold less than the price of 30.
  EXPECT_EQ(refusal(changed(customer(), "gold", 29), tooth), "e55f88c1ebbc");
  EXPECT_EQ(refusal(customer(), changed(tooth, "gold_cost", 0)), "2a8a7a5e5f09");
  EXPECT_EQ(refusal(customer(), offer("artifact_ch1_mirror")), "2a8a7a5e5f09");
}

TEST_F(ArtifactShopTest, LeavesTheDungeonsWaresToBeBroughtHome) {
  Value chapter = customer();
  chapter.set("exploration", Object{{"pending_loot", Object{}}});
  const Value heart = offer("artifact_ch1_heart");
  const Value next =
      ArtifactShop::commit_artifact_purchase(content(), chapter, heart, true)["chapter1"];
  // The last argument, true, sends the artifact to the pending loot instead of the inventory.
  EXPECT_EQ(next["exploration"]["pending_loot"]["artifact_ids"],
            Value::array({"artifact_ch1_heart"}));
  EXPECT_TRUE(next["inventory"]["artifact_ids"].empty());
}

}  // namespace
